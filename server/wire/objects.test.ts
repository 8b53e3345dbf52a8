/*
 * Sends files to a running backend and checks what is stored, who gets it back and how much room
 * that takes meanwhile. Ordinary uploads go through the Firebase client, chunked ones through
 * `fetch` with upload commands, stalled ones through bare sockets; where the moment matters, tests
 * call the backend's `objects` directly. The tests share one folder and one `server`, so files
 * stay for the tests after them and names must differ. Two tests close the server and start it
 * again on its port, and must assign `server` anew.
 */
import { readdirSync, rmSync, symlinkSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import firebase from 'firebase/compat/app';
import 'firebase/compat/auth';
import 'firebase/compat/storage';
import { getApp } from 'firebase/app';
import { connectAuthEmulator, getAuth } from 'firebase/auth';
import Database from 'libsql';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { DAY } from '@/dates/rules/days';
import { type RunningBackend, startBackend } from '../app';
import { takePiece } from '../inLine';
import { ofFiles, Share } from '../Share';
import { readSettings } from '../settings';
import { pausesIn } from '../testing/pausesIn';
import { temporaryFolder } from '../testing/temporaryFolder';

const folder = temporaryFolder();
let server: RunningBackend;
/**
 * Grows with each sign-up. It keeps the names of the apps apart, and tests that run once per table
 * row put it into their account names, as an address can sign up only once.
 */
let count = 0;

/**
 * Port 0 lets the system choose a free one. A restart passes the earlier port, so that addresses
 * handed out before still lead to the server.
 */
const start = (port = 0) =>
  startBackend(readSettings({ NORIM_DATA: folder, NORIM_PORT: String(port), NORIM_SEED: 'none' }));

beforeAll(async () => {
  server = await start();
});
afterAll(async () => {
  await Promise.all(firebase.apps.map((app) => app.delete()));
  await server.close();
});

async function signUp(name: string) {
  const config = { apiKey: 'local', projectId: 'norim-local', storageBucket: 'norim-local' };
  const app = firebase.initializeApp(config, `objects ${count++}`);
  // Must come before the first call that signs somebody up, or the client would turn to the real
  // service. The app is looked up by its name because this function belongs to the newer
  // interface.
  connectAuthEmulator(getAuth(getApp(app.name)), server.url, { disableWarnings: true });
  app.storage().useEmulator('127.0.0.1', Number(new URL(server.url).port));
  const { user } = await app.auth().createUserWithEmailAndPassword(`${name}@example.test`, 'secret1');
  return { root: app.storage().ref(), token: (await user?.getIdToken()) ?? '' };
}

/**
 * The pattern starts 0, 7, 14 and repeats after 251 bytes. As 251 is a prime, pieces of the usual
 * powers of two begin at different values, so swapped or shifted pieces show in a comparison.
 */
const bytesOf = (length: number) => Uint8Array.from({ length }, (_, i) => (i * 7) % 251);

test('small and large files come back as they were, for everybody with the address', async () => {
  const { root } = await signUp('ann');
  for (const [name, size] of [
    ['empty', 0],
    ['small', 1000],
    ['large', 3_000_000],
  ] as const) {
    const { ref } = await root.child(name).put(bytesOf(size), { contentType: 'video/mp4', cacheControl: 'no-store' });
    const reply = await fetch(await ref.getDownloadURL());
    expect(Buffer.from(await reply.arrayBuffer()).equals(bytesOf(size))).toBe(true);
    expect(Object.fromEntries(reply.headers)).toMatchObject({
      'content-type': 'video/mp4',
      'cache-control': 'no-store',
      'x-content-type-options': 'nosniff',
      'content-security-policy': 'sandbox',
    });
  }
});

test('a picture reaches who reads it at once, also while their network has filled the memory', async () => {
  const { root } = await signUp('zoe');
  const { ref } = await root.child('face').put(bytesOf(15_000));
  const address = await ref.getDownloadURL();
  const colleagues = new Share('127.0.0.1');
  // Takes a billion bytes in the name of the address from which the tests themselves ask.
  // `finally` gives them back even when the request fails, or later tests would find the memory
  // full.
  colleagues.hold(1e9);
  const reply = await fetch(address).finally(() => colleagues.hold(0));
  expect((await reply.arrayBuffer()).byteLength).toBe(15_000);
});

/** What is kept for all, from now on. */
function watchRoom() {
  // The spy lets calls through and remembers on which share each was made. The set counts a share
  // once however often it was called, and the sum reads its present size. Shares that were last
  // called before the spy began aren't seen.
  const hold = vi.spyOn(Share.prototype, 'hold');
  const kept = () => [...new Set(hold.mock.contexts as Share[])].reduce((sum, { size }) => sum + size, 0);
  return { kept, end: () => hold.mockRestore() };
}

test('what players ask for and leave unread takes room until they have gone, and none after that', async () => {
  const { root } = await signUp('ida');
  const { ref } = await root.child('series').put(bytesOf(15_000_000), { contentType: 'video/mp4' });
  const { host, port, pathname, search } = new URL(await ref.getDownloadURL());
  const { kept, end } = watchRoom();
  // Paused sockets read nothing, so what the server sends piles up on its side.
  const players = Array.from({ length: 20 }, () => connect(Number(port), '127.0.0.1').pause());
  const ask = `GET ${pathname}${search} HTTP/1.1\r\nhost: ${host}\r\n`;
  for (const player of players) player.write(`${ask}range: bytes=1-\r\n\r\n`);
  // Each of the twenty may hold 4 MiB, 80 MiB together, though each has asked for nearly fifteen
  // million bytes. Polling is needed because the room is taken bit by bit.
  await expect.poll(kept).toBe(20 * 4 * 1024 * 1024);
  for (const player of players) player.destroy();
  await expect.poll(kept).toBe(0);
  end();
});

test('what somebody sends takes room also while it waits for their turn, and none once they have gone', async () => {
  const { token } = await signUp('pia');
  const { kept, end } = watchRoom();
  const phones = Array.from({ length: 10 }, () => connect(Number(new URL(server.url).port), '127.0.0.1'));
  const head = `POST /offline-sync/ HTTP/1.1\r\nhost: a\r\nauthorization: Bearer ${token}\r\n`;
  // Each announces nine million bytes and sends none. Of the ten, the four beyond the six that are
  // being read hold 4 MiB each, which makes the 16 MiB below.
  for (const phone of phones) phone.write(`${head}content-length: 9000000\r\n\r\n`);
  // Six are read, and nothing has come of them.
  await expect.poll(kept).toBe(4 * 4 * 1024 * 1024);
  for (const phone of phones) phone.destroy();
  await expect.poll(kept).toBe(0);
  end();
});

test('what nobody reads of a long film neither a proxy stores, nor the system once there is no room for it', async () => {
  const { root } = await signUp('wim');
  const { ref } = await root.child('epic').put(bytesOf(15_000_000), { contentType: 'video/mp4' });
  const { href, host, port, pathname, search } = new URL(await ref.getDownloadURL());
  expect((await fetch(href, { method: 'HEAD' })).headers.get('x-accel-buffering')).toBe('no');
  const colleagues = new Share('127.0.0.1', undefined, ofFiles);
  colleagues.hold(1e9);
  // They may all have opened a page with a film, and go on working.
  await root.child('poster').put(bytesOf(200_000));
  // The player asks for the whole film and reads nothing for half a second, while its network's
  // share for files is full. By then the server should have broken the download off.
  const player = connect(Number(port), '127.0.0.1').pause();
  player.write(`GET ${pathname}${search} HTTP/1.1\r\nhost: ${host}\r\n\r\n`);
  await pause(500);
  player.resume();
  // A connection that is cut may end with an error, which would fail the test if nobody listened
  // for it. `close` follows in either case, and then the share is given back.
  await new Promise((ended) => player.on('error', () => {}).on('close', ended)).finally(() => colleagues.hold(0));
  // What has reached the player's own system still comes.
  expect(player.bytesRead).toBeLessThan(1_000_000);
});

test('the last of the disk is left to what people write', async () => {
  const { root, token } = await signUp('eva');
  const { settings } = server.backend;
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Demands more free space than a disk has, so the backend takes the disk for full. Setting it to
  // 0 lifts this again; the rest of the test, and those after it, depend on that.
  settings.freeDisk = 1e15;
  const refused = expect(root.child('late').put(bytesOf(1000))).rejects.toMatchObject({
    code: 'storage/quota-exceeded',
  });
  await refused.finally(() => {
    settings.freeDisk = 0;
  });
  await root.child('late').put(bytesOf(1000));

  // Many may have begun while there was room.
  const send = (address: string, command: string, body: BodyInit, length?: number) => {
    const more = {
      'x-goog-upload-command': command,
      'x-goog-upload-offset': '0',
      ...(length && { 'content-length': `${length}` }),
    };
    const headers = { authorization: `Firebase ${token}`, ...more };
    // `fetch` demands `duplex` when the body is a stream, as it is in the second use below.
    return fetch(address, { method: 'POST', headers, body, duplex: 'half' } as RequestInit);
  };
  const begun = await send(`${server.url}/v0/b/norim-local/o?name=begun`, 'start', '{}');
  // The first 500,000 bytes arrive while there is room. Then the limit rises in the middle of the
  // request, and the next two million must be met with 402. The announced length of 2,501,000 is
  // the sum of the three parts.
  const parts = (async function* () {
    yield bytesOf(500_000);
    await pause(100);
    settings.freeDisk = 1e15;
    yield bytesOf(2_000_000);
    yield bytesOf(1000);
  })();
  const address = begun.headers.get('x-goog-upload-url') ?? '';
  const { status } = await send(address, 'upload', parts as unknown as BodyInit, 2_501_000);
  settings.freeDisk = 0;
  expect(status).toBe(402);
  told.mockRestore();
});

test('who is put out of an account while they still send files puts them in the place of none', async () => {
  const { root, token } = await signUp('lea');
  await root.child('portrait').put(bytesOf(1000));
  const { accounts, database, objects } = server.backend;
  const endSessions = () => accounts.change(accounts.find('lea@example.test')?.uid ?? '', { password: 'secret2' });
  const send = (address: string, command: string, body: unknown) => {
    const more = { 'x-goog-upload-command': command, 'x-goog-upload-offset': '0' };
    const headers = { authorization: `Firebase ${token}`, ...more };
    return fetch(address, { method: 'POST', headers, body, duplex: 'half' } as RequestInit);
  };
  const address = `${server.url}/v0/b/norim-local/o?name=portrait`;
  // Two uploads to the same name begin while the session still holds. One will be cut off while
  // its bytes arrive, the other while it waits to be stored.
  const begun = [await send(address, 'start', '{}'), await send(address, 'start', '{}')];
  const [first = '', second = ''] = begun.map(({ headers }) => headers.get('x-goog-upload-url') ?? '');
  await send(second, 'upload', bytesOf(20));

  // One waits for its turn to be stored, as whoever sends hundreds may do for minutes.
  const goOn = await pausesIn(database)(0, async () => void (await send(second, 'finalize', null)));
  // The password changes between the two halves, which ends the sessions. The token was good when
  // the request began, so the answer 401 shows that it is looked at again at the end.
  const bytes = (async function* () {
    yield bytesOf(10);
    await endSessions();
    yield bytesOf(10);
  })();
  const { status } = await send(first, 'upload, finalize', bytes);
  await goOn();
  // The size is still that of the first portrait: neither the ten and ten bytes of one upload nor
  // the twenty of the other have replaced it. It is read only after the held request has gone on.
  expect([status, objects.get('portrait')?.size]).toEqual([401, 1000]);
});

const NAMELESS = 'application/octet-stream';

test.each([
  ['image/jpeg', 'image/jpeg', null],
  ['text/plain; charset=utf-8', 'text/plain; charset=utf-8', null],
  ['text/html', 'text/html', 'attachment'],
  ['image/svg+xml', 'image/svg+xml', 'attachment'],
  ['application/vnd.ms-excel', 'application/vnd.ms-excel', 'attachment'],
  // Pages would run these.
  ['Text/JavaScript; charset=utf-8', NAMELESS, 'attachment'],
  ['text/jscript', NAMELESS, 'attachment'],
  ['image/png, text/jscript', NAMELESS, 'attachment'],
  ['application/x-unknown', NAMELESS, 'attachment'],
  [undefined, NAMELESS, 'attachment'],
])('a file of the type %s is handed out as %s, for browsers as %s', async (contentType, type, disposition) => {
  // `count` differs for each row, so every type gets an account and a file of its own.
  const { root } = await signUp(`kind${count}`);
  const { ref } = await root.child(`kind-${count}`).put(bytesOf(10), { contentType });
  const { headers } = await fetch(await ref.getDownloadURL());
  expect([headers.get('content-type'), headers.get('content-disposition')]).toEqual([type, disposition]);
});

test('no browser gets an uploaded file as what answers its requests from then on', async () => {
  const { root } = await signUp(`worker${count}`);
  const { ref } = await root.child(`worker-${count}`).put(bytesOf(10), { contentType: 'text/plain' });
  // Browsers send this header when they fetch the script of a service worker. Even a plain text is
  // refused then.
  const asked = await fetch(await ref.getDownloadURL(), { headers: { 'service-worker': 'script' } });
  expect(asked.status).toBe(403);
});

/**
 * Gives UTF-8 bytes. A sign beyond ASCII becomes several, so the length of a text equals that of
 * its bytes only for plain signs.
 */
const letters = (text: string) => [...Buffer.from(text)];

/** The first bytes of pictures that are as many pixels wide and high. */
const PICTURES: Record<string, (wide: number, high: number) => number[]> = {
  // Width and height take four bytes each, highest first, of which the upper two stay 0. 8160
  // becomes 0, 0, 31, 224, as 31 × 256 + 224 = 8160. Sizes up to 65,535 fit.
  PNG: (...size) => [
    137,
    ...letters('PNG\r\n\x1a\n'),
    0,
    0,
    0,
    13,
    ...letters('IHDR'),
    ...size.flatMap((n) => [0, 0, n >> 8, n & 255]),
  ],
  // A camera's notes come first, and then what browsers pass over.
  JPEG: (wide, high) => [
    ...[255, 216, 255, 225, 255, 0, ...Array(0xfefe).fill(255), 0, 255, 1, 255, 208],
    ...[255, 194, 0, 17, 8, high >> 8, high & 255, wide >> 8, wide & 255],
  ],
  // Stores each size less one, in three bytes with the lowest first: 8160 becomes 8159 and so 223,
  // 31, 0.
  WebP: (wide, high) => [
    ...letters('RIFF0000WEBPVP8X0000'),
    ...[0, 0, 0, 0, ...[wide - 1, high - 1].flatMap((n) => [n & 255, n >> 8, 0])],
  ],
  HEIC: (...size) => [
    ...letters(`\0\0\0\x28ftypiso8${'\0'.repeat(24)}heic\0\0\0\x1cmeta\0\0\0\0ispe\0\0\0\0`),
    ...size.flatMap((n) => [0, 0, n >> 8, n & 255]),
  ],
  // It says that it is tiny.
  AVIF: (...size) => {
    // Each size less one fills 16 bits. With 18 bits before and 6 behind they are 56, which split
    // evenly into the seven bytes that the picture ends with. The `ispe` box says 1 by 1, so only
    // these bits tell the real size.
    const bits = `000110000011111111${size.map((n) => (n - 1).toString(2).padStart(16, '0')).join('')}000000`;
    return [
      ...letters('\0\0\0\x14ftypavif\0\0\0\0mif1\0\0\0\x3emeta\0\0\0\0\0\0\0\x1eiloc\0\0\0\0D\0\0\x01'),
      ...letters('\0\x01\0\0\0\x01\0\0\0\x52\0\0\0\x0b\0\0\0\x14ispe\0\0\0\0\0\0\0\x01\0\0\0\x01\x12\0\n\x07'),
      ...(bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)),
    ];
  },
};

const MOVING: typeof PICTURES = {
  'a GIF larger than it says': (wide, high) => [
    ...letters('GIF89a'),
    ...[1, 0, 1, 0, 128, 0, 0, 0, 0, 0, 0, 0, 0, 33, 254],
    // A long note, in which each part looks like a small picture.
    ...[...Array(300).fill([255, 44, 0, 0, 0, 0, 1, 0, 1, ...Array(247).fill(0)]), 0].flat(),
    ...[44, 0, 0, 0, 0, wide & 255, wide >> 8, high & 255, high >> 8],
  ],
  // `acTL` marks a PNG as animated. It follows the header, of which nine more bytes are filled
  // with zeros first.
  PNG: (...size) => [...(PICTURES.PNG?.(...size) ?? []), ...Array(9).fill(0), 0, 0, 0, 8, ...letters('acTL')],
  // The 20 letters before it put the byte with the flags at index 20, and 2 is the flag for
  // animation.
  WebP: (...size) => (PICTURES.WebP?.(...size) ?? []).map((byte, at) => (at === 20 ? 2 : byte)),
};

test.each([
  ...Object.entries(PICTURES).map(([kind, make]) => [kind, 'a phone’s photo', make, 8160, 6120] as const),
  ...Object.entries(MOVING).map(([kind, make]) => [`Moving ${kind}`, 'one of usual size', make, 1920, 1080] as const),
])('%s: %s is shown, one that takes a page’s memory or all its time only kept', async (_, __, make, ...usual) => {
  // The account name is made before `signUp` raises `count`, the file names after it. Within a row
  // the width keeps the two files apart.
  const { root } = await signUp(`photos${count}`);
  const asked = async (wide: number, high: number) => {
    const bytes = Uint8Array.from([...make(wide, high), ...Array(40).fill(0)]);
    // It is what its bytes say.
    const { ref } = await root.child(`photo-${count}-${wide}`).put(bytes, { contentType: 'text/plain' });
    const address = await ref.getDownloadURL();
    // An iPhone says no more than the last one.
    const ways = [
      ['sec-fetch-dest', 'image'] as const,
      ['sec-fetch-dest', 'empty'] as const,
      ['accept', 'image/*,*/*;q=0.8'] as const,
    ];
    const replies = ways.map((header) => fetch(address, { headers: [[...header]] }));
    return (await Promise.all(replies)).map(({ status }) => status);
  };
  // At its usual size the picture comes in all three ways of asking.
  expect(await asked(...usual)).toEqual([200, 200, 200]);
  // Twice the width in both directions: for a phone's photo 16,320 by 16,320, some 266 million
  // pixels instead of 50 million. It is refused where a page would show it, and still handed out
  // to a request that only fetches it.
  expect(await asked(2 * usual[0], 2 * usual[0])).toEqual([415, 200, 415]);
});

test.each([
  ['a dozen passes', 12, 0, 200],
  ['thousands of them, each of which takes a page as long as all of it', 9000, 0, 415],
  ['one pass behind thousands of notes, for which a page would wait', 1, 9000, 415],
])('a photo that comes in %s', async (_, passes, notes, status) => {
  const { root } = await signUp(`passes${count}`);
  // It ends within a note, and between two parts that are read together.
  const pass = [255, 196, 0, 4, 255, 217, 255, 218, 0, 8, 1, 1, 0, 1, 63, 0, 18, 255, 0, 52, 255, 208];
  // Notes come before the passes. 9000 notes of four bytes put 36,000 bytes in front of the single
  // pass, and 9000 passes of 22 bytes make 198,000, so both refused photos are small files with a
  // small picture.
  const parts = [...Array(notes).fill([255, 224, 0, 2]), ...Array(passes).fill(pass)];
  const photo = [255, 216, 255, 194, 0, 11, 8, 0, 99, 0, 99, 1, 1, 17, 0, ...parts.flat(), 255, 217];
  const { ref } = await root.child(`passes-${passes}`).put(Uint8Array.from(photo), { contentType: 'image/jpeg' });
  expect((await fetch(await ref.getDownloadURL(), { headers: { 'sec-fetch-dest': 'image' } })).status).toBe(status);
});

test('a tiny picture that leads to thousands of places in itself is opened a few times, not for each', async () => {
  const { root } = await signUp(`places${count}`);
  // Writes a number with its highest byte first: 2868 becomes 0, 0, 11, 52, and with two bytes 200
  // becomes 0, 200.
  const number = (n: number, bytes = 4) =>
    Array.from({ length: bytes }, (_, at) => (n >> (8 * (bytes - 1 - at))) & 255);
  // The length at the start of a box counts its own eight bytes too, so twelve bytes of content
  // give a box of 20.
  const box = (name: string, ...content: number[]) => [...number(8 + content.length), ...letters(name), ...content];
  const kinds = box('ftyp', ...letters('avif\0\0\0\0mif1'));
  // 2868 is where the boxes end: 20 bytes of `ftyp` and 2848 of `meta`, which holds 200 entries of
  // 14 bytes. Whoever changes a box or the count of entries must work this number out anew, or the
  // entries point elsewhere.
  const entry = [0, 1, 0, 0, 0, 1, ...number(2868), ...number(99)];
  const places = box('iloc', 0, 0, 0, 0, 0x44, 0, ...number(200, 2), ...Array(200).fill(entry).flat());
  const told = box('meta', 0, 0, 0, 0, ...places, ...box('ispe', 0, 0, 0, 0, ...number(9), ...number(9)));
  const picture = [...kinds, ...told, ...Array(15).fill([18, 0]).flat(), ...Array(99).fill(0)];
  const { ref } = await root.child('places').put(Uint8Array.from(picture), { contentType: 'image/avif' });
  const read = vi.spyOn(server.backend.objects, 'read');
  const { status } = await fetch(await ref.getDownloadURL(), { headers: { 'sec-fetch-dest': 'image' } });
  expect(status).toBe(200);
  // 200 entries lead to the same place, so opening the file for each would show here as some 200
  // reads. The spy also counts the read that sends the picture.
  expect(read.mock.calls.length).toBeLessThan(10);
  read.mockRestore();
});

test.each([
  ['a bare JPEG XL', [255, 10, 250, 31, 1, 145, 8, 6, 1, 0, 76, 0]],
  ['a JPEG XL in boxes', [0, 0, 0, 12, ...letters('JXL '), 13, 10, 135, 10, ...Array(40).fill(0)]],
  [
    'a moving AVIF',
    [...letters('\0\0\0\x18ftypmsf1\0\0\0\0avifavisispe'), ...[0, 0, 0, 9].flatMap((n) => [0, 0, 0, n])],
  ],
  ['a TIFF', letters(`II*\0\x08${'\0'.repeat(50)}`)],
  ['a PDF that looks like a photo', [...(PICTURES.PNG?.(9, 9) ?? []), ...letters('\n%PDF-1.7 …')], 'application/pdf'],
])(
  '%s, whose beginning doesn’t tell how long it stops a page, is only kept',
  async (_, bytes, contentType = 'image/jpeg') => {
    const { root } = await signUp(`layers${count}`);
    const { ref } = await root.child(`layers-${bytes.length}`).put(Uint8Array.from(bytes), { contentType });
    const address = await ref.getDownloadURL();
    // The same address is asked for twice, once as a picture in a page and once as plain data.
    // Only the first is refused, so the file stays within reach of its owner.
    const statusAs = async (use: string) => (await fetch(address, { headers: { 'sec-fetch-dest': use } })).status;
    expect([await statusAs('image'), await statusAs('empty')]).toEqual([415, 200]);
  },
);

test('of many files that somebody sends at once a few are taken at a time, until all are there', async () => {
  const { token } = await signUp('ivy');
  const { objects } = server.backend;
  // `put` is taken off the object and later called bare, so this works only as long as it needs no
  // `this`.
  const [uid, put] = [server.backend.callerOf(token)?.uid ?? '', objects.put];
  let [running, most] = [0, 0];
  objects.put = async (...file) => {
    // Counts up before the first wait and down once the file is stored or has failed, so `running`
    // is the number of files on their way. The pause of 20 ms makes them overlap, or the highest
    // count would say little.
    most = Math.max(most, ++running);
    await pause(20);
    return put(...file).finally(() => running--);
  };
  const headers = { authorization: `Firebase ${token}`, 'content-type': 'multipart/related; boundary=x' };
  const body = '--x\r\n\r\n{}\r\n--x\r\n\r\nbytes\r\n--x--';
  const send = (_: unknown, i: number) =>
    fetch(`${server.url}/v0/b/norim-local/o?name=ivy${i}`, { method: 'POST', headers, body });
  await Promise.all(Array.from({ length: 30 }, send));
  // The server is shared with the tests that follow, so the real function has to come back.
  objects.put = put;
  expect(objects.uploadedBy(uid)).toHaveLength(30);
  expect(most).toBeLessThan(10);
});

test('small pictures that a phone sends on a slow line keep none of the same person waiting elsewhere', async () => {
  const { root, token } = await signUp('slow');
  const path = '/v0/b/norim-local/o?name=slow';
  const head = `POST ${path} HTTP/1.1\r\nhost: localhost\r\nauthorization: Firebase ${token}\r\ncontent-length: 200000\r\n\r\n--x`;
  // Ten requests announce 200,000 bytes each and send only the first three. That is more than the
  // six that `inLine` lets run for one person, so they would fill the line if they stood in it
  // while their bytes are missing.
  const phone = Array.from({ length: 10 }, () => connect(Number(new URL(server.url).port), '127.0.0.1'));
  await Promise.all(phone.map((line) => new Promise<void>((sent) => line.write(head, () => sent()))));
  // Gives the server time to take up the ten requests before the quick upload begins. That upload
  // has to win against a pause of ten seconds, which would end with `undefined`.
  await pause(100);
  // It would hear nothing for half a minute.
  await expect(Promise.race([root.child('quick').put(bytesOf(1000)), pause(10_000)])).resolves.toBeDefined();
  for (const line of phone) line.destroy();
});

test('what is known of a picture that has gone says nothing of the next one with its name', async () => {
  const { root } = await signUp('again');
  const show = async (wide: number) => {
    const bytes = Uint8Array.from([...(PICTURES.PNG?.(wide, wide) ?? []), ...Array(40).fill(0)]);
    const address = await (await root.child('me').put(bytes)).ref.getDownloadURL();
    return (await fetch(address, { headers: { 'sec-fetch-dest': 'image' } })).status;
  };
  // Asking for the picture makes the backend judge it. The second one has the same name but is
  // small, so an answer kept by name alone would wrongly be 415 again.
  expect(await show(16_000)).toBe(415);
  await server.backend.objects.remove([root.child('me').fullPath]);
  expect(await show(100)).toBe(200);
});

test('files that go with their account take no room for good where the process ends meanwhile: none is left that nothing names', async () => {
  const { objects } = server.backend;
  const names = Array.from({ length: 50 }, (_, n) => `gone${n}`);
  const stored = () => readdirSync(join(folder, 'objects')).length;
  const before = stored();
  await Promise.all(
    names.map((name) => objects.put({ name, type: 'text/plain', cache: '' }, 'gone', Buffer.from('hello'))),
  );
  // Not awaited, so that the test can look at the folder while the removal is still under way.
  const removal = objects.remove(names);
  // Waits until the first name is gone, and lets other work run between two looks. At that moment
  // the files of all fifty must have left the folder already: were the names removed first, an end
  // of the process in between would leave files behind.
  while (objects.get('gone0')) await pause(0);
  expect(stored()).toBe(before);
  await removal;
});

test('a picture is looked through once, however often pages ask for it', async () => {
  const { root } = await signUp('notes');
  // 150 notes of four bytes stand before the size, so finding it takes a walk through the file.
  const notes = Array(150).fill([255, 226, 0, 2]).flat();
  const bytes = Uint8Array.from([255, 216, ...notes, 255, 194, 0, 17, 8, 0, 9, 0, 9, ...Array(40).fill(0)]);
  const address = await (await root.child('notes').put(bytes)).ref.getDownloadURL();
  const read = vi.spyOn(server.backend.objects, 'read');
  const show = async () => (await fetch(address, { headers: { 'sec-fetch-dest': 'image' } })).status;
  // One request after another, so the second can build on what the first has found out. Five
  // requests then cost six reads: one look and five times the picture itself.
  for (let pages = 0; pages < 5; pages++) expect(await show()).toBe(200);
  // And sent each time.
  expect(read).toHaveBeenCalledTimes(1 + 5);
  read.mockRestore();
});

test('of hundreds of pictures that somebody asks for at once few are looked through at a time', async () => {
  const { root } = await signUp('wall');
  const put = async (name: string) => (await root.child(name).put(Uint8Array.from(PICTURES.PNG?.(9, 9) ?? []))).ref;
  const pictures = await Promise.all(
    Array.from({ length: 20 }, async (_, n) => (await put(`wall${n}`)).getDownloadURL()),
  );
  let letGo = () => {};
  const busy = new Promise<void>((done) => {
    letGo = done;
  });
  // Four pieces that don't end until `letGo` is called keep this network's turns taken. The
  // requests below name the same address in `x-forwarded-for`, so they count as part of that
  // network.
  for (let pieces = 0; pieces < 4; pieces++) void takePiece('10.1.1.2', () => busy);
  const read = vi.spyOn(server.backend.objects, 'read');
  const headers = { 'sec-fetch-dest': 'image', 'x-forwarded-for': '10.1.1.2' };
  // HEAD sends nothing of the picture, so the reads that are counted come from looking through it.
  const shown = pictures.map((address) => fetch(address, { method: 'HEAD', headers }));
  await pause(500);
  // Twenty pictures are asked for and the turns are taken, so fewer than ten may have been opened
  // by now. Once the pieces are let go, all twenty must still be answered.
  expect(read.mock.calls.length).toBeLessThan(10);
  letGo();
  for (const { status } of await Promise.all(shown)) expect(status).toBe(200);
  read.mockRestore();
});

test('to find out whether pages can show a photo waits for the other pieces that its network reads', async () => {
  const { root } = await signUp('signs');
  const address = await (
    await root.child('signs').put(Uint8Array.from(PICTURES.PNG?.(9, 9) ?? []))
  ).ref.getDownloadURL();
  let letGo = () => {};
  const read = new Promise<void>((done) => {
    letGo = done;
  });
  for (let pieces = 0; pieces < 4; pieces++) void takePiece('10.1.1.1', () => read);
  const headers = { 'sec-fetch-dest': 'image', 'x-forwarded-for': '10.1.1.1' };
  // Of the photo itself nothing is read.
  const shown = fetch(address, { method: 'HEAD', headers });
  // `pause` ends with `undefined`. Getting that here means the request was still waiting after
  // half a second, as it should while the four pieces are held.
  expect(await Promise.race([shown, pause(500)])).toBeUndefined();
  letGo();
  expect((await shown).status).toBe(200);
});

test('a drawing, of which a few bytes can stop a page, is shown only if it was there before browsers made photos of them', async () => {
  const { root } = await signUp('drawings');
  const store = async (name: string) => {
    const { ref } = await root.child(name).putString('<svg/>', 'raw', { contentType: 'image/svg+xml' });
    return ref.getDownloadURL();
  };
  const show = async (address: string) => (await fetch(address, { headers: { 'sec-fetch-dest': 'image' } })).status;
  const early = await store('drawing-early');
  expect(await show(early)).toBe(415);
  const port = Number(new URL(server.url).port);
  // The database is changed below by a second connection, so the server has to let go of it first.
  await server.close();
  const database = new Database(join(folder, 'norim.db'));
  // Makes the store look like one from before drawings were told apart. The next start then takes
  // the drawings it finds as early ones: `drawing-early` is shown from then on, while one stored
  // afterwards is refused.
  database.exec('DROP TABLE lastDrawing');
  database.close();
  server = await start(port);
  // Connections that were kept open have ended with the backend.
  await expect.poll(() => show(early).catch(() => 0)).toBe(200);
  expect(await show(await store('drawing-late'))).toBe(415);
});

test('a file that is opened in a tab needs its key in a cookie, and no browser keeps a copy of it', async () => {
  const { root } = await signUp('vera');
  const { ref } = await root.child('contract').put(bytesOf(100), { contentType: 'application/pdf' });
  // The address is used without its key, which then travels only in the cookie.
  const [address = '', key] = (await ref.getDownloadURL()).split('&token=');
  const open = async (cookie: string) => {
    const reply = await fetch(address, { headers: { cookie, 'sec-fetch-dest': 'document' } });
    return [reply.status, reply.headers.get('cache-control')];
  };
  expect(await open(`norim-file=${key}`)).toEqual([200, 'no-store']);
  // A wrong key is refused, and this answer too must not be kept by the browser.
  expect(await open('norim-file=guessed')).toEqual([403, 'no-store']);
});

test('players read any part', async () => {
  const { root } = await signUp('ben');
  const { ref } = await root.child('film').put(bytesOf(100));
  const address = await ref.getDownloadURL();
  // Gives the status, the range that the server says it sends, and how many bytes really came.
  const read = async (range: string) => {
    const reply = await fetch(address, { headers: { range } });
    return [reply.status, reply.headers.get('content-range'), (await reply.arrayBuffer()).byteLength];
  };
  // Both ends of a range count, so 10-19 are ten bytes. An end behind the file is cut to 99, and
  // -5 means the last five. A start at 100 lies behind the last byte and gives 416, while 9-3 is
  // no valid range and is passed over, so the whole file comes.
  expect(await read('bytes=0-')).toEqual([206, 'bytes 0-99/100', 100]);
  expect(await read('bytes=10-19')).toEqual([206, 'bytes 10-19/100', 10]);
  expect(await read('bytes=90-500')).toEqual([206, 'bytes 90-99/100', 10]);
  expect(await read('bytes=-5')).toEqual([206, 'bytes 95-99/100', 5]);
  expect(await read('bytes=100-')).toEqual([416, 'bytes */100', 0]);
  expect(await read('bytes=9-3')).toEqual([200, null, 100]);
});

test('only who uploaded a file replaces it, and its address stays', async () => {
  const [cat, dan] = [await signUp('cat'), await signUp('dan')];
  const { ref } = await cat.root.child('photo').put(bytesOf(5));
  const address = await ref.getDownloadURL();
  await expect(dan.root.child('photo').put(bytesOf(6))).rejects.toThrow(/unauthorized/);
  await cat.root.child('photo').put(bytesOf(7));
  expect((await (await fetch(address)).arrayBuffer()).byteLength).toBe(7);
  // Even the person who uploaded the file can't delete it through the client.
  await expect(ref.delete()).rejects.toThrow(/unauthorized/);
  await expect(dan.root.child('nothing').getDownloadURL()).rejects.toThrow(/object-not-found/);
  expect((await fetch(address.replace(/token=.*/, 'token=guess'))).status).toBe(403);
});

test('an upload to a name that somebody else has taken meanwhile is refused before its file is opened', async () => {
  const { objects } = server.backend;
  const facts = { name: 'taken', type: 'text/plain', cache: '' };
  // Begun while the name was still free. Ben then stores a file under it, so the right to the name
  // has to be looked at again in `finish`.
  const { id } = await objects.begin(facts, 'ann');
  await objects.put(facts, 'ben', bytesOf(5));
  const ended = objects.finish(id, { asker: 'ann', takeRoom() {}, demandSession() {} });
  await expect(ended).rejects.toThrow('Permission denied');
  // An upload keeps its bytes in a file called by its id, and the refusal must leave none behind.
  expect(readdirSync(join(folder, 'objects'))).not.toContain(id);
});

test('a download that has begun ends whole, even if the file goes at that moment', async () => {
  const { objects } = server.backend;
  const facts = { name: 'replaced', type: 'text/plain', cache: '' };
  await objects.put(facts, 'ann', bytesOf(200_000));
  // `read` has to have opened the file when it returns, as the files are deleted before the first
  // byte is taken. An open file stays readable after its name has gone.
  const download = objects.read('replaced');
  // What replacing does to the earlier file.
  for (const file of readdirSync(join(folder, 'objects'))) rmSync(join(folder, 'objects', file));
  expect(Buffer.concat((await download?.toArray()) ?? []).equals(bytesOf(200_000))).toBe(true);
});

test('whoever asks for a file waits for few pieces of those that another network takes by the hundred', async () => {
  const { objects } = server.backend;
  await objects.put({ name: 'popular', type: 'video/mp4', cache: '' }, 'ann', bytesOf(3_000_000));
  let pieces = 0;
  const take = async () => {
    for await (const _ of objects.read('popular', 0, undefined, 'one') ?? []) pieces += 1;
  };
  const all = Array.from({ length: 200 }, take);
  // The first short read only lets the 200 others get going. The second one is measured: while it
  // waits, they may get fewer than a hundred pieces.
  await objects.read('popular', 0, 9, 'other')?.toArray();
  const before = pieces;
  await objects.read('popular', 0, 9, 'other')?.toArray();
  expect(pieces - before).toBeLessThan(100);
  await Promise.all(all);
  // Three million bytes in pieces of 65,536 are 45.8, so each reader gets 46. The total shows that
  // being held back cost none of them a piece.
  expect(pieces).toBe(200 * 46);
});

test('on a full disk the client hears at once that there is no room', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { token } = await signUp('ina');
  const send = (address: string, command: string, body: string) =>
    fetch(address, {
      method: 'POST',
      headers: { authorization: `Firebase ${token}`, 'x-goog-upload-command': command, 'x-goog-upload-offset': '0' },
      body,
    });
  const begun = await send(`${server.url}/v0/b/norim-local/o?name=full`, 'start', '{}');
  const address = begun.headers.get('x-goog-upload-url') ?? '';
  const file = new URL(address).searchParams.get('upload_id') ?? '';
  // The upload's own file becomes a link to a device on which Linux answers each write with "no
  // space left". The id in the address is also the file's name, so the link has to be in place
  // before the bytes are sent.
  symlinkSync('/dev/full', join(folder, 'objects', file));
  const { status } = await send(address, 'upload, finalize', 'x'.repeat(1_000_000));
  rmSync(join(folder, 'objects', file));
  expect(status).toBe(402);
  log.mockRestore();
});

test('an upload goes on after a lost chunk and a restart', async () => {
  const { token } = await signUp('eve');
  const ask = (address: string, command: string, offset?: number, body?: BodyInit) =>
    fetch(address, {
      method: 'POST',
      headers: {
        authorization: `Firebase ${token}`,
        'x-goog-upload-command': command,
        ...(offset !== undefined && { 'x-goog-upload-offset': String(offset) }),
      },
      body,
    });
  const begun = await ask(`${server.url}/v0/b/norim-local/o?name=long`, 'start', undefined, '{"contentType":"a/b"}');
  const address = begun.headers.get('x-goog-upload-url') ?? '';
  const whole = bytesOf(1000);
  // The first 600 of 1000 bytes. This count has to outlive the restart below.
  await ask(address, 'upload', 0, whole.slice(0, 600));

  const port = Number(new URL(server.url).port);
  await server.close();
  server = await start(port);
  // The first try may meet the old connection.
  await ask(address, 'query').catch(() => {});
  expect((await ask(address, 'query')).headers.get('x-goog-upload-size-received')).toBe('600');
  // Only 600 bytes are there, so a chunk that starts at 700 would leave a gap and is refused. One
  // that starts earlier, as at 300 below, only repeats what is known.
  expect((await ask(address, 'upload', 700, whole.slice(700))).status).toBe(400);
  // The client didn't hear of the chunk's end and sends it anew, then the last one twice.
  await ask(address, 'upload', 300, whole.slice(300, 600));
  const last = () => ask(address, 'upload, finalize', 600, whole.slice(600)).then((reply) => reply.json());
  const facts = await last();
  expect(facts).toMatchObject({ name: 'long', size: '1000', contentType: 'a/b' });
  // Ending the upload a second time gives the same description, with the same key, so a client
  // that missed the first answer loses nothing.
  expect(await last()).toEqual(facts);
  const stored = await fetch(`${server.url}/v0/b/norim-local/o/long?alt=media&token=${facts.downloadTokens}`);
  expect(Buffer.from(await stored.arrayBuffer()).equals(whole)).toBe(true);
});

test('a file that is ended while the clock is set right is there', async () => {
  let time = Date.now();
  const settings = readSettings({ NORIM_DATA: temporaryFolder(), NORIM_PORT: '0', NORIM_SEED: 'none' });
  // A backend of its own, since its clock is moved. It reads `time` through the function, so a
  // later change takes effect at once.
  const { backend, close } = await startBackend(settings, () => time);
  const { objects, database } = backend;
  const file = (name: string) => ({ name, type: 'text/plain', cache: '' });
  const how = { asker: 'ann', takeRoom() {}, demandSession() {} };
  const { id } = await objects.begin(file('photo'), 'ann');
  await objects.append(id, 0, Readable.from([Buffer.from('all of it')]), how);
  // Eight days make the upload look long forgotten. Beginning another one at the same moment must
  // not sweep it away while it is being ended.
  time += 8 * DAY;
  await Promise.all([objects.finish(id, how), objects.begin(file('other'), 'ben')]);
  const left = database.sql.prepare('SELECT name FROM uploads').pluck();
  // Only the new upload is still open. The earlier one has left the list because it was finished,
  // which the read below proves by its content.
  await expect.poll(() => left.all()).toEqual(['other']);
  expect(Buffer.concat((await objects.read('photo')?.toArray()) ?? []).toString()).toBe('all of it');
  await close();
});

test('an upload that is ended twice at once is there', async () => {
  const { token } = await signUp('gil');
  const ask = (address: string, command: string, body?: string) => {
    const headers = {
      authorization: `Firebase ${token}`,
      'x-goog-upload-command': command,
      'x-goog-upload-offset': '0',
    };
    return fetch(address, { method: 'POST', headers, body });
  };
  const begun = await ask(`${server.url}/v0/b/norim-local/o?name=twice`, 'start', '{}');
  const address = begun.headers.get('x-goog-upload-url') ?? '';
  await ask(address, 'upload', 'all of it');
  // Both requests are sent before either has an answer. The one that comes second must find the
  // finished file and describe it with the same key.
  const [facts, same] = await Promise.all([1, 2].map(() => ask(address, 'finalize').then((reply) => reply.json())));
  expect(same).toEqual(facts);
  const stored = `${server.url}/v0/b/norim-local/o/twice?alt=media&token=${facts.downloadTokens}`;
  expect(await (await fetch(stored)).text()).toBe('all of it');
});

test('what was found harmless stays as it is, though more of it was on its way when its upload ended', async () => {
  const { token } = await signUp('hal');
  const ask = (address: string, command: string, body?: unknown) => {
    const more = { 'x-goog-upload-command': command, 'x-goog-upload-offset': '0' };
    const headers = { authorization: `Firebase ${token}`, ...more };
    return fetch(address, { method: 'POST', headers, body, duplex: 'half' } as RequestInit);
  };
  // The width doesn't change the number of bytes, so a late picture would fit exactly over the one
  // that was stored.
  const picture = (wide: number) => Uint8Array.from([...(PICTURES.PNG?.(wide, wide) ?? []), ...Array(40).fill(0)]);
  const address = (await ask(`${server.url}/v0/b/norim-local/o?name=two`, 'start', '{}')).headers.get(
    'x-goog-upload-url',
  );
  await ask(address ?? '', 'upload', picture(100));
  let goOn = () => {};
  const isShown = new Promise<void>((done) => {
    goOn = done;
  });
  // The first eight bytes are the same in both pictures. The rest, with the far larger size, waits
  // until the small one has been stored and shown.
  const slowly = (async function* () {
    yield picture(16_000).slice(0, 8);
    await isShown;
    yield picture(16_000).slice(8);
  })();
  // Not awaited, as it can't end before `goOn` is called. It may well fail then, and the test
  // doesn't mind: what counts is the stored file.
  const late = ask(address ?? '', 'upload', slowly).catch(() => {});
  await pause(100);
  const { downloadTokens } = await (await ask(address ?? '', 'finalize')).json();
  const show = async () => {
    const stored = `${server.url}/v0/b/norim-local/o/two?alt=media&token=${downloadTokens}`;
    const reply = await fetch(stored, { headers: { 'sec-fetch-dest': 'image' } });
    return Buffer.from(await reply.arrayBuffer());
  };
  expect(await show()).toEqual(Buffer.from(picture(100)));
  goOn();
  await late;
  // Asked again after the late bytes have come: it must still be the picture that was judged when
  // the upload ended.
  expect(await show()).toEqual(Buffer.from(picture(100)));
});

test('a file that is too large is refused, and said so', async () => {
  const { token } = await signUp('fay');
  const headers = { authorization: `Firebase ${token}` };
  const address = `${server.url}/v0/b/norim-local/o?name=huge`;
  const begin = (more: object) =>
    fetch(address, { method: 'POST', headers: { ...headers, 'x-goog-upload-command': 'start', ...more }, body: '{}' });
  // Announced as 101 MiB, it is refused at the start, before any of its bytes are sent.
  const announced = await begin({ 'x-goog-upload-header-content-length': String(101 * 1024 * 1024) });
  expect(announced.status).toBe(413);

  const upload = (await begin({})).headers.get('x-goog-upload-url') ?? '';
  // As if nearly all of it had come already.
  const received = 100 * 1024 * 1024 - 1000;
  server.backend.database.sql.prepare("UPDATE uploads SET received = ? WHERE name = 'huge'").run(received);
  const send = async (length: number) => {
    const more = { 'x-goog-upload-command': 'upload', 'x-goog-upload-offset': String(received) };
    return (await fetch(upload, { method: 'POST', headers: { ...headers, ...more }, body: new Uint8Array(length) }))
      .status;
  };
  // The first chunk fills the file to exactly 100 MiB and is taken. The second would go far beyond
  // that and gets 400. They are sent in this order, as the first one has to find its 1000 bytes
  // still free.
  expect([await send(1000), await send(5_000_000)]).toEqual([200, 400]);
});

test('no name leads out of the store', async () => {
  const { token } = await signUp('guest');
  const headers = { authorization: `Firebase ${token}`, 'content-type': 'multipart/related; boundary=x' };
  const body = '--x\r\n\r\n{}\r\n--x\r\n\r\nbytes\r\n--x--';
  const before = readdirSync(folder);
  // Two paths that lead elsewhere, a name with a zero byte, and one whose encoding is broken off.
  // Storing gives 403 for each, and reading some kind of refusal.
  for (const name of ['..%2F..%2Fnorim.db', '%2Fetc%2Fpasswd', 'a%00b', '%E0%A4%A']) {
    const address = `${server.url}/v0/b/norim-local/o`;
    expect((await fetch(`${address}?name=${name}`, { method: 'POST', headers, body })).status).toBe(403);
    expect((await fetch(`${address}/${name}?alt=media`, { headers })).status).toBeGreaterThanOrEqual(400);
  }
  // Nothing new may lie beside the store's own files.
  expect(readdirSync(folder)).toEqual(before);
});

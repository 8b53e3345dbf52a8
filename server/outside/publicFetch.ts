import type { LookupAddress } from 'node:dns';
import { once } from 'node:events';
import { get as getHttp, type IncomingMessage, type RequestOptions } from 'node:http';
import { get as getHttps } from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import { networkInterfaces } from 'node:os';
import { MessageChannel } from 'node:worker_threads';
import { helperThread } from '../helperThread';
import { Refusal } from '../Refusal';
import { type Asked, agents } from './readInTurns';

const MOST_REDIRECTS = 3;
const MOST_BYTES = 1024 * 1024;
const SECONDS = 8;

const closed = new BlockList();
for (const range of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.0.2.0', 24],
  ['192.88.99.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['198.51.100.0', 24],
  ['203.0.113.0', 24],
  ['224.0.0.0', 3],
] as const)
  closed.addSubnet(range[0], range[1], 'ipv4');
/** Of the newer addresses, these alone are given out; the ranges within them carry older ones or are examples. */
const open6 = new BlockList();
open6.addSubnet('2000::', 3, 'ipv6');
closed.addSubnet('2001::', 23, 'ipv6');
closed.addSubnet('2001:db8::', 32, 'ipv6');
closed.addSubnet('2002::', 16, 'ipv6');

export function isPublicAddress(address: string): boolean {
  const family = isIP(address) === 6 ? 'ipv6' : 'ipv4';
  if (!isIP(address) || closed.check(address, family)) return false;
  return family === 'ipv4' || open6.check(address, family);
}

/**
 * Of this machine itself only what everybody gets from its web server: it may serve more, and a firewall lets through whatever comes
 * from here. `port`: empty for the usual one.
 */
function isForEverybody(address: string, port: string): boolean {
  const isOwn = () => Object.values(networkInterfaces()).some((all) => all?.some((own) => own.address === address));
  return isPublicAddress(address) && (!port || !isOwn());
}

/** Beside all else: an answer with thousands of addresses is taken apart in one go, and a hundred may come at the same moment. */
const threadForNames = helperThread(new URL('./findNames.mjs', import.meta.url), 'Looking for names');

/**
 * The system would look for a name in one of the few threads that also read files, for as long as its servers don't
 * answer. Whoever has such names asked for would keep all others waiting, for hours, and no push message would leave.
 */
async function findPublic(host: string, port: string): Promise<LookupAddress[]> {
  const { port1: answer, port2: question } = new MessageChannel();
  threadForNames().postMessage({ host, port: question }, [question]);
  const [all]: string[][] = await once(answer, 'message');
  // Some name servers add addresses of their own network to everybody's.
  const found = (all ?? []).filter((address) => isForEverybody(address, port));
  if (!found.length) throw new Error(`${host} has no public address`);
  return found.map((address) => ({ address, family: isIP(address) }));
}

/** The connection goes to the address checked here, so that a name can't point elsewhere a moment later. */
const lookupPublic =
  (port: string): LookupFunction =>
  (host, { all }, done) => {
    findPublic(host, port).then(
      (found) => (all ? done(null, found) : done(null, found[0]?.address ?? '', found[0]?.family)),
      (error) => done(error, '', 4),
    );
  };

type Read<T> = (reply: IncomingMessage) => Promise<T>;

/** `accept`: the kinds of files that are wanted. `asker`: for which network. */
export async function askPublic<T>(
  address: string,
  { accept, asker }: { accept: string; asker: string },
  read: Read<T>,
): Promise<T> {
  const signal = AbortSignal.timeout(SECONDS * 1000);
  try {
    let target = address;
    for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
      const reply = await request(target, { accept, asker, signal });
      const { location } = reply.headers;
      if (!location || (reply.statusCode ?? 0) < 300 || (reply.statusCode ?? 0) > 399) return await read(reply);
      reply.destroy();
      target = new URL(location, target).href;
    }
  } catch (error) {
    if (error instanceof Refusal) throw error;
  }
  throw new Refusal(502, 'This address does not answer');
}

/** The text behind a public web address, cut after 1 MB. */
export const fetchPublicPage = (address: string, asker: string): Promise<string> =>
  askPublic(address, { accept: 'text/html', asker }, readText);

function request(
  address: string,
  { accept, asker, signal }: { accept: string; asker: string; signal: AbortSignal },
): Promise<IncomingMessage> {
  const url = webAddress(address);
  const host = url.hostname.replace(/^\[|\]$/g, '');
  if (isIP(host) && !isForEverybody(host, url.port)) throw new Refusal(400, 'Only public addresses are asked');
  return new Promise((done, fail) => {
    const [get, agent] = url.protocol === 'https:' ? [getHttps, agents['https:']] : [getHttp, agents['http:']];
    const headers = { accept, 'accept-encoding': 'identity', 'user-agent': 'Norim link preview' };
    const options: RequestOptions & Asked = { agent, signal, lookup: lookupPublic(url.port), headers, asker };
    const asked = get(url, options, done).on('error', fail);
    // A server may go over to another protocol, which is neither an answer nor an error: that would be waited for until the next start.
    asked.on('close', () => fail(new Error('There was no answer')));
  });
}

export function webAddress(address: string): URL {
  const url = readWebAddress(address);
  if (!url) throw new Refusal(400, 'Only web addresses are asked');
  return url;
}

/** Letters. Names have fewer, and to read one of thousands of foreign letters takes as long as dozens of requests. */
const LONGEST_NAME = 300;

/** Null for what is no web address. */
export function readWebAddress(text: string): URL | null {
  const [, name = ''] = /^\s*https?:[\\/]*([^\\/?#]*)/i.exec(text) ?? [];
  return name && name.length <= LONGEST_NAME && URL.canParse(text) ? new URL(text) : null;
}

async function readText(reply: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of reply) {
    chunks.push(chunk);
    size += chunk.length;
    if (size >= MOST_BYTES) break;
  }
  const bytes = Buffer.concat(chunks).subarray(0, MOST_BYTES);
  const charset = /charset=["']?([\w-]+)/i.exec(reply.headers['content-type'] ?? '')?.[1] ?? 'utf-8';
  try {
    return new TextDecoder(charset).decode(bytes);
  } catch {
    return bytes.toString('utf8');
  }
}

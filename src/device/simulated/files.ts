import { randomUuid } from '@/data/randomUuid';
import { toBase64 } from '../browser/base64';
import { harmless } from '../browser/harmless';
import { openTab } from '../browser/openTab';
import { pickFile } from '../browser/pickFile';
import { shownPicture } from '../shownPicture';
import type { Files, Uri } from '../types';
import type { KeptFiles } from './keptFiles';
import { stillOf } from './stillOf';

const asPrintedPage = (html: string) => {
  const quoted = html.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
  const page = `<!doctype html><iframe sandbox srcdoc="${quoted}" style="position:fixed;inset:0;width:100%;height:100%;border:0"></iframe>`;
  return new Blob([page], { type: 'text/html;charset=utf-8' });
};

/** Files with a phone's addresses, which a browser can't draw: that is what `shown` is for. */
export function simulateFiles(kept: KeptFiles) {
  const next: (File | 'cancel')[] = [];
  const addresses = new Map<Uri, string>();
  /** Pages that the phone made itself, and locked in. */
  const printed = new Set<Uri>();

  const keep = (folder: 'cache' | 'documents', name: string, file: Blob): Uri => {
    const own = folder === 'cache' ? `${randomUuid()}/` : '';
    const uri = `file:///phone/${folder}/${own}${encodeURIComponent(name)}`;
    const outdated = addresses.get(uri);
    if (outdated) URL.revokeObjectURL(outdated);
    addresses.delete(uri);
    kept.set(uri, file);
    return uri;
  };
  const read = async (uri: Uri): Promise<Blob> => {
    await kept.ready;
    // Phones leave out what follows a file's name in its address.
    const file = kept.get(uri.replace(/[?#].*/, ''));
    if (file) return file;
    if (uri.startsWith('file:')) throw new Error('The file is gone');
    return (await fetch(uri)).blob();
  };
  const shown = (uri: Uri): string => {
    const file = kept.get(uri);
    if (!file) return uri;
    const address = addresses.get(uri) ?? URL.createObjectURL(file);
    addresses.set(uri, address);
    return address;
  };

  const files: Files = {
    pick: async (kind) => {
      const planned = next.shift();
      const file = planned === 'cancel' ? null : (planned ?? (await pickFile(kind)));
      return file && { uri: keep('cache', file.name, file), name: file.name, type: file.type, size: file.size };
    },
    smaller: async (uri) => {
      await read(uri);
      return uri;
    },
    still: async (video) => {
      const picture = await stillOf(shown(video)).catch(() => null);
      return picture && keep('cache', 'still.jpg', picture);
    },
    keep: async (uri) => uri,
    read,
    readBase64: async (uri) => toBase64(await read(uri)),
    write: async (name, text) => keep('documents', name, new Blob([text], { type: 'text/plain;charset=utf-8' })),
    download: async (url, name) => {
      const response = await fetch(url);
      if (!response.ok) throw new Error(`Nothing to download (${response.status})`);
      return keep('documents', name, await response.blob());
    },
    printToPdf: async (html) => {
      const uri = keep('cache', 'Print.pdf', asPrintedPage(html));
      printed.add(uri);
      return uri;
    },
    open: async (uri) => {
      const file = await read(uri);
      const isOwn = printed.has(uri) || !uri.startsWith('file:');
      openTab(isOwn ? shown(uri) : URL.createObjectURL(harmless(file)));
    },
    shown,
    shownPicture: (uri) => shownPicture(shown(uri)),
  };
  const reset = () => {
    next.length = 0;
    kept.clear();
  };
  return {
    device: files,
    controls: { nextPick: (...picks: (File | 'cancel')[]) => void next.push(...picks) },
    keep,
    reset,
  };
}

import { shownPicture } from '../shownPicture';
import type { Files } from '../types';
import { toBase64 } from './base64';
import { harmless } from './harmless';
import { openTab } from './openTab';
import { pickFile } from './pickFile';
import { saveDownload } from './saveDownload';

/** What a tab may show of this page's own files. Made beforehand: a tab opens only straight from a click. */
const shownInTab = new Map<string, string>();

function addressOf(file: Blob): string {
  const address = URL.createObjectURL(file);
  const safe = harmless(file);
  if (safe !== file) shownInTab.set(address, URL.createObjectURL(safe));
  return address;
}

async function read(uri: string): Promise<Blob> {
  const response = await fetch(uri);
  if (!response.ok) throw new Error(`No file at this address (${response.status})`);
  return response.blob();
}

export const browserFiles: Files = {
  pick: async (kind) => {
    const file = await pickFile(kind);
    return file && { uri: addressOf(file), name: file.name, type: file.type, size: file.size };
  },
  smaller: async (uri) => uri,
  still: async () => null,
  keep: async (uri) => uri,
  read,
  readBase64: async (uri) => toBase64(await read(uri)),
  write: async (name, text) => {
    const uri = URL.createObjectURL(new Blob([text], { type: 'text/plain;charset=utf-8' }));
    saveDownload(uri, name);
    return uri;
  },
  download: async (url, name) => {
    const uri = addressOf(await read(url));
    saveDownload(uri, name);
    return uri;
  },
  // A page prints a window of its own instead.
  printToPdf: () => Promise.reject(new Error('A browser writes no PDF files')),
  open: async (uri) => openTab(shownInTab.get(uri) ?? uri),
  shown: (uri) => uri,
  shownPicture,
};

import { Directory, File, Paths } from 'expo-file-system';
import { randomUuid } from '@/data/randomUuid';
import type { Uri } from '../types';
import { store } from './store';

/** Where an iPhone keeps what belongs to one app. Each update gives it another name. */
const HOME = /^file:\/\/.*\/Containers\/Data\/Application\/[^/]+\//;

/** Where a file of this app lies today, whatever its folder was called when somebody noted the address. */
export function placeNow(uri: Uri): Uri {
  if (!HOME.test(uri)) return uri;
  const [home] = HOME.exec(Paths.document.uri) ?? [];
  return home ? uri.replace(HOME, () => home) : uri;
}

const nameIn = (uri: Uri): string => uri.split('/').pop() ?? '';

let isTidy = false;

/** What earlier runs of the app have kept, and nothing stored on this device names any more. */
function removeSent(folder: Directory): void {
  if (isTidy) return;
  isTidy = true;
  const files = folder.list();
  const texts = files.length ? store.keys().map((key) => store.get(key)) : [];
  for (const file of files) if (!texts.some((text) => text?.includes(nameIn(file.uri)))) file.delete();
}

/** Pickers and compressors leave their files where systems clear up whenever the app is closed. */
export async function keepWaiting(uri: Uri): Promise<Uri> {
  const folder = new Directory(Paths.document, 'waiting');
  folder.create({ idempotent: true, intermediates: true });
  removeSent(folder);
  const file = new File(placeNow(uri));
  if (file.uri.startsWith(folder.uri)) return file.uri;
  // Two documents may have one name.
  const kept = new File(folder, `${randomUuid()}${file.extension}`);
  await file.copy(kept);
  return kept.uri;
}

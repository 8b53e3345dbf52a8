import { whenCalled } from '@/data/whenCalled';
import type { FileKind } from '../types';

const ACCEPTED = { photo: 'image/*', video: 'video/*', media: 'image/*,video/*', document: '' };

const photoOfDrawing = whenCalled(() => import('./photoOfDrawing'), 'photoOfDrawing');
const photoOfRareKind = whenCalled(() => import('./photoOfDrawing'), 'photoOfRareKind');

/** By the browser's own file dialog. Null: the person gave up. */
export async function pickFile(kind: FileKind): Promise<File | null> {
  const file = await askForFile(ACCEPTED[kind]);
  if (!file || kind === 'document') return file;
  if (/svg/i.test(file.type)) return photoOfDrawing(file);
  return /jxl|tiff/i.test(file.type) ? photoOfRareKind(file) : file;
}

function askForFile(accepted: string): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = accepted;
    const end = () => {
      input.remove();
      resolve(input.files?.[0] ?? null);
    };
    input.onchange = end;
    input.oncancel = end;
    // Safari on iPhones may forget one that stands nowhere, and tells nobody what was chosen.
    input.hidden = true;
    document.body.append(input);
    input.click();
  });
}

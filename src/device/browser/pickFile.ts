import type { FileKind } from '../types';

const ACCEPTED = { photo: 'image/*', video: 'video/*', media: 'image/*,video/*', document: '' };

/** The browser's own file dialog. Null: the person gave up. */
export function pickFile(kind: FileKind): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = ACCEPTED[kind];
    input.onchange = () => resolve(input.files?.[0] ?? null);
    input.oncancel = () => resolve(null);
    input.click();
  });
}

import { useRef, useState } from 'react';
import type { FileKind, PickedFile } from '@/device/types';
import { MediaModel } from '../models/MediaModel';
import type { StoredFileItem } from '../records';

export type OnStored = (stored: StoredFileItem, file: PickedFile, kind: FileKind) => void;

interface UploadOptions {
  /** What holds the files is sent by the offline queue. */
  waitsOffline?: boolean;
  /** False: this file isn't stored, and the person was told. */
  accepts?: (file: PickedFile) => boolean;
  /** An upload has begun. False: it failed, and the person was told. */
  onUpload?: (upload: Promise<boolean>) => void;
}

interface MediaUpload {
  isUploading: boolean;
  /** Straight from a click. Several may be under way at once. */
  pick: (kind: FileKind) => Promise<void>;
}

/** Opens one dialog. Longer than that nothing may wait for it: old browsers never tell that somebody gave up. */
const DOUBLE_CLICK_MS = 1000;

/**
 * Lets people choose files and stores them. `onStored` is called as it is when an upload ends, not as it was when the
 * upload began.
 */
export function useMediaUpload(onStored: OnStored, options: UploadOptions = {}): MediaUpload {
  const { waitsOffline = false, accepts, onUpload } = options;
  const [running, setRunning] = useState(0);
  const tell = useRef(onStored);
  tell.current = onStored;
  const openedAt = useRef(0);

  const store = async (file: PickedFile, kind: FileKind) => {
    setRunning((count) => count + 1);
    const stored = await MediaModel.storeFile(file, kind, waitsOffline);
    setRunning((count) => count - 1);
    if (stored) tell.current(stored, file, kind);
    return !!stored;
  };
  const pick = async (kind: FileKind) => {
    if (Date.now() - openedAt.current < DOUBLE_CLICK_MS) return;
    openedAt.current = Date.now();
    const file = await MediaModel.pickFile(kind, waitsOffline);
    openedAt.current = 0;
    if (!file || accepts?.(file) === false) return;
    const upload = store(file, kind);
    onUpload?.(upload);
    await upload;
  };
  return { isUploading: running > 0, pick };
}

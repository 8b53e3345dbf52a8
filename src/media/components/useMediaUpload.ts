import { useRef, useState } from 'react';
import type { FileKind, PickedFile } from '@/device/types';
import { MediaModel } from '../models/MediaModel';
import type { StoredFileItem } from '../records';

export type OnStored = (stored: StoredFileItem, file: PickedFile, kind: FileKind) => void;

interface MediaUpload {
  isUploading: boolean;
  /** Straight from a click. Several may be under way at once. */
  pick: (kind: FileKind) => Promise<void>;
}

/**
 * Lets people choose files and stores them. `onStored` is called as it is when an upload ends, not as it was when the
 * upload began. `waitsOffline`: what holds the files is sent by the offline queue.
 */
export function useMediaUpload(onStored: OnStored, waitsOffline = false): MediaUpload {
  const [running, setRunning] = useState(0);
  const tell = useRef(onStored);
  tell.current = onStored;

  const pick = async (kind: FileKind) => {
    const file = await MediaModel.pickFile(kind, waitsOffline);
    if (!file) return;
    setRunning((count) => count + 1);
    const stored = await MediaModel.storeFile(file, kind, waitsOffline);
    setRunning((count) => count - 1);
    if (stored) tell.current(stored, file, kind);
  };
  return { isUploading: running > 0, pick };
}

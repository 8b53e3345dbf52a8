import { type RefObject, useRef } from 'react';
import { forOnePerson } from '@/data/forOnePerson';
import { inTime } from '@/data/inTime';
import type { PhotoPickerHandle } from '@/media/components/photoPicker/PhotoPicker';
import { type PickedImages, picturesOf } from '@/media/rules/picks';
import { report } from '@/report';

/** Left alone, an upload goes on trying for minutes. */
const PATIENCE_MS = 30_000;

/** Stores the picked pictures while the person goes on. */
export function usePictureUpload(picker: RefObject<PhotoPickerHandle | null>) {
  const underWay = useRef<Promise<PickedImages>>(undefined);
  const start = () => {
    underWay.current = picker.current?.downloadAllLocalAssets();
    // Whoever saves hears of it, and tries again.
    underWay.current?.catch(() => {});
  };
  /** Waits for them, and tries once more. Null: they couldn't be stored. */
  const finish = async (): Promise<ReturnType<typeof picturesOf> | null> => {
    if (!picker.current) return [];
    const again = picker.current.downloadAllLocalAssets;
    try {
      const stored = await forOnePerson(inTime((underWay.current ?? again()).catch(again), PATIENCE_MS));
      return stored && picturesOf(stored);
    } catch (error) {
      report(error, "storing a new folder's pictures");
      return null;
    }
  };
  return { start, finish };
}

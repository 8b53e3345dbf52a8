import type { ImageSearchResultItem } from '../records';
import { ADDRESS_SPLITTER } from './mediaAddress';

/** Hits of the search; uploads may be more. */
export const MOST_PICKS = 8;

/** Between the address of a picked picture and its caption. */
const CAPTION_SPLITTER = '__^^^__';

/** A picked hit carries both of its addresses, an upload only its own. */
export const pickOfHit = ({ url, previewUrl }: ImageSearchResultItem): string => url + ADDRESS_SPLITTER + previewUrl;

/** What the strip shows, and what a caption belongs to: picked again, the picture has it back. */
export const shownAddress = (pick: string): string => pick.split(ADDRESS_SPLITTER)[1] ?? pick;

export interface PickedImages {
  /** The addresses for good, each with its caption. */
  selectedImages: string[];
  splitter: string;
}

/** `finalAddresses` in the order of the picks. */
export function pickedImages(
  picks: readonly string[],
  finalAddresses: readonly string[],
  captions: Readonly<Record<string, string>>,
): PickedImages {
  const withCaption = (address: string, at: number) =>
    address + CAPTION_SPLITTER + (captions[shownAddress(picks[at] ?? '')] ?? '');
  return { selectedImages: finalAddresses.map(withCaption), splitter: CAPTION_SPLITTER };
}

/** Reads them back. */
export const picturesOf = ({ selectedImages, splitter }: PickedImages): { url: string; caption: string }[] =>
  selectedImages.map((picked) => {
    const [url = '', caption = ''] = picked.split(splitter);
    return { url, caption };
  });

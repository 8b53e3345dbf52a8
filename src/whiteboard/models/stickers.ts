import { backendUrl } from '@/configuration';
import { requestBackend } from '@/data/backendCalls';

interface StickerReply {
  data?: { images?: { fixed_width_still?: { url?: string } } }[];
}

const MOST = 60;

/** Still pictures of stickers: those that people use most now, or what fits the words. Null: they couldn't be had. */
export async function findStickers(words: string): Promise<string[] | null> {
  const isSearch = !!words.trim();
  const query = { limit: MOST, rating: 'G', ...(isSearch && { q: words, offset: 0, lang: 'en' }) };
  try {
    const address = `${backendUrl()}/outside/gifs/v1/stickers/${isSearch ? 'search' : 'trending'}`;
    const { data }: StickerReply = await (await requestBackend(address, query, { isGet: true })).json();
    return data ? data.flatMap(({ images }) => images?.fixed_width_still?.url ?? []) : null;
  } catch {
    return null;
  }
}

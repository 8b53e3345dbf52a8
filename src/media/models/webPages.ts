import { backendUrl } from '@/configuration';
import { requestBackend } from '@/data/backendCalls';
import type { ImageSearchResultItem, LinkPreviewItem } from '../records';
import { previewWithoutPage, readLinkPreview } from '../rules/linkPreview';

const QUESTIONS = ['nature', 'inspirational quotes', 'motivational quotes'];

interface FoundImage {
  contentUrl: string;
  thumbnailUrl: string;
  hostPageUrl: string;
}

/** Pictures of the web for these words; without words, for a question of ours. Empty when nothing can be found. */
export async function findImages(words?: string): Promise<ImageSearchResultItem[]> {
  const q = words || QUESTIONS[Math.floor(Math.random() * QUESTIONS.length)];
  try {
    const address = `${backendUrl()}/outside/images/bing/v7.0/images/search`;
    const response = await requestBackend(
      address,
      { q, count: 100, safe: true, offset: 100, minHeight: 500 },
      { isGet: true },
    );
    const { value }: { value: FoundImage[] } = await response.json();
    return value.map(({ contentUrl, thumbnailUrl, hostPageUrl }) => ({
      url: contentUrl,
      previewUrl: thumbnailUrl,
      linkUrl: hostPageUrl,
    }));
  } catch {
    return [];
  }
}

/** What a web page says of itself; null when it doesn't answer or has no title. */
export async function getLinkTitle(link: string): Promise<LinkPreviewItem | null> {
  const known = previewWithoutPage(link);
  if (known) return known;
  try {
    const response = await requestBackend(`${backendUrl()}/outside/link`, { url: link }, { isGet: true });
    return response.ok ? readLinkPreview(await response.text(), link) : null;
  } catch {
    return null;
  }
}

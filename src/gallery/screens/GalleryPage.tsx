import { BoardGallery } from '../components/BoardGallery';
import { DayPlanGallery } from '../components/DayPlanGallery';
import { ListGallery } from '../components/ListGallery';
import { GalleryScreen } from './GalleryScreen';

/** What needs a page of its own, by the word in the address. */
const PAGES = [
  ['board', BoardGallery],
  ['page', DayPlanGallery],
  ['list', ListGallery],
] as const;

export function GalleryPage() {
  const { search } = globalThis.location;
  const Page = PAGES.find(([word]) => search.includes(word))?.[1] ?? GalleryScreen;
  return <Page />;
}

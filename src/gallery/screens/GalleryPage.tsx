import { BoardGallery } from '../components/BoardGallery';
import { CardsGallery } from '../components/CardsGallery';
import { DayPlanGallery } from '../components/DayPlanGallery';
import { ListGallery } from '../components/ListGallery';
import { PicturesGallery } from '../components/PicturesGallery';
import { GalleryScreen } from './GalleryScreen';

/** What needs a page of its own, by the word in the address. */
const PAGES = [
  ['pictures', PicturesGallery],
  ['board', BoardGallery],
  ['cards', CardsGallery],
  ['page', DayPlanGallery],
  ['list', ListGallery],
] as const;

export function GalleryPage() {
  const { search } = globalThis.location;
  const Page = PAGES.find(([word]) => search.includes(word))?.[1] ?? GalleryScreen;
  return <Page />;
}

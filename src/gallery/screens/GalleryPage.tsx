import { BoardGallery } from '../components/BoardGallery';
import { CardsGallery } from '../components/CardsGallery';
import { DayPlanGallery } from '../components/DayPlanGallery';
import { FormsGallery } from '../components/FormsGallery';
import { ListGallery } from '../components/ListGallery';
import { MediaGallery } from '../components/MediaGallery';
import { PickersGallery } from '../components/PickersGallery';
import { PicturesGallery } from '../components/PicturesGallery';
import { PiecesGallery } from '../components/PiecesGallery';
import { SheetsGallery } from '../components/SheetsGallery';
import { GalleryParts, GalleryScreen } from './GalleryScreen';

/** What needs a page of its own, by the word in the address. */
const PAGES = [
  ['pictures', PicturesGallery],
  ['board', BoardGallery],
  ['cards', CardsGallery],
  ['page', DayPlanGallery],
  ['list', ListGallery],
] as const;

/** Parts of the whole gallery that can also stand alone, in the same way. */
const PARTS = [
  ['forms', FormsGallery],
  ['media', MediaGallery],
  ['pickers', PickersGallery],
  ['pieces', PiecesGallery],
  ['sheets', SheetsGallery],
] as const;

export function GalleryPage() {
  const { search } = globalThis.location;
  const Page = PAGES.find(([word]) => search.includes(word))?.[1];
  if (Page) return <Page />;
  const parts = PARTS.filter(([word]) => search.includes(word));
  if (!parts.length) return <GalleryScreen />;
  return (
    <GalleryParts>
      {parts.map(([word, Part]) => (
        <Part key={word} />
      ))}
    </GalleryParts>
  );
}

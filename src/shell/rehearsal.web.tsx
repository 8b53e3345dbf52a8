import { Activity, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { BOARD_TYPE } from '@/folders/records';
import { AddressProvider } from '@/navigation/browserAddress';
import type { Navigator, PlaceName } from '@/navigation/go';
import { places } from '@/navigation/places';
import { PlaceProvider } from '@/navigation/usePlace';
import { store } from '@/store/store';
import { allScreens } from './allScreens';

/** The page that was opened comes first, and what somebody does there at once. */
const LATER_MS = 2000;

/**
 * Browsers run code slowly at first, so opening a page takes three times as long as opening it again. This draws the
 * pages that people open most, once, where nobody sees them, in moments without other work. Their effects don't run.
 * Whoever saves data gets only what they open.
 */
export async function rehearsePages(navigation: Navigator): Promise<void> {
  if (savesData()) return;
  const rehearse = async (name: PlaceName, params?: object) => {
    const Screen = allScreens[name];
    await Screen.preload();
    await drawUnseen(
      <AddressProvider>
        <PlaceProvider name={name} title={places[name].title} params={params}>
          <Screen navigation={navigation} />
        </PlaceProvider>
      </AddressProvider>,
    );
  };
  await new Promise((later) => setTimeout(later, LATER_MS));
  await rehearse('tasks');
  await rehearse('folders');
  // Whiteboards are another page altogether, which few open and which is long in coming.
  const folders = store.get().goals.filter(({ typeCode }) => typeCode !== BOARD_TYPE.CANVAS);
  const oneOfEachKind = new Map(folders.map(({ typeCode, id }) => [typeCode, id]));
  for (const id of oneOfEachKind.values()) await rehearse('folder', { id });
}

/** Only some browsers tell. */
function savesData(): boolean {
  const { connection } = globalThis.navigator as { connection?: { saveData?: boolean } };
  return !!connection?.saveData;
}

function drawUnseen(page: ReactNode): Promise<void> {
  const stage = document.createElement('div');
  return new Promise((resolve) => {
    const end = () => {
      drawn.disconnect();
      root.unmount();
      resolve();
    };
    const drawn = new MutationObserver(end);
    drawn.observe(stage, { childList: true });
    // What fails here is told when somebody opens the page.
    const root = createRoot(stage, { onUncaughtError: end });
    root.render(<Activity mode="hidden">{page}</Activity>);
  });
}

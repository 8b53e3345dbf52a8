import { type ComponentType, useEffect, useMemo, useState } from 'react';
import { bringClients } from '@/data/clientsHere';
import { BegunAnew } from '@/kit/components/BegunAnew';
import { useWasPainted } from '@/kit/components/useWasPainted';
import { showInAppAlert } from '@/kit/models/showBanner';
import { typeAhead } from '@/kit/models/typeAhead';
import type { ParamsOf } from '@/navigation/go';
import { report } from '@/report';
import { useHandle } from '@/store/useHandle';
import { Ntrans } from '@/translations/Ntrans';

type Opening = Partial<ParamsOf<'add'>>;

const load = async () => (await import('@/home/components/CreationSheet')).CreationSheet;

/**
 * The add menu, which takes a moment to load: whoever asks for it meanwhile gets it as soon as it is there. Beside a
 * side bar it `comesAlong` with the page. On other pages visitors, whom we ask to sign in, read a shared folder's tasks
 * in it, and most people open none: there it is loaded with the first.
 */
export function SheetWhenAsked({ comesAlong = false }: { comesAlong?: boolean }) {
  const [asked, setAsked] = useState<{ Sheet: ComponentType<{ opensWith: Opening }>; opening: Opening } | null>(null);
  // Once it is there, the sheet takes over the handle.
  const handle = useMemo(
    () => ({
      async show(opening: Opening = {}) {
        if (!opening.item) typeAhead();
        try {
          const Sheet = await load();
          setAsked((first) => first ?? { Sheet, opening });
        } catch (error) {
          report(error, 'loading the add menu');
          const t = Ntrans.getAll();
          void showInAppAlert(Ntrans.getT(t.error), Ntrans.getT(t.error_occurred_try_again));
        }
      },
      hide: () => setAsked(null),
    }),
    [],
  );
  useHandle('creationSheet', handle);
  const isWanted = useWasPainted() && comesAlong;
  useEffect(() => {
    // The day's news come first. What fails is tried again when somebody asks.
    if (isWanted)
      bringClients()
        .then(load, () => {})
        .catch(() => {});
  }, [isWanted]);
  return (
    asked && (
      <BegunAnew>
        <asked.Sheet opensWith={asked.opening} />
      </BegunAnew>
    )
  );
}

import { lazy, Suspense, useMemo, useState } from 'react';
import type { ParamsOf } from '@/navigation/go';
import { useHandle } from '@/store/useHandle';

const CreationSheet = lazy(async () => ({ default: (await import('@/home/components/CreationSheet')).CreationSheet }));

/**
 * The add menu of pages without a side bar. Visitors, whom other pages ask to sign in, read a shared folder's tasks
 * in it. Most people who come here open none, so it is loaded with the first.
 */
export function SheetWhenAsked() {
  const [opening, setOpening] = useState<Partial<ParamsOf<'add'>> | null>(null);
  // Once it is there, the sheet takes over the handle.
  const handle = useMemo(
    () => ({ show: (what: Partial<ParamsOf<'add'>> = {}) => setOpening(what), hide: () => setOpening(null) }),
    [],
  );
  useHandle('creationSheet', handle);
  return (
    opening && (
      <Suspense>
        <CreationSheet opensWith={opening} />
      </Suspense>
    )
  );
}

import { useMemo, useState } from 'react';
import type { ParamsOf } from '@/navigation/go';
import { useHandle } from '@/store/useHandle';
import { AddSheet } from './AddSheet';

/** The browser's add menu: mounted once beside the side bar, opened from anywhere over the page that is open. */
export function CreationSheet() {
  const [opening, setOpening] = useState<Partial<ParamsOf<'add'>>>({});
  const [isOpen, setOpen] = useState(false);
  const handle = useMemo(
    () => ({
      show(what: Partial<ParamsOf<'add'>> = {}) {
        setOpening(what);
        setOpen(true);
      },
      hide: () => setOpen(false),
    }),
    [],
  );
  useHandle('creationSheet', handle);
  return <AddSheet visible={isOpen} opening={opening} onClose={() => setOpen(false)} />;
}

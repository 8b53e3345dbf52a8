import { useEffect, useMemo, useRef, useState } from 'react';
import { typeAhead } from '@/kit/models/typeAhead';
import type { ParamsOf } from '@/navigation/go';
import { useHandle } from '@/store/useHandle';
import type { ItemEditorHandle } from '@/tasks/components/editor/editorProps';
import { AddSheet } from './AddSheet';

/** The browser's add menu: mounted once beside the side bar, opened from anywhere over the page that is open. */
export function CreationSheet({ opensWith }: { opensWith?: Partial<ParamsOf<'add'>> }) {
  const [opening, setOpening] = useState<Partial<ParamsOf<'add'>>>(opensWith ?? {});
  const [isOpen, setOpen] = useState(!!opensWith);
  const isInUse = useRef(isOpen);
  isInUse.current = isOpen;
  const handle = useMemo(
    () => ({
      show(what: Partial<ParamsOf<'add'>> = {}) {
        // A linked task may take long to come. Whoever has opened another one by then stays there.
        if (isInUse.current) return;
        if (!what.item) typeAhead();
        setOpening(what);
        setOpen(true);
      },
      hide: () => setOpen(false),
    }),
    [],
  );
  useHandle('creationSheet', handle);

  const editor = useRef<ItemEditorHandle>(null);
  useEffect(() => {
    if (!isOpen) return;
    // The back button takes the sheet along with its page, but no words.
    const leave = () => setOpen(editor.current?.hasUnsavedWords() ?? false);
    window.addEventListener('popstate', leave);
    return () => window.removeEventListener('popstate', leave);
  }, [isOpen]);
  return <AddSheet visible={isOpen} opening={opening} onClose={() => setOpen(false)} editor={editor} />;
}

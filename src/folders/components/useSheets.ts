import { useEffect, useRef, useState } from 'react';

/** A phone's sheet needs this long to go. */
const LEAVING_MS = 400;

/** What a part of the page may do with the sheets that it knows. */
export interface Sheets<Name extends string> {
  open: string | null;
  show: (name: Name) => void;
  hide: (name: Name) => void;
  /** For what is no sheet of this page: when the open one has gone. */
  afterwards: (action: () => void) => void;
  /** Until then none of them has to be drawn. */
  wasAnyShown: boolean;
  /** Properties of the sheet itself. */
  of: (name: Name) => { visible: boolean; onHide: () => void };
}

/** Several sheets of one page, of which never two are open: the next one comes when the last one has gone. */
export function useSheets<Name extends string>(): Sheets<Name> {
  const [open, setOpen] = useState<Name | null>(null);
  const [wasAnyShown, setAnyShown] = useState(false);
  const current = useRef(open);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const change = (name: Name | null) => {
    current.current = name;
    setOpen(name);
    setAnyShown(true);
  };
  const show = (name: Name) => {
    clearTimeout(timer.current);
    if (!current.current) return change(name);
    change(null);
    timer.current = setTimeout(() => change(name), LEAVING_MS);
  };
  /** A sheet may say twice that it goes, and by then another one may be on its way. */
  const hide = (name: Name) => {
    if (current.current === name) change(null);
  };
  const afterwards = (action: () => void) => {
    if (!current.current) return action();
    change(null);
    timer.current = setTimeout(action, LEAVING_MS);
  };
  return {
    open,
    wasAnyShown,
    afterwards,
    show,
    hide,
    of: (name: Name) => ({ visible: open === name, onHide: () => hide(name) }),
  };
}

import { type RefObject, useEffect, useRef } from 'react';

/** False once the view has gone: what was under way then has nobody to tell. */
export function useIsOpen(): Readonly<RefObject<boolean>> {
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return isOpen;
}

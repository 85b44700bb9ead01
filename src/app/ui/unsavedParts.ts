import { createContext, useContext, useEffect, useId } from 'react';

/** Tells the page whether one of its forms holds what would be lost. */
export const UnsavedParts = createContext<(part: string, unsaved: boolean) => void>(() => {});

/** For a form that shares its page with others. The page asks for all of them, by `useUnsavedParts`. */
export function useUnsavedPart(unsaved: boolean): void {
  const part = useId();
  const tell = useContext(UnsavedParts);
  useEffect(() => {
    if (!unsaved) return;
    tell(part, true);
    return () => tell(part, false);
  }, [unsaved, part, tell]);
}

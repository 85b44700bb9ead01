import { createContext, useContext, useLayoutEffect } from 'react';

/** Tells the page that one of its forms holds what would be lost. Returns the function that ends it. */
export const UnsavedParts = createContext<() => () => void>(() => () => {});

/** For a form that shares its page with others. The page asks for all of them, by `useUnsavedParts`. */
export function useUnsavedPart(unsaved: boolean): void {
  const holdPart = useContext(UnsavedParts);
  useLayoutEffect(() => (unsaved ? holdPart() : undefined), [unsaved, holdPart]);
}

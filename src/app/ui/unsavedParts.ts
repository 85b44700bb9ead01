import { createContext, useCallback, useContext, useLayoutEffect, useState } from 'react';

type HoldPart = () => () => void;
const nobody: HoldPart = () => () => {};

/** Tells the page that one of its forms holds what would be lost. Returns the function that ends it. */
export const UnsavedParts = createContext(nobody);

/** Whether any form below holds something, which is also told to whoever is `above`. `holdPart` is for `UnsavedParts`. */
export function useHeldParts(above = nobody) {
  const [parts, setParts] = useState(0);
  const holdPart = useCallback(() => {
    setParts((others) => others + 1);
    const release = above();
    return () => {
      setParts((all) => all - 1);
      release();
    };
  }, [above]);
  return { unsaved: parts > 0, holdPart };
}

/** For a form that shares its page with others. The page asks for all of them, by `useUnsavedParts`. */
export function useUnsavedPart(unsaved: boolean): void {
  const holdPart = useContext(UnsavedParts);
  useLayoutEffect(() => (unsaved ? holdPart() : undefined), [unsaved, holdPart]);
}

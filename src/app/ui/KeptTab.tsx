import { type ReactNode, useContext } from 'react';
import { UnsavedParts, useHeldParts } from './unsavedParts';

/** Stands under a tab. While it holds something unsaved, it stays as it is when another one opens; else it is read anew. */
export function KeptTab({ open, children }: { open: boolean; children: ReactNode }) {
  const { unsaved, holdPart } = useHeldParts(useContext(UnsavedParts));
  if (!open && !unsaved) return null;
  return (
    <div hidden={!open}>
      <UnsavedParts value={holdPart}>{children}</UnsavedParts>
    </div>
  );
}

import { type Loaded, useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { getLibraryWorkspace, type LibraryWorkspace } from './api';
import type { LibraryView } from './views';

export type Library = Loaded<LibraryWorkspace>;

/** The titles, the classes and what the user may do; read anew for each view, since the copies move all day. */
export function useLibrary(view: LibraryView): Library {
  const { school, school_year } = useWorkspace().nimbraContext;
  return useLoad(
    (signal) => getLibraryWorkspace(school_year?.id, signal),
    [view, school?.id, school_year?.id],
    { fallback: 'The Library workspace could not be loaded.' },
  );
}

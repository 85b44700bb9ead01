import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { searchRecords } from './api';
import type { SearchScope } from './GlobalSearchDialog';
import { withMenuMatches, withMenuSuggestions } from './searchMenu';

/** What the menu and the server have for a query, once it is complete or the user pauses; only the newest counts. */
export function useGlobalSearch(
  query: string,
  isComplete: boolean,
  { schoolId, schoolYearId, menuEntries }: SearchScope,
) {
  const asked = useSettled(query, isComplete);
  const enabled = asked.trim() !== '';
  const { data, error } = useLoad(
    (signal) => searchRecords({ q: asked, school_id: schoolId, school_year_id: schoolYearId }, signal),
    [asked, schoolId, schoolYearId],
    { enabled },
  );
  const isCurrent = asked === query;
  const results = data ? withMenuMatches(asked, menuEntries, data.results) : [];
  // The server doesn't know the menu: "grades" is no misspelt name.
  const isMisspelt = data && results.length === 0;
  return {
    results,
    suggestions: isMisspelt ? withMenuSuggestions(asked, menuEntries, data.suggestions ?? []) : [],
    error: isCurrent ? error : '',
    searching: !isCurrent || !data,
  };
}

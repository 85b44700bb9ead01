import { useEffect, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { searchRecords } from './api';
import type { SearchScope } from './GlobalSearchDialog';
import { withMenuMatches } from './searchMenu';

const pause = 250;

/** What the menu and the server have for a query, once the user has paused; only the newest query counts. */
export function useGlobalSearch(query: string, { schoolId, schoolYearId, menuEntries }: SearchScope) {
  const [asked, setAsked] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setAsked(query), pause);
    return () => clearTimeout(timer);
  }, [query]);

  const enabled = asked.trim() !== '';
  const { data, error } = useLoad(
    (signal) => searchRecords({ q: asked, school_id: schoolId, school_year_id: schoolYearId }, signal),
    [asked, schoolId, schoolYearId],
    { enabled },
  );
  const isCurrent = asked === query;
  return {
    results: data ? withMenuMatches(asked, menuEntries, data.results) : [],
    suggestions: data?.suggestions ?? [],
    error: isCurrent ? error : '',
    searching: !isCurrent || !data,
  };
}

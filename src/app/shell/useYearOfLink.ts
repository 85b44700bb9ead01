import { useEffect, useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import type { SchoolContext } from '@/app/access/types';
import type { RequestScope } from '@/app/http/apiClient';
import type { ScopeSwitch } from './useScopeSwitch';

const name = 'opens_year';

/**
 * News of what happened in a former school year opens that year. Pages have their own `school_year_id` in the address.
 * True while the page waits for it: in another year it would put something else in place of what the link names.
 */
export function useYearOfLink(
  { school, school_year }: SchoolContext,
  { chosen, choose }: ScopeSwitch,
): boolean {
  const [params, setParams] = useSearchParams();
  const { pathname } = useLocation();
  const year = Number(params.get(name));
  const [linked, setLinked] = useState<{ page: string; scope: RequestScope }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once for each address: a page that changes its own part may bring the year back
  useEffect(() => {
    if (!year) return;
    setParams(
      (was) => {
        was.delete(name);
        return was;
      },
      { replace: true },
    );
    if (year === school_year?.id) return;
    const scope = { school_id: school?.id, school_year_id: year };
    setLinked({ page: pathname, scope });
    void choose(scope);
  }, [params]);

  return chosen !== null && chosen === linked?.scope && pathname === linked.page;
}

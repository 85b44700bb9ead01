import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import type { SchoolContext } from '@/app/access/types';
import type { ScopeSwitch } from './useScopeSwitch';

const name = 'opens_year';

/** News of what happened in a former school year opens that year. Pages have their own `school_year_id` in the address. */
export function useYearOfLink({ school, school_year }: SchoolContext, { choose }: ScopeSwitch): void {
  const [params, setParams] = useSearchParams();
  const year = Number(params.get(name));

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
    if (year !== school_year?.id) void choose({ school_id: school?.id, school_year_id: year });
  }, [params]);
}

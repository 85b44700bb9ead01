import { useRef } from 'react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { useAddressOfScope } from '@/app/shell/useAddressOfScope';
import { useWorkspace } from '@/app/shell/workspace';
import { type FamilyLinkSelection, familyLinkSearchParams, readFamilyLinkQuery } from '../familySelection';

/** What the address asks for. Where it names no school or year, the workspace's own are meant. */
export function useFamilyAddress() {
  useAddressOfScope();
  const { school, school_year } = useWorkspace().nimbraContext;
  const [params, setParams] = useSearchParams();
  const { schoolId, schoolYearId, ...rest } = readFamilyLinkQuery(params);
  const asked: FamilyLinkSelection = {
    ...rest,
    schoolId: schoolId ?? school?.id,
    schoolYearId: schoolYearId ?? school_year?.id,
  };

  function show(selection: FamilyLinkSelection, options: { replace?: boolean; state?: unknown } = {}): void {
    const next = familyLinkSearchParams(selection);
    if (next.toString() !== params.toString()) setParams(next, options);
  }
  return { asked, show };
}

/** A family opens over the list, and Back closes it. Its own closing must be the same, or Back would open it again. */
export function useOverList(show: ReturnType<typeof useFamilyAddress>['show']) {
  const navigate = useNavigate();
  const { key, state } = useLocation();
  const leaving = useRef('');
  if (leaving.current !== key) leaving.current = '';
  return {
    open: (family: FamilyLinkSelection) => show(family, { state: { isDialog: true } }),
    close(list: FamilyLinkSelection): void {
      if (!state?.isDialog) show(list, { replace: true });
      // A second press must not leave the page.
      else if (!leaving.current) navigate(-1);
      leaving.current = key;
    },
  };
}

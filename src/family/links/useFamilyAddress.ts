import { useEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { type FamilyLinkSelection, familyLinkSearchParams, readFamilyLinkQuery } from '../familySelection';

/** What the address asks for. Where it names no school or year, the workspace's own are meant. */
export function useFamilyAddress() {
  const { school, school_year } = useWorkspace().nimbraContext;
  const [params, setParams] = useSearchParams();
  const { schoolId, schoolYearId, ...rest } = readFamilyLinkQuery(params);
  const asked: FamilyLinkSelection = {
    ...rest,
    schoolId: schoolId ?? school?.id,
    schoolYearId: schoolYearId ?? school_year?.id,
  };

  // Whoever moves the workspace to another school or year means this page too.
  const workspace = `${school?.id} ${school_year?.id}`;
  const former = useRef(workspace);
  useEffect(() => {
    if (former.current !== workspace) setParams({}, { replace: true });
    former.current = workspace;
  }, [workspace, setParams]);

  function show(selection: FamilyLinkSelection, replace = false): void {
    const next = familyLinkSearchParams(selection);
    if (next.toString() !== params.toString()) setParams(next, { replace });
  }
  return { asked, show };
}

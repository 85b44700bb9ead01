import { useEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from './workspace';

/** Whoever moves the workspace to another school or year means this page too: what its address names isn't there. */
export function useAddressOfScope(): void {
  const setParams = useSearchParams()[1];
  const scope = scopeIdentity(useWorkspace().nimbraContext);
  const former = useRef(scope);
  useEffect(() => {
    if (former.current !== scope) setParams({}, { replace: true });
    former.current = scope;
  }, [scope, setParams]);
}

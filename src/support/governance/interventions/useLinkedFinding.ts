/*
 * Compares the address's indicator parameter with the ids of the findings, passes a match to the
 * caller's callback and then empties the query.
 */
import { useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { InterventionFinding } from './records';

/** Opens the finding that the address names, once: the name then leaves the address. */
export function useLinkedFinding(
  findings: InterventionFinding[],
  open: (finding: InterventionFinding) => void,
): void {
  const { search } = useLocation();
  const navigate = useNavigate();
  // Reading the newest callback through a ref keeps an inline function from rerunning the effect
  // on every render.
  const latest = useRef(open);
  latest.current = open;
  useEffect(() => {
    const indicator = new URLSearchParams(search).get('indicator');
    const finding = findings.find(({ id }) => id === indicator);
    // With no match the address keeps its query, so findings that load later can still be matched.
    if (!finding) return;
    latest.current(finding);
    void navigate({ search: '' }, { replace: true });
  }, [search, findings, navigate]);
}

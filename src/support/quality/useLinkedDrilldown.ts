import { useEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import type { DataQualityReport } from '../dataQuality';
import { linkedDrilldown, type OpenDrilldown } from './drilldown';

/** Opens what the address asks for, once: after a reload it stays closed. */
export function useLinkedDrilldown(report: DataQualityReport | null, open: OpenDrilldown): void {
  const { search } = useLocation();
  const applied = useRef('');
  useEffect(() => {
    if (!report || search === applied.current) return;
    const drilldown = linkedDrilldown(report, new URLSearchParams(search));
    if (!drilldown) return;
    applied.current = search;
    open(drilldown);
  }, [report, search, open]);
}

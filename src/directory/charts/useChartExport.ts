/*
 * Runs an export of the chart inside sheet and tells which kind is running or has failed. Errors
 * from the export end up in failed.
 */
import { type RefObject, useRef, useState } from 'react';
import type { ChartFile } from './exportOrganizationChart';

type State = { running: ChartFile | null; failed: { kind: ChartFile; reason: string } | null };

const fallback = 'The chart could not be rendered. Wait for profile pictures to load and try again.';

/** One export at a time. */
export function useChartExport(sheet: RefObject<HTMLElement | null>, fileName: string) {
  // A ref changes at once, whereas a second click before the next render would still find running
  // null in the state.
  const isRunning = useRef(false);
  const [state, setState] = useState<State>({ running: null, failed: null });

  async function run(kind: ChartFile) {
    const chart = sheet.current?.firstElementChild;
    if (isRunning.current || !(chart instanceof HTMLElement)) return;
    isRunning.current = true;
    setState({ running: kind, failed: null });
    let failed: State['failed'] = null;
    try {
      // Loaded when an export is first asked for; if that loading fails, it is caught below as
      // well.
      const { exportOrganizationChart } = await import('./exportOrganizationChart');
      await exportOrganizationChart(chart, kind, fileName);
    } catch (failure) {
      failed = { kind, reason: (failure instanceof Error && failure.message) || fallback };
    }
    isRunning.current = false;
    setState({ running: null, failed });
  }

  return { ...state, run };
}

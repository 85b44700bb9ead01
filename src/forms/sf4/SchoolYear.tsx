/*
 * Collects one point per month of the school year and hands the growing list to a comparison
 * panel. Loading starts once the panel's place is near and the year has a start date. Months are
 * read one at a time, so the chart fills up step by step, and a month that fails is only counted.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import type { YearPoint } from '../kit/describeYearTrend';
import { schoolYearMonths } from '../kit/schoolYearMonths';
import { useNear } from '../kit/useNear';
import { YearComparisonPanel } from '../kit/YearComparisonPanel';
import { getSf4Report, type Sf4Report } from './api';
import { isMostlyMarked } from './unmarkedSections';

/**
 * Missing totals become 0, so the caller must first leave out the months without enough marks.
 */
const pointOf = ({ month, total }: Sf4Report): YearPoint => ({
  month,
  registered: total?.registered?.total ?? 0,
  attendance: Number(total?.attendance?.percentage?.total ?? 0),
});

/** The school's months side by side. They are asked for when the user comes near them, one after the other. */
export function SchoolYear({ report }: { report: Sf4Report }) {
  const { place, isNear } = useNear<HTMLDivElement>();
  const [points, setPoints] = useState<YearPoint[]>([]);
  const { start_date, end_date } = report.school_year ?? {};

  // Each run builds its own list from nothing, so points of an earlier report or school year don't
  // mix with the new ones.
  async function loadMonths(signal: AbortSignal) {
    let failed = 0;
    const known: YearPoint[] = [];
    setPoints([]);
    for (const month of schoolYearMonths(start_date, end_date)) {
      try {
        // The month on display is already loaded and needs no request.
        const found = month === report.month ? report : await getSf4Report(month, { signal });
        // A month without marks would stand there as one in which nobody came.
        if (isMostlyMarked(found)) known.push(pointOf(found));
      } catch {
        // One failure doesn't end the loop: the later months are still read, and the count leads
        // to the panel's message.
        failed += 1;
      }
      // Checked after each wait and before the state is set, so a run that was aborted doesn't
      // overwrite the points of its successor.
      if (signal.aborted) break;
      // A copy, because React would take the same array, grown in place, for no change.
      setPoints([...known]);
    }
    return { failed };
  }
  // `generated_at` is among the keys so that a newer report of the same month is compared afresh.
  const { data, loading } = useLoad(
    loadMonths,
    [report.month, report.generated_at, report.school?.school_id, start_date, end_date],
    { enabled: isNear && Boolean(start_date) },
  );
  return (
    <div ref={place} data-print="hide">
      <YearComparisonPanel
        title="School-wide enrollment and attendance"
        points={points}
        loading={loading}
        error={data?.failed ? 'Some monthly comparisons are unavailable.' : ''}
        note="Historical points use each month's consolidated SF4; the current form remains unchanged."
      />
    </div>
  );
}

/*
 * Compares the section's attendance across the months of its school year. Nothing is requested
 * until the panel's place is near and the report has a start date. Then the months are requested
 * together, and those that could be read become points, while a flag tells the panel that others
 * failed.
 */
import { useLoad } from '@/app/http/useLoad';
import { getSf2Report, type Sf2Report } from '../api';
import type { YearPoint } from '../kit/describeYearTrend';
import { schoolYearMonths } from '../kit/schoolYearMonths';
import { useNear } from '../kit/useNear';
import { YearComparisonPanel } from '../kit/YearComparisonPanel';

function pointOf({ month, enrollment_summary, summary }: Sf2Report): YearPoint {
  const { average_daily_attendance = 0, learners = 0 } = summary ?? {};
  // An average of 29 among 32 learners is 90.625, which is rounded to 90.6 below. The divisor is
  // at least 1, so a section without learners gives no NaN.
  const rate = (average_daily_attendance / Math.max(1, learners)) * 100;
  return {
    month,
    registered: enrollment_summary?.registered_month_end?.total ?? 0,
    attendance: Math.round(rate * 10) / 10,
  };
}

/** A month in which no attendance was taken would stand there as one in which nobody came. */
const hasAttendance = ({ summary }: Sf2Report) => Boolean(summary?.average_daily_attendance);

async function loadMonths(section: number, months: string[], signal: AbortSignal) {
  // Unlike Promise.all, allSettled keeps the months that were read when another one fails.
  const loaded = await Promise.allSettled(
    months.map((month) => getSf2Report({ section_id: section, month, cumulative: 0 }, { signal })),
  );
  const reports = loaded.flatMap((result) => (result.status === 'fulfilled' ? [result.value] : []));
  const points = reports.filter(hasAttendance).map(pointOf);
  // Counted before the months without attendance are dropped. Ten asked, nine read and two of
  // those without attendance give seven points and a partial result; with all ten read it isn't
  // partial, however few points remain.
  return { points, isPartial: reports.length < months.length };
}

type Props = {
  report: Sf2Report;
  section: number;
  /** Another count reads the months again. */
  refreshes: number;
};

/** The section's months side by side. They are asked for when the user comes near them. */
export function SchoolYear({ report, section, refreshes }: Props) {
  const { place, isNear } = useNear<HTMLDivElement>();
  const { start_date, end_date } = report.school_year ?? {};
  const { data, loading } = useLoad(
    (signal) => loadMonths(section, schoolYearMonths(start_date, end_date), signal),
    [section, start_date, end_date, refreshes],
    { enabled: isNear && Boolean(start_date) },
  );
  const { grade_name, section_name } = report.section ?? {};
  return (
    <div ref={place} data-print="hide">
      <YearComparisonPanel
        title={`${[grade_name, section_name].filter(Boolean).join(' · ')} attendance`}
        points={data?.points}
        loading={loading}
        error={data?.isPartial ? 'Some months could not be compared. Refresh the page to retry.' : ''}
        note="Monthly figures come from this section's SF2; each month is calculated across its full calendar period."
      />
    </div>
  );
}

import { isCalendarDate } from '@/app/dates/calendarDates';
import type { DataQualityFinding } from '@/support/api';

const categories = ['attendance', 'attendance_consistency', 'attendance_indicators', 'synchronization'];

const parameterOf = (path: string, name: string) => new URLSearchParams(path.split('?')[1]).get(name);

/** The findings about one learner's attendance. */
export function attendanceFindingsOf(findings: DataQualityFinding[], learner: number): DataQualityFinding[] {
  return findings.filter(({ category, path }) => {
    const named = /\/students\/(\d+)/.exec(path ?? '')?.[1] ?? parameterOf(path ?? '', 'student');
    return categories.includes(category) && named !== null && Number(named) === learner;
  });
}

/** The day that a finding is about, if it is about one. */
export function findingDate({ path }: Pick<DataQualityFinding, 'path'>): string | null {
  const date = parameterOf(path ?? '', 'date');
  return isCalendarDate(date) ? date : null;
}

/** "80% / 100%"; what the server doesn't say is unknown. */
export function evidenceStrength({ explainability }: Pick<DataQualityFinding, 'explainability'>): string {
  const percent = (value?: number | null) => (value === undefined || value === null ? '—' : `${value}%`);
  return `${percent(explainability?.confidence_percent)} / ${percent(explainability?.completeness_percent)}`;
}

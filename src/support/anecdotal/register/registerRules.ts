/*
 * Holds the rules of the register as functions without state: who reads it in which mode, which
 * records pass the filters, which figures stand above it, and how codes, times and places are
 * worded. Filters and metrics fit together: a metric carries the status and severity to put into
 * the filters. The wording functions give an empty text when there is nothing to say, and callers
 * drop it before joining.
 */
import type { AccessFlags } from '@/app/access/types';
import { dateLabel, dayOf } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { formatClockTime } from '@/app/dates/clockText';
import { finderOf } from '@/app/textSearch';
import type { AnecdotalDashboard, AnecdotalMode, AnecdotalRecordView } from '../records';

type Flags = Pick<AccessFlags, 'isStudent' | 'isFamily' | 'isGuidance' | 'canViewAdviser' | 'canViewTeacher'>;

/** The function in which someone reads the register: the first one that holds. */
export function modeOf(access: Flags): AnecdotalMode {
  // The order decides for people with several flags: a guidance member who is also an adviser
  // reads as guidance. Whoever has none of the flags falls through to management.
  if (access.isStudent) return 'student';
  if (access.isFamily) return 'parent';
  if (access.isGuidance) return 'guidance';
  if (access.canViewAdviser) return 'adviser';
  return access.canViewTeacher ? 'teacher' : 'management';
}

/**
 * An empty text switches a filter off. The type of the filters is derived from this object, so a
 * new filter starts here.
 */
export const noFilters = {
  q: '',
  status: '',
  severity: '',
  grade: '',
  section: '',
  date_from: '',
  date_to: '',
};
export type RegisterFilters = typeof noFilters;

/**
 * A record must pass every filter that is set. The order of the records is kept and the list
 * passed in isn't changed.
 */
export function matchingRecords(
  records: readonly AnecdotalRecordView[],
  { q, status, severity, grade, section, date_from, date_to }: RegisterFilters,
): AnecdotalRecordView[] {
  // Built once, ahead of the loop, since the search text is the same for all records.
  const finds = finderOf(q);
  return records.filter((record) => {
    // Days are compared as texts, which works because year, month and day stand in that order. A
    // record without a time has an empty day: it fails any `date_from` by itself, but would sort
    // before every `date_to`, hence the extra check there.
    const day = dayOf(record.occurredAt ?? '');
    return (
      record.status.startsWith(status) &&
      (!severity || record.severity === severity) &&
      (!grade || String(record.grade ?? '') === grade) &&
      (!section || record.section === section) &&
      (!date_from || day >= date_from) &&
      (!date_to || (day !== '' && day <= date_to)) &&
      finds(
        record.reference ?? '',
        ...record.learners,
        record.category ?? '',
        record.teacher,
        record.section ?? '',
        record.subject ?? '',
      )
    );
  });
}

export type Metric = {
  label: string;
  value: number;
  tone?: 'warning' | 'success' | 'danger';
  records: AnecdotalRecordView[];
  /** What the register is narrowed to, to show the same records. */
  filters: Pick<RegisterFilters, 'status' | 'severity'>;
};

/**
 * The figures of the server come first, as its summary may cover more than the reports at hand.
 * Without them the total is counted from the reports, while the other figures fall back to 0.
 */
export function metricsOf({ reports, summary }: AnecdotalDashboard): Metric[] {
  const withStatus = (status: string) => reports.filter((record) => record.status === status);
  return [
    {
      label: 'All records',
      value: summary.total ?? reports.length,
      records: reports,
      filters: { status: '', severity: '' },
    },
    {
      label: 'Pending adviser',
      value: summary.pending ?? 0,
      tone: 'warning',
      records: withStatus('pending'),
      filters: { status: 'pending', severity: '' },
    },
    {
      label: 'Reviewed',
      value: summary.reviewed ?? 0,
      tone: 'success',
      records: withStatus('reviewed'),
      filters: { status: 'reviewed', severity: '' },
    },
    {
      label: 'Major incidents',
      value: summary.major ?? 0,
      tone: 'danger',
      records: reports.filter(({ severity }) => severity === 'major'),
      filters: { status: '', severity: 'major' },
    },
  ];
}

/** A code of the server, such as `for_guidance`, as people read it. */
export function inWords(code: string | null | undefined): string {
  // `for_guidance` becomes `For guidance`: only the first letter is raised. Null and undefined
  // give an empty text.
  const words = (code ?? '').replaceAll('_', ' ');
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** When it happened, else when the school got to know of it. */
export function timeOf({ occurredAt, receivedAt }: AnecdotalRecordView): string {
  // `||` passes over an empty `occurredAt` too, so the time of receipt can step in.
  const time = occurredAt || receivedAt || '';
  // What was observed has a day and perhaps a clock time; a moment of the server names its zone.
  if (/(Z|[+-]\d\d:\d\d)$/.test(time)) return momentText(time);
  // `2026-10-05T09:30` is cut into `2026-10-05` and `09:30`, skipping the `T`, and reads `Oct 5,
  // 2026, 9:30 AM`. A bare day has nothing after the tenth character, so the clock part drops out
  // along with its comma.
  return [dateLabel(time.slice(0, 10)), formatClockTime(time.slice(11))].filter(Boolean).join(', ');
}

/**
 * Grade 7 and section Rosal give `Grade 7 · Rosal`; if one is missing, the other stands without
 * the dot.
 */
export const placeOf = ({ grade, section }: AnecdotalRecordView): string =>
  [grade && `Grade ${grade}`, section].filter(Boolean).join(' · ');

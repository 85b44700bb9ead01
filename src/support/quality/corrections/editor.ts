/*
 * Decides how a finding can be mended and gathers what that editor needs before it is shown. The
 * finding's category and path settle the kind, and `prepareEditor` then loads the matching data
 * or, for attendance, reads it straight from the path. The path is thus a source of data as well
 * as an address: the learner, date and term are parsed out of it. `moduleAddress` uses the same
 * parsing to carry this context over to another module.
 */
import { manilaDate } from '@/app/dates/clock';
import type { RequestScope } from '@/app/http/apiClient';
import { ShownError } from '@/app/http/reply';
import { getHealthWorkspace } from '@/health/api';
import type { MeasurementStart } from '@/health/HealthMeasurementDialog';
import type { HealthWorkspaceData } from '@/health/records';
import type { DataQualityFinding, FindingRecommendation, TeacherLoadCorrection } from '../../dataQuality';
import { getFindingRecommendation, getTeacherLoadCorrection } from '../api';
import { dayOfFinding } from '../texts';

/** What is open to mend a finding at its source. */
export type Editor = { finding: DataQualityFinding } & (
  | { kind: 'health'; data: HealthWorkspaceData; record: MeasurementStart }
  | { kind: 'attendance'; learner: string; date: string }
  | { kind: 'teacher_load'; correction: TeacherLoadCorrection }
  | { kind: 'review'; guidance: FindingRecommendation }
);

/**
 * The kind depends on these two fields alone, which lets it be worked out without a whole finding.
 */
type Source = Pick<DataQualityFinding, 'category' | 'path'>;

/**
 * A path without a question mark yields `undefined` here, which makes an empty set of parameters
 * and not an error.
 */
const queryOf = ({ path }: Pick<Source, 'path'>) => new URLSearchParams(path.split('?')[1]);
/**
 * Takes the digits behind `/students/`: `/students/7?date=2026-10-05` gives `7`, and a path
 * without such a part gives null.
 */
const profileOf = ({ path }: Pick<Source, 'path'>) => /\/students\/(\d+)/.exec(path)?.[1] ?? null;

/**
 * Health is matched by one exact key or by the `health_term_` prefix, so the medicine categories
 * pass on to the review, which takes whatever has no editor of its own.
 */
export function editorKind(finding: Source): Editor['kind'] {
  const { category } = finding;
  if (category === 'health_records' || category.startsWith('health_term_')) return 'health';
  if (category === 'teacher_loads') return 'teacher_load';
  const isDay = profileOf(finding) && queryOf(finding).get('date');
  return category === 'attendance_consistency' && isDay ? 'attendance' : 'review';
}

/**
 * Attendance has no text because preparing it makes no request. The record type demands an entry
 * for each kind.
 */
export const openingFailures: Record<Editor['kind'], string | undefined> = {
  health: 'The health editor could not be opened.',
  attendance: undefined,
  teacher_load: 'The teacher-load editor could not be opened.',
  review: 'The guided recommendation could not be opened.',
};

export async function prepareEditor(finding: DataQualityFinding, scope: RequestScope): Promise<Editor> {
  const query = queryOf(finding);
  const kind = editorKind(finding);
  switch (kind) {
    case 'health':
      return { kind, finding, ...(await missingMeasurement(finding, scope)) };
    case 'attendance':
      // The empty strings only satisfy the types: `editorKind` answers `attendance` only after
      // finding both a profile and a date.
      return { kind, finding, learner: profileOf(finding) ?? '', date: query.get('date') ?? '' };
    case 'teacher_load':
      return { kind, finding, correction: await getTeacherLoadCorrection(finding.id) };
    case 'review':
      return { kind, finding, guidance: await getFindingRecommendation(finding.id) };
  }
}

/** A measurement of a past term belongs to its last day, one of this term to today. */
async function missingMeasurement(finding: DataQualityFinding, scope: RequestScope) {
  const query = queryOf(finding);
  // The search by the finding's entity narrows the workspace to at most 50 learners per page; the
  // learner is then picked by id, so a shared name does no harm.
  const data = await getHealthWorkspace({ q: finding.entity, per_page: 50 }, { scope });
  const learners = data.student_options ?? data.students;
  // Ids are compared as text because the query holds strings.
  const learner = learners.find(({ id }) => String(id) === query.get('student'));
  if (!learner) throw new ShownError('This learner is outside your editable health scope.');
  // A finding without a term gives `Number(null)`, which is 0, and normally matches no term; the
  // date then falls to today.
  const term = data.terms.find((window) => window.term === Number(query.get('term')));
  const today = manilaDate();
  // Compared as text, which follows the calendar for year-month-day dates. If today is 2026-10-05,
  // a term that ended on 2026-09-30 gives that day, and one ending on 2026-12-18 gives today.
  const measurement_date = term && term.end_date < today ? term.end_date : today;
  return { data, record: { student_id: learner.id, section_id: learner.section_id, measurement_date } };
}

export const learnerNameOf = ({ entity = '' }: DataQualityFinding) => entity.replace(dayOfFinding, '');

/** The page of a module, with what the finding is about. */
export function moduleAddress(path: string, finding: DataQualityFinding): string {
  const from = queryOf(finding);
  // A learner named in the path goes before a `student` parameter. The order of these names is
  // also their order in the address.
  const carried = {
    section_id: finding.section_id,
    student: profileOf(finding) ?? from.get('student'),
    date: from.get('date'),
    term: from.get('term'),
  };
  const query = new URLSearchParams();
  // Skips what is null, undefined or empty, so that no parameter reads `null` or stands without a
  // value.
  for (const [name, value] of Object.entries(carried)) if (value) query.set(name, String(value));
  // Adds its own question mark, so `path` has to come without a query. With nothing to carry it is
  // returned unchanged.
  return query.size > 0 ? `${path}?${query}` : path;
}

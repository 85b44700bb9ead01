/*
 * Filters the dashboard's records in memory and words what its lists say about sections and rooms.
 * Each search is split into words once, then held against a text per record that is built at the
 * first search and kept. The cheaper tests on grade, section or status come before the text, so
 * records that fail them need none. Filtering keeps the order and hands on the same objects, on
 * which the kept texts depend.
 */
import { holdsWords, plainText, searchWords } from '@/app/textSearch';
import { nameChoices } from '@/directory/sectionChoices';
import type { DrilldownView } from '../drilldown';
import type {
  DashboardChart,
  DashboardLearner,
  DashboardLoad,
  DashboardMetric,
  ScopedRoom,
  ScopedSection,
} from '../records';

type Text = string | null | undefined;

/**
 * Keyed by the record object and held weakly, so a text can go when its record does. The first
 * text stays: a record changed in place, or searched by other parts later, would still be matched
 * against the old one.
 */
const texts = new WeakMap<object, string>();

/** Whether the record says so. Its text is put together once, not at every key for each of 3,000 learners. */
function holds(record: object, parts: () => readonly Text[], words: readonly string[]): boolean {
  let text = texts.get(record);
  if (text === undefined) {
    text = plainText(parts().filter(Boolean).join(' '));
    texts.set(record, text);
  }
  return holdsWords(text, words);
}

type LearnerFilters = Pick<DrilldownView, 'grade' | 'section' | 'subsection'>;

/**
 * An empty filter lets everyone through. Filters hold text, so numbers are turned into text first:
 * grade "8" fits a grade_level of 8.
 */
function isWithin(learner: DashboardLearner, { grade, section, subsection }: LearnerFilters): boolean {
  return (
    (!grade || String(learner.grade_level) === grade) &&
    (!section || learner.base_section === section) &&
    (!subsection || String(learner.section_id) === subsection)
  );
}

export function filterLearners(
  learners: readonly DashboardLearner[],
  filters: LearnerFilters,
  search: string,
): DashboardLearner[] {
  const words = searchWords(search);
  return learners.filter(
    (learner) =>
      isWithin(learner, filters) &&
      holds(learner, () => [learner.name, learner.lrn, learner.section, learner.sex], words),
  );
}

/** What the filters for sections and their parts offer: each what the ones before it leave. */
export function sectionFilterChoices(learners: readonly DashboardLearner[], grade: string, section: string) {
  // Only the grade is applied, so that the other sections can still be chosen once one is.
  const inGrade = learners.filter((one) => isWithin(one, { grade, section: '', subsection: '' }));
  const parts = new Map<string, string>();
  for (const one of inGrade) {
    const id = String(one.section_id ?? '');
    // The first learner met with an id gives its label. Those without a section_id are passed
    // over, as this filter couldn't find them.
    if (id && !parts.has(id) && (!section || one.base_section === section)) parts.set(id, one.section ?? '');
  }
  return {
    sections: nameChoices(inGrade.map(({ base_section }) => base_section)),
    subsections: [...parts].map(([value, label]) => ({ value, label })),
  };
}

/** The teaching loads behind a metric or chart. */
export function filterLoads(
  loads: readonly DashboardLoad[],
  key: DashboardMetric | DashboardChart,
  search: string,
): DashboardLoad[] {
  const words = searchWords(search);
  return loads.filter((load) => {
    const { subject, section, teacher, grade_status } = load;
    // A count of 0 and a missing status both drop the load. With 9 finalized and 1 not final it
    // passes under either key; other keys skip both tests.
    if (key === 'pending_grades' && !grade_status?.not_final) return false;
    if (key === 'computed_grades' && !grade_status?.finalized) return false;
    return holds(load, () => [subject.name, section.name, section.grade, teacher], words);
  });
}

export type ScopedResource = ScopedSection & ScopedRoom;

export function filterResources(rows: readonly ScopedResource[], search: string): ScopedResource[] {
  const words = searchWords(search);
  return rows.filter((row) => {
    const { name, code, grade, curriculum, sections, teachers } = row;
    // Teachers given only as a number add nothing to the text, so such a row can't be found by a
    // teacher's name.
    return holds(
      row,
      () => [name, code, grade, curriculum, ...(sections ?? []), ...teacherNames(teachers)],
      words,
    );
  });
}

type Teachers = ScopedSection['teachers'];

/** The server sends the names, or only how many. */
const teacherNames = (teachers: Teachers) => (Array.isArray(teachers) ? teachers : []);

export function resourceDetail(kind: 'sections' | 'rooms', row: ScopedResource): string {
  if (kind === 'rooms') {
    return `${row.schedule_entries ?? 0} schedule entries · ${row.sections?.length ?? 0} sections`;
  }
  // Either form becomes a count: one name gives 1, the number 6 stays 6, and nothing gives 0.
  const teachers = Array.isArray(row.teachers) ? row.teachers.length : (row.teachers ?? 0);
  return [row.grade, `${row.subjects ?? 0} subjects`, `${teachers} teachers`].filter(Boolean).join(' · ');
}

export function linkedRecords({ sections, teachers }: ScopedResource): string {
  // An empty list of sections counts as none and gives way to the teachers. With no names at all
  // the joined text is empty and becomes a dash.
  const names = sections?.length ? sections : teacherNames(teachers);
  return names.join(' · ') || '—';
}

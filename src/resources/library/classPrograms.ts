import type { Choice } from '@/app/ui/ChoiceField';
import type { LibraryLearner, LibrarySection, TeacherLoad } from './api';

type Id = string | number | null;

const isSame = (one: Id, other: Id) => String(one ?? '') === String(other ?? '');

/** One entry for each key, where it came first; the last of its records counts. */
const byKey = <Item>(items: readonly Item[], keyOf: (item: Item) => Id) => [
  ...new Map(items.map((item) => [keyOf(item), item])).values(),
];

export const sectionChoices = (sections: readonly LibrarySection[]): Choice[] =>
  sections.map(({ id, grade_level, name }) => ({
    value: String(id),
    label: `Grade ${grade_level} — ${name}`,
  }));

export const learnerChoices = (learners: readonly LibraryLearner[]): Choice[] =>
  learners.map(({ id, name, lrn }) => ({ value: String(id), label: `${name} · ${lrn}` }));

/** Who teaches or advises the section. */
export function teacherChoices(loads: readonly TeacherLoad[], section: Id): Choice[] {
  const ofSection = loads.filter(({ section_id }) => isSame(section_id, section));
  return byKey(ofSection, ({ teacher_id }) => teacher_id).map(({ teacher_id, teacher_name, is_adviser }) => ({
    value: String(teacher_id),
    label: is_adviser ? `${teacher_name} · Adviser` : teacher_name,
  }));
}

/** What the teacher teaches the section. */
export function subjectChoices(loads: readonly TeacherLoad[], section: Id, teacher: Id): Choice[] {
  const taught = loads.filter(
    ({ section_id, teacher_id, subject_id }) =>
      subject_id !== null && isSame(section_id, section) && isSame(teacher_id, teacher),
  );
  return byKey(taught, ({ subject_id }) => subject_id).map(({ subject_id, subject_code, subject_name }) => ({
    value: String(subject_id),
    label: `${subject_code} · ${subject_name}`,
  }));
}

/** The subject that goes without saying: the only one that the teacher teaches the section. */
export function impliedSubject(loads: readonly TeacherLoad[], section: Id, teacher: Id): string {
  const [first, ...others] = subjectChoices(loads, section, teacher);
  return first && others.length === 0 ? first.value : '';
}

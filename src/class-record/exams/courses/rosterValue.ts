import { directoryPersonName } from '@/app/personNames';
import { finderOf } from '@/app/textSearch';
import type { RosterOptions } from '../records';
import type { RosterChoice } from './api';

/** Who may be enrolled, whom the user has chosen of them, and what is searched for. */
export type RosterValue = RosterOptions & RosterChoice & { query: string };

export const openedRoster = (options: RosterOptions): RosterValue => ({
  ...options,
  section_ids: [],
  student_ids: [],
  query: '',
});

/** What the server knows now, with the choices and the search as they were. */
export const refreshedRoster = (
  { section_ids, student_ids, query }: RosterValue,
  options: RosterOptions,
): RosterValue => ({ ...options, section_ids, student_ids, query });

export const withId = (ids: number[], id: number, chosen: boolean): number[] =>
  chosen ? [...ids.filter((other) => other !== id), id] : ids.filter((other) => other !== id);

export const listedLearners = ({ learners, query }: RosterValue) => {
  const isFound = finderOf(query);
  return learners.filter((learner) => isFound(directoryPersonName(learner), learner.lrn));
};

export function sectionText({ learners, course_id }: RosterValue, section: number): string {
  const own = learners.filter(({ section_id }) => section_id === section);
  const enrolled = own.filter(({ quillet_enrolled }) => quillet_enrolled).length;
  const eligible = `${own.length} eligible learners`;
  return course_id ? `${eligible} · ${enrolled} enrolled in Quillet` : eligible;
}

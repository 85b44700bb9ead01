/*
 * Finds the learners who can still be nominated, matching the search against the same label that
 * beadleCandidateLabel builds from name and number.
 */
import { directoryPersonName } from '@/app/personNames';
import { finderOf } from '@/app/textSearch';
import type { BeadleRoster } from './api';

type Candidate = BeadleRoster['students'][number];

export const mostShown = 25;

export const beadleCandidateLabel = (learner: Omit<Candidate, 'id'>) =>
  `${directoryPersonName(learner)} · ${learner.lrn ?? ''}`;

/** Learners who aren't beadles yet and whose name or number has the words. */
export function candidatesIn({ students, active }: BeadleRoster, search: string): Candidate[] {
  // Compares by student_id, since an assignment's id is its own. The cut to 25 comes after
  // filtering, so hidden matches can be reached by a longer search.
  const serving = new Set(active.map(({ student_id }) => student_id));
  const isFound = finderOf(search);
  return students
    .filter((learner) => !serving.has(learner.id) && isFound(beadleCandidateLabel(learner)))
    .slice(0, mostShown);
}

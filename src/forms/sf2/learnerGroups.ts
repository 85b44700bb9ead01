import { sexOf, sortLearnersMaleFirst } from '@/papers/learnerOrder';
import type { Sf2Learner } from '../api';

type Group = { label: string; learners: Sf2Learner[] };

/** The learners as the form lists them. Those without a recorded sex stand in a group of their own, if there are any. */
export function learnerGroups(students: readonly Sf2Learner[]): Group[] {
  const sorted = sortLearnersMaleFirst(students);
  const of = (letter: string) => sorted.filter((learner) => sexOf(learner).startsWith(letter));
  const groups = [
    { label: 'MALE', learners: of('M') },
    { label: 'FEMALE', learners: of('F') },
  ];
  const others = sorted.filter((learner) => !/^[MF]/.test(sexOf(learner)));
  return others.length > 0 ? [...groups, { label: 'SEX NOT RECORDED', learners: others }] : groups;
}

import type { BeadleRoster } from './api';

type Candidate = BeadleRoster['students'][number];

const mostShown = 25;

export const beadleCandidateLabel = ({ lastname, firstname, lrn }: Omit<Candidate, 'id'>) =>
  `${lastname}, ${firstname} · ${lrn ?? ''}`;

/** Learners who aren't beadles yet and whose name or number has the text. */
export function candidatesIn({ students, active }: BeadleRoster, search: string): Candidate[] {
  const serving = new Set(active.map(({ student_id }) => student_id));
  const text = search.trim().toLowerCase();
  return students
    .filter(
      (learner) => !serving.has(learner.id) && beadleCandidateLabel(learner).toLowerCase().includes(text),
    )
    .slice(0, mostShown);
}

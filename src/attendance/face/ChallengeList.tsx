/*
 * Lists the challenges as numbered steps, with a check mark in place of the number once a step is
 * completed.
 */
import { Check } from 'lucide-react';
import type { LivenessChallenge } from './challenges';

type Props = { challenges: LivenessChallenge[]; completed: string[] };

/** What the learner does before the camera, in order. */
export function ChallengeList({ challenges, completed }: Props) {
  // The first open step, marked for screen readers. It is compared by identity below, which works
  // because it comes from the same array.
  const next = challenges.find(({ id }) => !completed.includes(id));
  return (
    <ol className="challenge-list">
      {challenges.map((challenge, index) => (
        <li key={challenge.id} aria-current={challenge === next ? 'step' : undefined}>
          <span className="challenge-list__mark">
            {completed.includes(challenge.id) ? <Check size={14} aria-label="Done" /> : index + 1}
          </span>
          {challenge.label}
        </li>
      ))}
    </ol>
  );
}

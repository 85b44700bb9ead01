import type { Outcome } from '@/app/http/useOperation';
import { Notice } from '@/app/ui/Notice';
import { useRest } from '@/app/ui/useRest';

/** How the last write of a register ended. */
export function OutcomeNotice({ outcome }: { outcome: Outcome | null }) {
  // It moves the learners below: the second press of a double one would fall on another.
  useRest(outcome?.text);
  return outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>;
}

import type { Outcome } from '@/app/http/useOperation';
import { Notice } from './Notice';
import { useRest } from './useRest';

/** How the last write of a page ended. */
export function OutcomeNotice({ outcome }: { outcome: Outcome | null }) {
  // What was pressed has often made way for its opposite: "Issue" for "Revoke".
  useRest(outcome?.text);
  return outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>;
}

import type { Outcome } from '@/app/http/useOperation';
import { Notice } from './Notice';

/** How the last write of a page ended. */
export function OutcomeNotice({ outcome }: { outcome: Outcome | null }) {
  return outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>;
}

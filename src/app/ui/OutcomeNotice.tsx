import { useLayoutEffect } from 'react';
import type { Outcome } from '@/app/http/useOperation';
import { Notice } from './Notice';
import { noteChange } from './useRest';

/** How the last write of a page ended. */
export function OutcomeNotice({ outcome }: { outcome: Outcome | null }) {
  const text = outcome?.text;
  useLayoutEffect(() => {
    // What was pressed has often made way for its opposite: "Issue" for "Revoke". What is being pressed now is something else.
    if (text && !document.querySelector(':active')) noteChange();
  }, [text]);
  return outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>;
}

import { type LucideIcon, X } from 'lucide-react';
import { type MouseEvent, useCallback, useEffect, useLayoutEffect, useState } from 'react';
import type { Outcome } from '@/app/http/useOperation';
import { IconButton } from './IconButton';
import { Notice } from './Notice';
import { noteChange } from './useRest';
import './OutcomeNotice.css';

type Props = {
  /** A new one for each press, also in the same words: the last one may have been closed. */
  outcome: Outcome | null;
  /** Of a success. */
  icon?: LucideIcon;
};

/** Also once their page has shown something else in between. */
const ended = new WeakSet<Outcome>();

/** Where the focus was before a key led it to such a line. */
let cameFrom: EventTarget | null = null;

/** How the last write of a page ended, until that is closed or another class or term is chosen. */
export function OutcomeNotice({ outcome, icon }: Props) {
  // Drawn anew, it is read out again also in the same words.
  const [told, tell] = useState({ outcome, times: 0 });
  if (told.outcome !== outcome) tell({ outcome, times: told.times + 1 });
  const end = useCallback(() => {
    if (outcome) ended.add(outcome);
    tell((was) => ({ ...was }));
  }, [outcome]);

  useLayoutEffect(() => {
    // What was pressed has often made way for its opposite: "Issue" for "Revoke". What is being pressed now is something else.
    if (outcome && !document.querySelector(':active')) noteChange();
  }, [outcome]);

  useEffect(() => {
    if (!outcome) return;
    // What comes in the middle of a choice is still to be read after it.
    let choosing = document.activeElement;
    function onChange({ target }: Event) {
      const isChoice = target instanceof Element && target.matches('.work-page__choices :is(select, [list])');
      if (isChoice && target !== choosing) end();
      choosing = null;
    }
    document.addEventListener('change', onChange);
    return () => document.removeEventListener('change', onChange);
  }, [outcome, end]);

  if (!outcome || ended.has(outcome)) return null;

  function close({ currentTarget }: MouseEvent) {
    noteChange();
    if (document.activeElement === currentTarget && cameFrom instanceof HTMLElement) cameFrom.focus();
    end();
  }
  const tone = outcome.failed ? 'danger' : outcome.warns ? 'warning' : 'success';
  return (
    <div className="outcome-notice" data-print="hide">
      <Notice key={told.times} tone={tone} icon={tone === 'success' ? icon : undefined}>
        {outcome.text}
      </Notice>
      <IconButton
        icon={X}
        size="sm"
        label="Close message"
        // A press leaves the focus where it is; a key gives it back.
        onMouseDown={(event) => event.preventDefault()}
        onFocus={({ relatedTarget }) => {
          if (!relatedTarget?.closest('.outcome-notice')) cameFrom = relatedTarget;
        }}
        onClick={close}
      />
    </div>
  );
}

import { useEffect, useEffectEvent, useState } from 'react';

type List = {
  /** A dialog lies over it. */
  covered: boolean;
  loading: boolean;
  /** What the server has answered last. */
  reply: unknown;
  page: number;
  pages: number;
  /** Where whoever is measured leaves the list, the next ones come to this page by themselves. */
  shrinks: boolean;
  setPage: (page: number) => void;
};

/** Looked for in a reply newer than `former`, on a page, behind those who were `passed` there. */
type Next = { former: unknown; page: number; passed: readonly string[] };

/** Who is still to be measured today, in the order of the list. */
const measureButtons = () => [...document.querySelectorAll<HTMLElement>('main [data-measure]')];

const isTyping = () => document.activeElement?.matches('input, select, textarea');

/**
 * Once a learner is measured, the focus goes to the button of the next one, over the end of the page too: a class is
 * measured without the mouse, and without looking for its next name. A colleague may measure from the same list, so the next
 * one is known only when it has been read anew.
 */
export function useMeasuringInTurn({ covered, loading, reply, page, pages, shrinks, setPage }: List) {
  const [next, setNext] = useState<Next | null>(null);

  const goOn = useEffectEvent(() => {
    const button = measureButtons().find(({ dataset }) => !next?.passed.includes(dataset.measure ?? ''));
    if (!button && !shrinks && page < pages) {
      setNext({ former: reply, page: page + 1, passed: [] });
      return setPage(page + 1);
    }
    if (!isTyping()) button?.focus();
    setNext(null);
  });
  const isHere = next !== null && !covered && !loading && reply !== next.former && page >= next.page;
  useEffect(() => {
    if (isHere) goOn();
  }, [isHere]);

  return (learner: number) => {
    const ids = measureButtons().map(({ dataset }) => dataset.measure ?? '');
    const place = ids.indexOf(String(learner));
    if (place >= 0) setNext({ former: reply, page, passed: ids.slice(0, place + 1) });
  };
}

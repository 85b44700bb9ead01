import { useEffect, useState } from 'react';

type List = {
  /** A dialog lies over it. */
  covered: boolean;
  loading: boolean;
  page: number;
  pages: number;
  /** Where whoever is measured leaves the list, the next ones come to this page by themselves. */
  shrinks: boolean;
  setPage: (page: number) => void;
};

/** Who is still to be measured today, in the order of the list. */
const measureButtons = () => [...document.querySelectorAll<HTMLElement>('main [data-measure]')];

/**
 * Once a learner is measured, the focus goes to the button of the next one, over the end of the page too: a class is
 * measured without the mouse, and without looking for its next name.
 */
export function useMeasuringInTurn({ covered, loading, page, pages, shrinks, setPage }: List) {
  const [after, setAfter] = useState<number | 'end of page' | null>(null);

  useEffect(() => {
    if (after === null || covered || (after === 'end of page' && loading)) return;
    const buttons = measureButtons();
    const last = buttons.findIndex(({ dataset }) => dataset.measure === String(after));
    if (after !== 'end of page' && last < 0) return setAfter(null);
    const next = buttons[last + 1];
    next?.focus();
    if (next || page >= pages) return setAfter(null);
    setAfter('end of page');
    if (!shrinks) setPage(page + 1);
  }, [after, covered, loading, page, pages, shrinks, setPage]);

  return (learner: number) => setAfter(learner);
}

import { useEffect, useEffectEvent, useState } from 'react';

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

/** The first to be measured on a page, or a learner of this one. */
type Next = { page: number } | { learner: string };

/** Who is still to be measured today, in the order of the list. */
const measureButtons = () => [...document.querySelectorAll<HTMLElement>('main [data-measure]')];

/**
 * Once a learner is measured, the focus goes to the button of the next one, over the end of the page too: a class is
 * measured without the mouse, and without looking for its next name.
 */
export function useMeasuringInTurn({ covered, loading, page, pages, shrinks, setPage }: List) {
  const [next, setNext] = useState<Next | null>(null);

  function turnPage() {
    if (page >= pages) return setNext(null);
    setNext({ page: shrinks ? page : page + 1 });
    if (!shrinks) setPage(page + 1);
  }

  const goOn = useEffectEvent(() => {
    if (!next) return;
    const buttons = measureButtons();
    const button =
      'page' in next ? buttons[0] : buttons.find(({ dataset }) => dataset.measure === next.learner);
    button?.focus();
    if (button || shrinks || 'learner' in next) setNext(null);
    else turnPage();
  });
  const isHere = next !== null && !covered && ('learner' in next || (!loading && page >= next.page));
  useEffect(() => {
    if (isHere) goOn();
  }, [isHere]);

  return (learner: number) => {
    // On a slow device the list is read anew before the dialog has gone, and has no such button for the learner any more.
    const ids = measureButtons().map(({ dataset }) => dataset.measure ?? '');
    const place = ids.indexOf(String(learner));
    const following = ids[place + 1];
    if (place < 0) return;
    if (following) setNext({ learner: following });
    else turnPage();
  };
}

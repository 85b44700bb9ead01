import { settled, untilGone } from './settled';

/** Puts on the page what belongs on its paper; false when that wasn't to be had. */
type Preparation = () => Promise<boolean>;

const preparations = new Set<Preparation>();

export function prepareForPrinting(prepare: Preparation): () => void {
  preparations.add(prepare);
  return () => void preparations.delete(prepare);
}

async function prepareAndPrint(): Promise<void> {
  // Whoever presses while the page still loads wants what it will show.
  await untilGone(document, '.state-panel--loading');
  for (const prepare of [...preparations]) {
    if (!(await prepare())) return;
  }
  // An official heading has letters and seals that the screen may never have shown.
  const official = document.querySelectorAll<HTMLElement>('[data-print="official"]');
  await Promise.all([...official].map(settled));
  window.print();
}

let underWay: Promise<void> | null = null;

/** Prints the page once all that it lists is there, and nothing before that. Pressed again meanwhile, it prints once. */
export function printPage(): Promise<void> {
  underWay ??= prepareAndPrint().finally(() => {
    underWay = null;
  });
  return underWay;
}

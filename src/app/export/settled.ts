import { loadTypeface } from './typeface';

const patience = 15_000;

const after = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Waits until nothing like this is left there, or for as long as one may have to wait. */
export async function untilGone(place: ParentNode, what: string): Promise<void> {
  // Behind a print window, a timer of this page comes once a second at most.
  const end = performance.now() + patience;
  while (performance.now() < end && place.querySelector(what)) await after(25);
}

/**
 * Waits until a paper shows all it has: its typefaces, its pictures, and whatever in it is marked `aria-busy`.
 * What doesn't arrive holds nothing up for long: a picture leaves its place empty, and another typeface takes over.
 */
export async function settled(paper: HTMLElement): Promise<void> {
  const fonts = loadTypeface(paper.ownerDocument).catch(() => undefined);
  await untilGone(paper, '[aria-busy="true"]');
  const pictures = [...paper.querySelectorAll('img')].filter((image) => image.src);
  for (const image of pictures) image.loading = 'eager';
  const arrived = Promise.allSettled(pictures.map((image) => image.decode()));
  await Promise.race([Promise.all([fonts, arrived]), after(patience)]);
}

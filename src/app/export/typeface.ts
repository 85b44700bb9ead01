type Faces = typeof import('./typefaceFiles').faces;

const styleId = 'paper-typeface';

let arrived: Faces = [];

/** Those that are here by now: whoever has waited long enough does without the others. */
export const arrivedFaces = (): Faces => arrived;

/**
 * Brings the papers' own typefaces into a page: "Paper Sans" and "Paper Serif" have the widths of Arial and Times New
 * Roman, so that a paper breaks its lines alike on every machine. Without them (a first print offline) those take over.
 */
export async function loadTypeface(page: Document = document): Promise<void> {
  const { faces } = await import('./typefaceFiles');
  arrived = faces;
  if (!page.getElementById(styleId)) {
    const style = page.createElement('style');
    style.id = styleId;
    style.textContent = faces.map(({ rule }) => rule).join('\n');
    page.head.append(style);
  }
  await Promise.all(faces.map(({ font }) => page.fonts.load(font, 'A₱')));
}

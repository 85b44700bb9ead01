const styleId = 'paper-typeface';

/**
 * Brings the papers' own typefaces into a page: "Paper Sans" and "Paper Serif" have the widths of Arial and Times New
 * Roman, so that a paper breaks its lines alike on every machine. Without them (a first print offline) those take over.
 */
export async function loadTypeface(page: Document = document): Promise<void> {
  const { faces } = await import('./typefaceFiles');
  if (!page.getElementById(styleId)) {
    const style = page.createElement('style');
    style.id = styleId;
    style.textContent = faces.map(({ rule }) => rule).join('\n');
    page.head.append(style);
  }
  await Promise.all(faces.map(({ font }) => page.fonts.load(font, 'A₱')));
}

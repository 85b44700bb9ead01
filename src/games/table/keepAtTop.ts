import './keepAtTop.css';

/**
 * For the `ref` of a match: one that is opened begins at its board, whatever the page has above it; so it does on a
 * phone that was turned.
 */
export function keepAtTop(element: HTMLElement | null) {
  const bringToTop = () => element?.scrollIntoView({ block: 'start' });
  bringToTop();
  // Not every browser tells of it.
  const { orientation } = screen as Partial<Screen>;
  orientation?.addEventListener('change', bringToTop);
  return () => orientation?.removeEventListener('change', bringToTop);
}

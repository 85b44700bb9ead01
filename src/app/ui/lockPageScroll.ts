let locks = 0;
let pageOverflow = '';

/**
 * Keeps the page behind a dialog or a drawer where it is, until all that cover it have let go. The place of the
 * scrollbar stays, so that nothing jumps. Returns the function that lets go.
 */
export function lockPageScroll(): () => void {
  const { documentElement: root, body } = document;
  if (locks === 0) {
    pageOverflow = body.style.overflow;
    if (window.innerWidth > root.clientWidth) root.style.scrollbarGutter = 'stable';
    body.style.overflow = 'hidden';
  }
  locks += 1;
  return () => {
    locks -= 1;
    if (locks > 0) return;
    body.style.overflow = pageOverflow;
    root.style.scrollbarGutter = '';
  };
}

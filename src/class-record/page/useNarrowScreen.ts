import { useSyncExternalStore } from 'react';

const narrowScreen = window.matchMedia('(max-width: 600px) and (orientation: portrait)');

function subscribe(onChange: () => void): () => void {
  narrowScreen.addEventListener('change', onChange);
  return () => narrowScreen.removeEventListener('change', onChange);
}

/** A phone held upright: it shows one component of the class record at a time. */
export function useNarrowScreen(): boolean {
  return useSyncExternalStore(subscribe, () => narrowScreen.matches);
}

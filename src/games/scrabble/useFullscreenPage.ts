import { useEffect, useState } from 'react';

/** The page's main element on the whole screen; what a browser refuses is left out. */
export function useFullscreenPage() {
  const [isFull, setIsFull] = useState(() => document.fullscreenElement !== null);
  useEffect(() => {
    const follow = () => setIsFull(document.fullscreenElement !== null);
    document.addEventListener('fullscreenchange', follow);
    return () => document.removeEventListener('fullscreenchange', follow);
  }, []);
  async function toggle(): Promise<void> {
    try {
      if (document.fullscreenElement) await document.exitFullscreen();
      else await document.querySelector('.scrabble-page')?.requestFullscreen();
    } catch {
      // It stays as it is.
    }
  }
  return { isFull, toggle };
}

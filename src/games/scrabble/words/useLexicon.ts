import { useEffect } from 'react';
import { storeWordLists } from '@/app/start/serviceWorker';
import { useScrabble } from '../ScrabbleContext';
import { loadGameLexicon } from './lexicon';

const pause = 30_000;

/** Loads the word list. A weak line may carry it only the next time. */
export function useLexicon(): void {
  const scrabble = useScrabble();
  useEffect(() => {
    let isGone = false;
    let isTold = false;
    let next: ReturnType<typeof setTimeout> | undefined;
    async function load(): Promise<void> {
      clearTimeout(next);
      if (scrabble.get().lexicon) return;
      try {
        const lexicon = await loadGameLexicon();
        if (isGone) return;
        scrabble.set({ lexicon });
        // The next game may be one without connection, and so may the meanings of its words.
        if ('serviceWorker' in navigator) void storeWordLists();
      } catch (failure) {
        if (isGone) return;
        next = setTimeout(load, pause);
        if (!isTold) scrabble.set({ error: (failure as Error).message });
        isTold = true;
      }
    }
    void load();
    window.addEventListener('online', load);
    return () => {
      isGone = true;
      clearTimeout(next);
      window.removeEventListener('online', load);
    };
  }, [scrabble]);
}

import { useEffect } from 'react';
import { storeWordLists } from '@/app/start/serviceWorker';
import { useScrabble } from '../ScrabbleContext';
import { loadGameLexicon } from './lexicon';

/** Loads the word list; what fails without connection is tried again when it is back. */
export function useLexicon(): void {
  const scrabble = useScrabble();
  useEffect(() => {
    let isGone = false;
    async function load(): Promise<void> {
      if (scrabble.get().lexicon) return;
      try {
        const lexicon = await loadGameLexicon();
        if (isGone) return;
        scrabble.set({ lexicon });
        // The next game may be one without connection, and so may the meanings of its words.
        if ('serviceWorker' in navigator) void storeWordLists();
      } catch (failure) {
        if (!isGone) scrabble.set({ error: (failure as Error).message });
      }
    }
    void load();
    window.addEventListener('online', load);
    return () => {
      isGone = true;
      window.removeEventListener('online', load);
    };
  }, [scrabble]);
}

import { useEffect, useState } from 'react';
import { loadTypeface } from './typeface';

/** Brings the papers' own letters to what is shown. False until they are there, or can't be had. */
export function useTypeface(): boolean {
  const [isSettled, setIsSettled] = useState(false);
  useEffect(() => {
    void loadTypeface()
      .catch(() => undefined)
      .then(() => setIsSettled(true));
  }, []);
  return isSettled;
}

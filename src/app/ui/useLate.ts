import { useEffect, useState } from 'react';

/** Whether a reader has once waited so long that they are better served without it. From then on it stays true. */
export function useLate(waiting: boolean, patience = 4_000): boolean {
  const [late, setLate] = useState(false);
  useEffect(() => {
    if (!waiting) return;
    const timer = setTimeout(setLate, patience, true);
    return () => clearTimeout(timer);
  }, [waiting, patience]);
  return late;
}

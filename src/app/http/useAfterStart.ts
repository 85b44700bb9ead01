import { useEffect, useState } from 'react';

/** True a moment after the page has opened: its own requests go first. */
export function useAfterStart(): boolean {
  const [started, setStarted] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setStarted(true), 700);
    return () => clearTimeout(timer);
  }, []);
  return started;
}

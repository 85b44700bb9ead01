import { useEffect, useState } from 'react';
import { now } from '@/app/dates/clock';

/** The school's time, read anew every so often while something is counted down. */
export function useMoment(isRunning: boolean, every = 1000): Date {
  const [moment, setMoment] = useState(now);
  useEffect(() => {
    if (!isRunning) return;
    setMoment(now());
    const timer = setInterval(() => setMoment(now()), every);
    return () => clearInterval(timer);
  }, [isRunning, every]);
  return moment;
}

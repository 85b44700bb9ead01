import { useEffect, useRef } from 'react';
import type { SchoolContext } from '@/app/access/types';
import { manilaTime } from '@/app/dates/clock';
import type { AttendanceOptions } from '../api';
import { readKeptClasses } from './attendanceOptions';
import { rosterTaughtNow } from './storedRoster';

/** In milliseconds. On its first day, a device keeps the classes while the page is open already. */
const interval = 10 * 60_000;

type Section = AttendanceOptions['sections'][number];

/**
 * Tells in which section the user teaches at this moment. What the device knows of the `day` is read ahead: whoever takes
 * out the phone presses before it could be.
 */
export function useTaughtNow(
  actorId: number,
  context: SchoolContext,
  options: AttendanceOptions | null,
  day: string,
): () => Section | undefined {
  const teacher = context.teacher?.id;
  const classes = useRef<Awaited<ReturnType<typeof readKeptClasses>>>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another day has other classes
  useEffect(() => {
    if (!teacher) return;
    async function read() {
      classes.current = await readKeptClasses(actorId, context, options?.sections ?? []);
    }
    const onVisibility = () => void (document.hidden && read());
    void read();
    const timer = setInterval(read, interval);
    document.addEventListener('visibilitychange', onVisibility);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', onVisibility);
    };
  }, [actorId, context, teacher, options, day]);
  return () => rosterTaughtNow(classes.current, manilaTime(), teacher)?.section;
}

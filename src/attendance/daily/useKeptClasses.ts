import { useEffect, useRef } from 'react';
import type { SchoolContext } from '@/app/access/types';
import type { AttendanceOptions } from '../api';
import { readKeptClasses } from './attendanceOptions';
import type { KeptClass } from './nextClass';

/** In milliseconds. On its first day, a device keeps the classes while the page is open already. */
const interval = 10 * 60_000;

/**
 * Tells what the device knows of a teacher's classes on this `day`. It is read ahead: whoever takes out the phone presses
 * before it could be.
 */
export function useKeptClasses(
  actorId: number,
  context: SchoolContext,
  options: AttendanceOptions | null,
  day: string,
): () => readonly KeptClass[] {
  const teacher = context.teacher?.id;
  const classes = useRef<readonly KeptClass[]>([]);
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
  return () => classes.current;
}

import { withTimeout } from '@/app/push/withTimeout';

/** Nobody waits long for the device's own store: a busy one does its part when its turn comes. Null when it is late or fails. */
export const inTime = <T>(task: Promise<T>): Promise<T | null> =>
  withTimeout(task, 'The device is busy.', 2_000).catch(() => null);

import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

/**
 * The school server marks each of its replies. Whoever has seen the mark takes a reply without it for that of something
 * else on the way, such as a hotspot that answers everything.
 */

const storageKey = 'nimbra:school-mark:v1';

/** Read anew each time: another tab may have learnt better. */
export function isMarkExpected(): boolean {
  return readStorageSafely(pageStorage('local'), storageKey) !== null;
}

/** The time that the mark names; null without one. */
export function markOf(reply: Response): string | null {
  const time = reply.headers.get('X-Nimbra-School');
  if (time !== null && !isMarkExpected()) writeStorageSafely(pageStorage('local'), storageKey, 'seen');
  return time;
}

type Asked = {
  /** Public pages open as they always did: nobody could sign in there to set things right. */
  isPublic: boolean;
  /** Whether this body can only be the school's. From then on no mark is expected: something on the way takes it off. */
  isSchools?: (body: unknown) => boolean;
};

/** Whether a reply without the mark counts. */
export function countsUnmarked(body: unknown, { isPublic, isSchools }: Asked): boolean {
  if (isPublic || !isMarkExpected()) return true;
  if (!isSchools?.(body)) return false;
  removeStorageSafely(pageStorage('local'), storageKey);
  return true;
}

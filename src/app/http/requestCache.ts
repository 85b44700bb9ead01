import { now } from '@/app/dates/clock';
import type { Reply } from './send';

type Entry = { expires: number; reply: Promise<Reply> };

const limit = 40;
const entries = new Map<string, Entry>();

export function emptyRequestCache(): void {
  entries.clear();
}

/** One request for all callers that ask for the same within the time given. */
export function sharedReply<T>(key: string, ttl: number, send: () => Promise<Reply<T>>): Promise<Reply<T>> {
  const time = now().getTime();
  const known = entries.get(key);
  const left = known ? known.expires - time : 0;
  // More than the whole time is left when the clock was set back by the first reply.
  if (known && left > 0 && left <= ttl) return known.reply as Promise<Reply<T>>;
  const reply: Promise<Reply<T>> = send().catch((error) => {
    if (entries.get(key)?.reply === reply) entries.delete(key);
    throw error;
  });
  entries.set(key, { expires: time + ttl, reply });
  if (entries.size > limit) {
    const oldest = entries.keys().next().value;
    if (oldest !== undefined) entries.delete(oldest);
  }
  return reply;
}

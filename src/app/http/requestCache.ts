import type { AxiosResponse } from 'axios';
import { now } from '@/app/dates/clock';

type Entry = { expires: number; reply: Promise<AxiosResponse> };

const limit = 40;
const entries = new Map<string, Entry>();

export function emptyRequestCache(): void {
  entries.clear();
}

/** One request for all callers that ask for the same within the time given. */
export function sharedReply(
  key: string,
  ttl: number,
  send: () => Promise<AxiosResponse>,
): Promise<AxiosResponse> {
  const time = now().getTime();
  const known = entries.get(key);
  if (known && known.expires > time) return known.reply;
  const reply: Promise<AxiosResponse> = send().catch((error) => {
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

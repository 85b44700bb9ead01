import { newUuid } from '@/app/offline/uuid';

const keys = new Map<string, string>();

/**
 * Sends a write that must not be done twice. Pressed again because its reply was late or lost, the same write goes out
 * under the same key, and the server answers what it did the first time.
 */
export async function onceOnly<Result>(
  write: unknown,
  send: (headers: { 'Idempotency-Key': string }) => Promise<Result>,
): Promise<Result> {
  const content = JSON.stringify(write);
  const key = keys.get(content) ?? newUuid();
  keys.set(content, key);
  const result = await send({ 'Idempotency-Key': key });
  // The same again is meant: two siblings may well pay the same amount on one day.
  keys.delete(content);
  return result;
}

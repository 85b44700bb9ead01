import { newUuid } from './uuid';

/** For each subject the last write whose outcome isn't known. */
const open = new Map<string, { content: string; key: string }>();

/**
 * Sends a write that must not be done twice. Pressed again because its reply was late or lost, the same write goes out
 * under the same key, and the server answers what it did the first time. Another write on the same subject, such as
 * another amount for the learner, is a new one.
 */
export async function onceOnly<Result>(
  subject: string,
  write: unknown,
  send: (headers: { 'Idempotency-Key': string }) => Promise<Result>,
): Promise<Result> {
  const content = JSON.stringify(write);
  const last = open.get(subject);
  const key = last?.content === content ? last.key : newUuid();
  open.set(subject, { content, key });
  const result = await send({ 'Idempotency-Key': key });
  // The same again is meant: two siblings may well pay the same amount on one day.
  open.delete(subject);
  return result;
}

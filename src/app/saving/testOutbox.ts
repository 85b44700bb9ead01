import { changeOutbox, outboxOf, readOutbox } from './outbox';

/** For tests: what one leaves on the device would reach the next. */
export async function emptyOutbox(actorId: number): Promise<void> {
  await readOutbox();
  await changeOutbox({ removed: outboxOf(actorId).map(({ id }) => id) });
}

import { withTimeout } from '@/app/push/withTimeout';
import { counted } from '@/app/ui/counted';
import { cellOf, entriesOf, isEdit, type OutboxRecord } from './edits';
import { setFarewell } from './farewell';
import { outboxOf } from './outbox';
import { sendNow } from './sender';

const patience = 4_000;

/** By the field of the request that lists them. */
const nouns: Record<string, string> = { records: 'mark', scores: 'score' };

function nounOf(record: OutboxRecord): string {
  const isBorrowing = !isEdit(record) && record.endpoint.startsWith('/borrowing/');
  return isBorrowing ? 'borrowing action' : (nouns[record.target?.list ?? ''] ?? 'change');
}

/** A cell that was corrected while its first value was on its way still counts once. */
const cellsOf = (record: OutboxRecord) =>
  entriesOf(record).map((entry) => [record.place, record.target && cellOf(record.target, entry)].join());

function describe(records: readonly OutboxRecord[]): string {
  const kinds = new Set(records.map(nounOf));
  const [noun = 'change'] = kinds.size === 1 ? kinds : ['change'];
  const count = new Set(records.flatMap((record) => (record.target ? cellsOf(record) : record.id))).size;
  return `${counted(count, noun)} ${count === 1 ? 'waits' : 'wait'} on this device for you.`;
}

/** Before someone signs out: sends what waits, for a few seconds, and notes what has to stay. */
export async function sendBeforeLeaving(actorId: number): Promise<void> {
  if (outboxOf(actorId).length > 0) {
    const sending = sendNow(actorId);
    await withTimeout(sending, 'The last changes are still on their way.', patience).catch(() => undefined);
  }
  const left = outboxOf(actorId);
  setFarewell(left.length > 0 ? describe(left) : '');
}

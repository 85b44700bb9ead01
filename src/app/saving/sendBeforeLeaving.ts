import { withTimeout } from '@/app/push/withTimeout';
import { counted } from '@/app/ui/counted';
import { entriesOf, isEdit, type OutboxRecord } from './edits';
import { setFarewell } from './farewell';
import { outboxOf } from './outbox';
import { replayOfflineQueue } from './sender';

const patience = 4_000;

function nounOf(record: OutboxRecord): string {
  const { endpoint } = isEdit(record) ? record.target : record;
  if (endpoint.startsWith('/borrowing/')) return 'borrowing action';
  return endpoint.startsWith('/tavrel/attendance/') ? 'mark' : 'score';
}

function describe(records: readonly OutboxRecord[]): string {
  const nouns = new Set(records.map(nounOf));
  const count = records.reduce((sum, record) => sum + Math.max(1, entriesOf(record).length), 0);
  const [noun = 'change'] = nouns.size === 1 ? nouns : ['change'];
  return `${counted(count, noun)} ${count === 1 ? 'waits' : 'wait'} on this device for you.`;
}

/** Before someone signs out: sends what waits, for a few seconds, and notes what has to stay. */
export async function sendBeforeLeaving(actorId: number): Promise<void> {
  if (outboxOf(actorId).length > 0) {
    const sending = replayOfflineQueue(actorId);
    await withTimeout(sending, 'The last changes are still on their way.', patience).catch(() => undefined);
  }
  const left = outboxOf(actorId);
  setFarewell(left.length > 0 ? describe(left) : '');
}

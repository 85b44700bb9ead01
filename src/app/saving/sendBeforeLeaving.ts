import { withTimeout } from '@/app/push/withTimeout';
import { counted } from '@/app/ui/counted';
import { listWaitingExams, sendWaitingExams } from '@/class-record/waitingExams';
import { cellOf, entriesOf } from './edits';
import { farewell } from './farewell';
import type { OfflineOperation } from './offlineOperation';
import { outboxOf } from './outbox';
import { sendNow } from './sender';

const patience = 4_000;

/** By the field of the request that lists them, or by their place. */
const nouns: Record<string, string> = { records: 'mark', scores: 'score', borrowing: 'borrowing action' };

const nounOf = ({ target, place = '' }: OfflineOperation) => nouns[target?.list ?? place] ?? 'change';

/** A cell that was corrected while its first value was on its way still counts once. */
function changesOf(operation: OfflineOperation): string[] {
  const { id, place, target } = operation;
  return target ? entriesOf(operation).map((entry) => [place, cellOf(target, entry)].join()) : [id];
}

function describe(operations: readonly OfflineOperation[], exams: number): string {
  const kinds = new Set(operations.map(nounOf));
  const [noun = 'change'] = kinds.size === 1 ? kinds : [];
  const count = new Set(operations.flatMap(changesOf)).size;
  const named = [exams > 0 && counted(exams, 'exam'), count > 0 && counted(count, noun)].filter(Boolean);
  return `${named.join(' and ')} ${exams + count === 1 ? 'waits' : 'wait'} on this device for you.`;
}

/** Before someone signs out: sends what waits, for a few seconds, and notes what has to stay. */
export async function sendBeforeLeaving(actorId: number): Promise<void> {
  const examsLeft = () => listWaitingExams(actorId).catch(() => []);
  if (outboxOf(actorId).length > 0 || (await examsLeft()).length > 0) {
    const sending = Promise.all([sendNow(actorId), sendWaitingExams(actorId)]);
    await withTimeout(sending, 'The last changes are still on their way.', patience).catch(() => undefined);
  }
  const left = outboxOf(actorId);
  const exams = (await examsLeft()).length;
  farewell.text = left.length + exams > 0 ? describe(left, exams) : '';
}

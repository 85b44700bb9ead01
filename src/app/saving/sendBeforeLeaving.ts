import { describeUnderWay, untilDone } from '@/app/http/underWay';
import { withTimeout } from '@/app/push/withTimeout';
import { counted } from '@/app/ui/counted';
import { cellOf, entriesOf } from './edits';
import { bidFarewell } from './farewell';
import { listHandedInExams, sendHandedInExams } from './handedInExams';
import type { OfflineOperation } from './offlineOperation';
import { outboxOf, readOutboxInTime } from './outbox';
import { sendNow } from './sender';
import { unkeptCount } from './unkept';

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
  if (exams + count === 0) return '';
  const named = [exams > 0 && counted(exams, 'exam'), count > 0 && counted(count, noun)].filter(Boolean);
  const waits = `${named.join(' and ')} ${exams + count === 1 ? 'waits' : 'wait'}`;
  // A rubric may still lack points.
  const next = operations.some(({ open }) => open === 'half') ? 'complete and send' : 'send';
  return unkeptCount() > 0
    ? `${waits} on this page for you. Keep it open, and sign in again to ${next} what waits.`
    : `${waits} on this device for you. Sign in again to ${next} what waits.`;
}

const examsOf = (actorId: number) => listHandedInExams(actorId).catch(() => []);

/** What a user's last session has left here; empty when the server has it all. */
export async function describeLeft(actorId: number): Promise<string> {
  await readOutboxInTime();
  return describe(outboxOf(actorId), (await examsOf(actorId)).length);
}

/** Before someone signs out: sends what waits, for a few seconds, and notes what has to stay. */
export async function sendBeforeLeaving(actorId: number): Promise<void> {
  const done = untilDone();
  // A tab that has just woken knows nothing yet of what its earlier page has left.
  await readOutboxInTime();
  if (outboxOf(actorId).length > 0 || (await examsOf(actorId)).length > 0) {
    const sending = Promise.all([sendNow(actorId), sendHandedInExams(actorId)]);
    await withTimeout(sending, 'The last changes are still on their way.', patience).catch(() => undefined);
  }
  await done;
  bidFarewell(`${describeUnderWay()} ${await describeLeft(actorId)}`.trim());
}

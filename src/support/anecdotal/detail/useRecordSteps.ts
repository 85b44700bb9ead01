import { ShownError } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { acknowledgeAnecdotalRecord, endorseAnecdotalRecord } from '../api';
import { receiversFor } from '../receivers';
import type { AnecdotalOptions, AnecdotalRecordDetail } from '../records';

type Given = {
  detail: AnecdotalRecordDetail | null;
  options: AnecdotalOptions | null;
  section: number;
  /** Reads the register anew, then closes the record. */
  onDone: () => Promise<void>;
  /** A refused step may have been taken by somebody else. */
  onRefused: () => void;
};

/** What the server lets this reader do with the record, in the order in which it usually happens. */
export function useRecordSteps({ detail, options, section, onDone, onRefused }: Given) {
  const operation = useOperation(onRefused);

  function endorse(seen: AnecdotalRecordDetail) {
    const [first] = receiversFor(options?.guidance_staff ?? [], section);
    if (first) return endorseAnecdotalRecord(seen, first.id);
    throw new ShownError('No designated guidance counselor, disciplinarian, or principal is available.');
  }
  const stepsOf = (seen: AnecdotalRecordDetail) => [
    {
      label: 'Acknowledge',
      isOpen: seen.permissions.can_acknowledge && seen.review.status !== 'reviewed',
      write: () => acknowledgeAnecdotalRecord(seen),
    },
    {
      label: 'Endorse to guidance',
      isOpen: seen.permissions.can_endorse,
      write: async () => endorse(seen),
    },
  ];

  const take = (label: string, write: () => Promise<unknown>) =>
    operation.run(label, async () => {
      await write();
      await onDone();
    });
  return {
    operation,
    steps: (detail ? stepsOf(detail) : [])
      .filter(({ isOpen }) => isOpen)
      .map(({ label, write }) => ({ label, onPress: () => void take(label, write) })),
  };
}

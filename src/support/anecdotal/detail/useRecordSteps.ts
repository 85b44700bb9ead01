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
  const { permissions, review, id = 0 } = detail ?? {};

  function endorse() {
    const [first] = receiversFor(options?.guidance_staff ?? [], section);
    if (first) return endorseAnecdotalRecord(id, first.id);
    throw new ShownError('No designated guidance counselor, disciplinarian, or principal is available.');
  }
  const steps = [
    {
      label: 'Acknowledge',
      isOpen: permissions?.can_acknowledge && review?.status !== 'reviewed',
      write: () => acknowledgeAnecdotalRecord(id),
    },
    { label: 'Endorse to guidance', isOpen: permissions?.can_endorse, write: async () => endorse() },
  ];

  const take = (label: string, write: () => Promise<unknown>) =>
    operation.run(label, async () => {
      await write();
      await onDone();
    });
  return {
    operation,
    steps: steps
      .filter(({ isOpen }) => isOpen)
      .map(({ label, write }) => ({ label, onPress: () => void take(label, write) })),
  };
}

import { useOperation } from '@/app/http/useOperation';
import type { LacEvent, LacRegister, LacSession } from '../../records';
import { useStateOf } from '../../useStateOf';

/** What a dialog is open on; null for something new. */
type Opened =
  | { dialog: 'event'; event: LacEvent | null }
  | { dialog: 'session'; session: LacSession | null }
  | { dialog: 'completion'; session: number }
  | { dialog: 'removal'; event: LacEvent }
  | { dialog: 'removal'; session: LacSession };

/** The planning side of the register: one dialog at a time, and each write answers with the whole register. */
export function useLacPlanning(
  eventId: string,
  show: (register: LacRegister) => void,
  reload: () => unknown,
) {
  const [opened, open] = useStateOf<Opened | null>(eventId, null);
  const operation = useOperation(reload);
  const start = (next: Opened) => {
    operation.clear();
    open(next);
  };
  return {
    opened,
    busy: operation.busy !== null,
    failure: operation.outcome?.failed ? operation.outcome.text : '',
    editEvent: (event: LacEvent | null) => start({ dialog: 'event', event }),
    editSession: (session: LacSession | null) => start({ dialog: 'session', session }),
    complete: ({ id }: LacSession) => start({ dialog: 'completion', session: id }),
    removeEvent: (event: LacEvent) => start({ dialog: 'removal', event }),
    removeSession: (session: LacSession) => start({ dialog: 'removal', session }),
    close: () => open(null),
    /** For a dialog that is done with its answer. */
    finish(register: LacRegister) {
      open(null);
      show(register);
    },
    /** True when the write succeeded; the dialog stays. */
    write: (send: () => Promise<LacRegister>, fallback: string) =>
      operation.run('write', async () => show(await send()), fallback),
  };
}

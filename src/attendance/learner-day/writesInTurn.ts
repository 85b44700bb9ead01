import { flushSync } from 'react-dom';
import { noteFailure, noteSuccess } from '@/app/http/lostAnswers';
import { describeRequestError } from '@/app/http/reply';

export type Progress<Target> = {
  /** Being written, or waiting for it. */
  saving: ReadonlySet<Target>;
  /** Written last, while nothing new is under way. */
  saved: ReadonlySet<Target>;
  error: string;
};

/**
 * Sends the writes of a view one after the other, so that the user can go on meanwhile, and reads the view again
 * once, after the last of them.
 */
export function writesInTurn<Target>(
  show: (progress: Progress<Target>) => void,
  readAgain: () => Promise<void>,
) {
  const open = new Set<Target>();
  const written = new Set<Target>();
  const underWay = new Set<Promise<boolean>>();
  let failure: unknown = null;
  let last = Promise.resolve();

  const tell = (saved = new Set<Target>()) =>
    show({ saving: new Set(open), saved, error: failure ? describeRequestError(failure) : '' });

  async function finish() {
    const done = new Set(written);
    written.clear();
    try {
      await readAgain();
    } catch (reason) {
      failure = reason;
    }
    for (const target of done) open.delete(target);
    tell(done);
  }

  return {
    /** Answers whether the write was taken: a target that is still being written takes no second one. */
    write(target: Target, send: () => Promise<unknown>, undo?: (reason: unknown) => void): boolean {
      if (open.has(target)) return false;
      open.add(target);
      tell();
      // An error is shown until a later write succeeds: gone at once, it would shift what the user is about to press.
      const earlier = failure;
      const sending = last.then(async () => {
        try {
          await send();
          noteSuccess(`learner's day ${target}`);
          written.add(target);
          if (failure === earlier) failure = null;
          return true;
        } catch (reason) {
          noteFailure(`learner's day ${target}`, reason);
          open.delete(target);
          failure = reason;
          // At once: reading again builds on what is shown, and a refused mark would look stored.
          if (undo) flushSync(() => undo(reason));
          tell();
          return false;
        }
      });
      underWay.add(sending);
      last = sending.then(async () => {
        underWay.delete(sending);
        if (written.size > 0 && written.size === open.size) await finish();
      });
      return true;
    },

    /** Waits for the writes under way; false when one of them has failed. */
    async arrived(): Promise<boolean> {
      return (await Promise.all(underWay)).every(Boolean);
    },
  };
}

/*
 * Loads a roster, keeps the choices made in it, sends them and tells the outcome. `open` must
 * succeed before there is anything to sync, and both run through one `useOperation`, whose key
 * says which owner is at work. The roster and the result are separate states, so the message can
 * stand over a roster that stays open. The caller gets the dialogs as an element and has to render
 * it once.
 */
import { useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { getRosterOptions, type RosterOwner, syncRoster } from './api';
import { RosterSyncDialog } from './RosterSyncDialog';
import { openedRoster, type RosterValue, refreshedRoster } from './rosterValue';

type Result = { title: string; message: string };

export type RosterSync = ReturnType<typeof useRosterSync>;

/**
 * Gives equal text for equal owners, though they are new objects on each render. The name of the
 * id is part of it, so course 4 and examination 4 don't get mixed up.
 */
const keyOf = (owner: RosterOwner) => JSON.stringify(owner);

/** Enrolls learners in the course of a subject or of an examination, one roster at a time. */
export function useRosterSync(reloadCatalogue: () => Promise<void>) {
  const { busy, run } = useOperation();
  // Null means that no roster dialog is shown. The owner is kept with the value so that a sync
  // goes where the roster came from.
  const [opened, setOpened] = useState<{ owner: RosterOwner; value: RosterValue } | null>(null);
  const [result, setResult] = useState<Result | null>(null);
  const failed = (title: string, failure: unknown, fallback: string) =>
    setResult({ title, message: describeRequestError(failure, fallback) });

  const open = (owner: RosterOwner) =>
    run(keyOf(owner), async () => {
      try {
        // Set only once the answer is there, so the dialog never appears without its learners. On
        // failure the state stays as it was and only the message opens.
        setOpened({ owner, value: openedRoster(await getRosterOptions(owner)) });
      } catch (failure) {
        const roster = 'course_id' in owner ? 'Quillet course roster' : 'eligible subject roster';
        failed('Quillet roster unavailable', failure, `The ${roster} could not be loaded.`);
      }
    });

  const sync = ({ owner, value }: { owner: RosterOwner; value: RosterValue }) =>
    run(keyOf(owner), async () => {
      try {
        // The value also holds the learners and the search text, which don't belong in the
        // request.
        const { section_ids, student_ids } = value;
        const done = await syncRoster(owner, { section_ids, student_ids });
        setResult({
          title: done.failed ? 'Some enrollments need attention' : 'Quillet enrollment verified',
          message: done.message || 'The selected learners were enrolled in the LMS.',
        });
        // A course stays open with fresh counts, so that more learners can be enrolled; an
        // examination's roster is finished and closes.
        if ('course_id' in owner) {
          const fresh = await getRosterOptions(owner);
          // Works on the state at this moment and not on the value that was sent. If the roster is
          // gone by then, null stays null and the dialog isn't brought back.
          setOpened((now) => now && { ...now, value: refreshedRoster(now.value, fresh) });
        } else setOpened(null);
        await reloadCatalogue();
      } catch (failure) {
        failed(
          'Enrollment could not be verified',
          failure,
          'The selected LMS enrollment could not be completed.',
        );
        // Passed on so that `run` sees the failure as well. `open`, in contrast, ends normally
        // after its message.
        throw failure;
      }
    });

  return {
    open,
    busy: busy !== null,
    // Compares with the key of the running operation, so a button can tell its own roster from
    // another one at work.
    isBusy: (owner: RosterOwner) => busy === keyOf(owner),
    dialogs: (
      <>
        {opened && (
          <RosterSyncDialog
            value={opened.value}
            busy={busy !== null}
            onChange={(value) => setOpened({ ...opened, value })}
            onSubmit={() => sync(opened)}
            onClose={() => setOpened(null)}
          />
        )}
        <ModalDialog
          open={result !== null}
          size="sm"
          eyebrow="Quillet course enrollment"
          title={result?.title || 'Enrollment status'}
          onClose={() => setResult(null)}
          footer={
            <Button variant="primary" autoFocus onClick={() => setResult(null)}>
              OK
            </Button>
          }
        >
          <p>{result?.message}</p>
        </ModalDialog>
      </>
    ),
  };
}

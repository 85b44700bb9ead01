/*
 * Loads the teacher's review and shows it either within a page or in a dialog that opens by
 * itself. Both forms share one load, whose reload is passed down so that the content can refresh
 * after a write. Whether the dialog may open depends on the caller, on a reminder setting kept in
 * local storage, and on whether it was closed since mounting.
 */
import { useEffect, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { Checkbox } from '@/app/ui/Checkbox';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import { getMyReview, type MyProgramReview } from './api';
import { ReviewContent } from './ReviewContent';
import { awaitsTeacher } from './reviewRules';

type Props = {
  autoOpen?: boolean;
  embedded?: boolean;
  userId: number;
  onChanged?: (review: MyProgramReview) => void;
};

/** The default export, since it is loaded only for teachers. */
export default function ProgramReview({ autoOpen = false, embedded = false, userId, onChanged }: Props) {
  const review = useLoad(getMyReview, []);
  const { data, error, loading, reload } = review;
  const [hide, setHide] = useState(false);
  const year = data?.school_year.id;
  // Undefined until the review has loaded. The user and the school year are both part of the key,
  // so hiding the reminder for user 7 in year 2 leaves other users and the next year alone.
  const promptKey = year && `nimbra:teacher-program-prompt:${userId}:${year}`;

  // Runs after each load that brings new data, and also when onChanged itself changes, so a caller
  // should pass a function that stays the same between renders.
  useEffect(() => {
    if (data) onChanged?.(data);
  }, [data, onChanged]);

  const [isClosed, setIsClosed] = useState(false);
  const isHidden = promptKey && readStorageSafely(pageStorage('local'), promptKey) === 'hidden';
  // What is done in it may leave nothing that waits: it stays open all the same.
  const isPossible = autoOpen && Boolean(promptKey) && !isHidden && !isClosed;
  // Narrower than isPossible: the review must also hold something that waits for the teacher.
  // Finishing that work turns this false while isPossible stays true.
  const isWanted = isPossible && data !== null && awaitsTeacher(data);
  const [open] = useSelfOpening(isWanted, isPossible, 'alone');

  function close() {
    // Ticking the box stores nothing until the dialog closes. Leaving through a link counts too,
    // since close is also passed as onLeave.
    if (hide && promptKey) writeStorageSafely(pageStorage('local'), promptKey, 'hidden');
    setIsClosed(true);
  }

  // Comes after the hooks, which React needs in the same order at every render.
  if (embedded) {
    return data ? (
      <ReviewContent review={data} refreshing={loading} reload={reload} error={error} />
    ) : (
      <StatePanel
        type={error ? 'error' : 'loading'}
        compact
        title={error ? undefined : 'Loading your program…'}
        message={error}
        onRetry={reload}
      />
    );
  }
  // Without a review there is no dialog, neither while it loads nor after a first load that
  // failed.
  if (!data) return null;
  return (
    <ModalDialog
      open={open}
      size="xl"
      eyebrow="Schedule review"
      title="My teacher program"
      onClose={close}
      footer={
        <>
          {autoOpen && (
            <Checkbox
              label="Do not show this reminder again this school year"
              value={hide}
              onChange={setHide}
            />
          )}
          <CloseButton>Close</CloseButton>
        </>
      }
    >
      <ReviewContent review={data} refreshing={loading} reload={reload} error={error} onLeave={close} />
    </ModalDialog>
  );
}

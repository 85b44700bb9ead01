import { useEffect, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { getMyReview, type MyProgramReview } from './api';
import { ReviewContent } from './ReviewContent';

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
  const [open, setOpen] = useState(false);
  const [hide, setHide] = useState(false);
  const year = data?.school_year.id;
  const promptKey = year && `nimbra:teacher-program-prompt:${userId}:${year}`;

  useEffect(() => {
    if (data) onChanged?.(data);
  }, [data, onChanged]);

  useEffect(() => {
    if (!autoOpen || !promptKey) return;
    if (readStorageSafely(pageStorage('local'), promptKey) === 'hidden') return;
    const frame = requestAnimationFrame(() => setOpen(true));
    return () => cancelAnimationFrame(frame);
  }, [autoOpen, promptKey]);

  function close() {
    if (hide && promptKey) writeStorageSafely(pageStorage('local'), promptKey, 'hidden');
    setOpen(false);
  }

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
          <Button onClick={close}>Close</Button>
        </>
      }
    >
      <ReviewContent review={data} refreshing={loading} reload={reload} error={error} onLeave={close} />
    </ModalDialog>
  );
}

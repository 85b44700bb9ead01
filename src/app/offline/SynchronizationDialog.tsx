/*
 * Renders the details behind the sync chip: the overall state, the exams handed in and the writes
 * that still wait, with the steps open for each. It keeps no synchronization state of its own:
 * that comes in through `synchronization`, and the buttons hand the work back to its functions.
 * `WaitingWrite` chooses the buttons for one write, and `Written` loads the words of that write
 * separately, since they have to be read asynchronously.
 */
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { longMonthDayLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { isForFutureDay } from '@/app/saving/futureDay';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import { type Line, readWords } from '@/app/saving/words';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { ownDayOf } from './ownDay';
import { rosterOf } from './rosterOf';
import type { Synchronization } from './useSynchronization';

type Props = {
  open: boolean;
  onClose: () => void;
  synchronization: Synchronization;
  /** Learners and families may not open the synchronization center. */
  isStaff: boolean;
};

export function SynchronizationDialog({ open, onClose, synchronization, isStaff }: Props) {
  const { online, busy, waiting, exams, count, message, synchronizeNow } = synchronization;
  const { heading, text, nothingWaits } = synchronization.texts;
  const navigate = useNavigate();

  // Closes first: `open` belongs to the parent, and a change of page alone wouldn't clear it.
  function openPage(path: string) {
    onClose();
    navigate(path);
  }

  return (
    <ModalDialog
      open={open}
      onClose={onClose}
      eyebrow="Offline workspace"
      title="School-record synchronization"
      footer={
        <>
          <Button onClick={onClose}>Close</Button>
          {isStaff && (
            <Button onClick={() => openPage('/synchronization')}>Open synchronization center</Button>
          )}
          <Button
            variant="primary"
            disabled={!online || busy || count === 0}
            onClick={() => void synchronizeNow()}
          >
            Sync now
          </Button>
        </>
      }
    >
      <div role="status">
        <h3>{heading}</h3>
        <p>{text}</p>
        {message && <p>{message}</p>}
      </div>
      {count === 0 && nothingWaits && <p>{nothingWaits}</p>}
      {exams.map(({ attempt_id, exam, created_at, refusal }) => (
        <Card
          key={attempt_id}
          eyebrow={`Handed in ${momentText(created_at)}`}
          title={exam.title}
          actions={
            <Button size="sm" onClick={() => openPage('/exams')}>
              Open exams
            </Button>
          }
        >
          <p>{refusal ?? 'Your answers are safe on this device until the server has them.'}</p>
        </Card>
      ))}
      {waiting.map((write) => (
        <WaitingWrite key={write.id} write={write} synchronization={synchronization} openPage={openPage} />
      ))}
    </ModalDialog>
  );
}

type WaitingWriteProps = {
  write: OfflineOperation;
  synchronization: Synchronization;
  openPage: (path: string) => void;
};

/**
 * Offers at most one main step, in this order: the page that `rosterOf` names, entry for the day
 * that `ownDayOf` names, or "Retry" after a failure. A failed write for a future day that has
 * neither page nor own day gets no main step, only "Remove".
 */
function WaitingWrite({ write, synchronization, openPage }: WaitingWriteProps) {
  const { retry, remove, enterFor } = synchronization;
  const { description, created_at, status, last_error, attempts } = write;
  const failed = status === 'failed';
  const roster = rosterOf(write);
  const ownDay = ownDayOf(write);
  // A pending write with 0 attempts and no roster page can't be removed here, as it has yet to be
  // sent. The same flag shows its words, so that whoever may remove it sees what would go.
  const mayGo = failed || attempts > 0 || roster !== null;
  return (
    <Card
      eyebrow={`Recorded ${momentText(created_at)} · ${status}`}
      title={description}
      actions={
        <>
          {roster ? (
            <Button size="sm" onClick={() => openPage(roster)}>
              {write.target?.list === 'scores' ? 'Open class record' : 'Open attendance'}
            </Button>
          ) : ownDay ? (
            <Button size="sm" onClick={() => void enterFor(ownDay, write)}>
              Enter for {longMonthDayLabel(ownDay)}
            </Button>
          ) : (
            failed &&
            !isForFutureDay(write) && (
              <Button size="sm" onClick={() => void retry(write)}>
                Retry
              </Button>
            )
          )}
          {mayGo && (
            <Button size="sm" variant="quiet" onClick={() => void remove(write)}>
              Remove
            </Button>
          )}
        </>
      }
    >
      {last_error && (
        <p>
          <Badge tone={failed ? 'danger' : 'warning'}>{last_error}</Badge>
        </p>
      )}
      {mayGo && <Written write={write} />}
    </Card>
  );
}

/** What would be lost with the write: its author may have to enter it elsewhere. */
function Written({ write }: { write: OfflineOperation }) {
  const [lines, setLines] = useState<Line[]>([]);
  useEffect(() => {
    // The read may end after the write has changed or the card has gone. The cleanup then turns
    // this false and the late result is dropped, so that an older read can't replace a newer one.
    let isCurrent = true;
    void readWords(write).then((read) => isCurrent && setLines(read));
    return () => {
      isCurrent = false;
    };
  }, [write]);
  // There are no lines until the read is done, and none afterwards if the write has no words: then
  // nothing is rendered, not an empty list.
  return (
    lines.length > 0 && (
      <ul>
        {lines.map(({ name, text }) => (
          <li key={name}>{text}</li>
        ))}
      </ul>
    )
  );
}

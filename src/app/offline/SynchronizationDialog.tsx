import { useNavigate } from 'react-router';
import { momentText } from '@/app/dates/clock';
import type { WaitingRequest } from '@/app/saving/edits';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { Synchronization } from './useSynchronization';
import './SynchronizationDialog.css';

type Props = { open: boolean; onClose: () => void; synchronization: Synchronization };

export function SynchronizationDialog({ open, onClose, synchronization }: Props) {
  const { online, busy, waiting, message, synchronizeNow, remove, retry } = synchronization;
  const { heading, text, nothingWaits } = synchronization.texts;
  const navigate = useNavigate();

  function openCenter() {
    onClose();
    navigate('/synchronization');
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
          <Button onClick={openCenter}>Open synchronization center</Button>
          <Button
            variant="primary"
            disabled={!online || busy || waiting.length === 0}
            onClick={() => void synchronizeNow()}
          >
            Sync now
          </Button>
        </>
      }
    >
      <div className="synchronization-dialog__state" role="status">
        <h3>{heading}</h3>
        <p>{text}</p>
        {message && <p className="synchronization-dialog__message">{message}</p>}
      </div>
      {waiting.length === 0 ? (
        nothingWaits && <p className="synchronization-dialog__empty">{nothingWaits}</p>
      ) : (
        <ul className="synchronization-dialog__list">
          {waiting.map((write) => (
            <WaitingWrite key={write.id} write={write} onRetry={retry} onRemove={remove} />
          ))}
        </ul>
      )}
    </ModalDialog>
  );
}

type WaitingWriteProps = {
  write: WaitingRequest;
  onRetry: (write: WaitingRequest) => void;
  onRemove: (write: WaitingRequest) => void;
};

function WaitingWrite({ write, onRetry, onRemove }: WaitingWriteProps) {
  const failed = write.status === 'failed';
  return (
    <li className="synchronization-dialog__write">
      <div className="synchronization-dialog__facts">
        <strong>{write.description}</strong>
        <small>
          Recorded {momentText(write.created_at)} · {write.status}
        </small>
        {write.last_error && (
          <Badge tone={failed ? 'danger' : 'warning'} className="synchronization-dialog__error">
            {write.last_error}
          </Badge>
        )}
      </div>
      {failed && (
        <Button size="sm" onClick={() => onRetry(write)}>
          Retry
        </Button>
      )}
      {(failed || write.attempts > 0) && (
        <Button size="sm" variant="quiet" onClick={() => onRemove(write)}>
          Remove
        </Button>
      )}
    </li>
  );
}

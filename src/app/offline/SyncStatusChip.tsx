import { TriangleAlert, Wifi, WifiOff } from 'lucide-react';
import { useState } from 'react';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { Spinner } from '@/app/ui/Spinner';
import { SynchronizationDialog } from './SynchronizationDialog';
import { useSynchronization } from './useSynchronization';
import { offlineStoreAvailable } from './workspaceStore';
import './SyncStatusChip.css';

/** Shows in the top bar whether the device is online and how many writes still wait on it. */
export function SyncStatusChip({ isStaff }: { isStaff: boolean }) {
  const { user, authenticated } = useAuth();
  if (!authenticated || !user) return null;
  // Another work mode needs other copies, from the first moment on.
  return <SignedInChip key={`${user.id} ${user.active_work_mode}`} userId={user.id} isStaff={isStaff} />;
}

function SignedInChip({ userId, isStaff }: { userId: number; isStaff: boolean }) {
  const [open, setOpen] = useState(false);
  const synchronization = useSynchronization(userId);
  const { online, busy, count, refused, edits, setAside } = synchronization;
  const { label } = synchronization.texts;
  // Without a store, there is only to tell what the server doesn't have. Of what is just leaving, its page tells.
  if (!offlineStoreAvailable && count === 0 && !open) return null;
  const Icon = online ? Wifi : WifiOff;
  const isWaiting = count > 0 || edits !== 'saved' || setAside;
  const tone = !online ? 'neutral' : isWaiting ? 'warning' : 'success';

  return (
    <>
      <Button
        size="sm"
        className={`sync-status-chip badge--${tone}`}
        title={label}
        aria-label={`${label}${refused > 0 ? `; ${counted(refused, 'failed change')}` : ''}. Open synchronization details.`}
        onClick={() => setOpen(true)}
      >
        {online && busy ? <Spinner size={16} /> : <Icon size={16} aria-hidden />}
        {(refused > 0 || edits === 'unkept' || setAside) && (
          <TriangleAlert size={14} aria-hidden className="sync-status-chip__warning" />
        )}
        <span className="sync-status-chip__label">{label}</span>
        {count > 0 && <span className="sync-status-chip__count">{count}</span>}
      </Button>
      <SynchronizationDialog
        open={open}
        onClose={() => setOpen(false)}
        synchronization={synchronization}
        isStaff={isStaff}
      />
    </>
  );
}

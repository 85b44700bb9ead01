import { Button } from '@/app/ui/Button';
import type { useOnlineGameSync } from '../sync/useOnlineGameSync';
import './SyncLine.css';

type Props = {
  sync: Pick<ReturnType<typeof useOnlineGameSync>, 'status' | 'isStuck' | 'takeBack'>;
};

/** How the open game stands with the server, and the way out when that fails at an action again and again. */
export const SyncLine = ({ sync }: Props) => (
  <div className="sync-line" data-print="hide">
    <small role="status">{sync.status}</small>
    {sync.isStuck && (
      <Button size="sm" onClick={sync.takeBack}>
        Take back what isn’t sent
      </Button>
    )}
  </div>
);

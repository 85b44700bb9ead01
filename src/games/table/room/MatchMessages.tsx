import { Notice } from '@/app/ui/Notice';
import { SyncLine } from '../page/SyncLine';
import type { useOnlineGameSync } from '../sync/useOnlineGameSync';
import type { BoardKind } from '../types';
import { type AnyRoom, RoomVotesPanel } from './RoomVotesPanel';

type Props = {
  kind: BoardKind;
  game: AnyRoom | null;
  sync: Pick<ReturnType<typeof useOnlineGameSync>, 'error' | 'status' | 'isStuck' | 'takeBack'>;
  /** What else has failed on the page. */
  failure?: string;
};

/** What there is to say of the open match. It stands beside the board: above it, a player would never see it. */
export const MatchMessages = ({ kind, game, sync, failure }: Props) => (
  <>
    {sync.error && <Notice tone="danger">{sync.error}</Notice>}
    {failure && <Notice tone="danger">{failure}</Notice>}
    {(game || !sync.error || sync.isStuck) && <SyncLine sync={sync} />}
    <RoomVotesPanel kind={kind} game={game} />
  </>
);

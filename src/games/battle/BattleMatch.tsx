/*
 * Puts one battle on the screen: board, action buttons, replay, armies, move record and chats.
 * Everything is read from game, and the player's actions leave through sync.submit, except joining
 * and leaving, which belong to the parent. The stance ties the parts together: it lets the board
 * act when the live position is shown and no request is under way. The replay's step chooses the
 * pieces on the board and the current entry of the move record.
 */
import { type ReactNode, useMemo } from 'react';
import { printPage } from '@/app/export/printPage';
import { Button } from '@/app/ui/Button';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { ArmyCards } from '../generals/ArmyCards';
import { stanceOf } from '../generals/texts';
import type { Stance } from '../rules/generals/targets';
import { framesOf } from '../rules/generals/view';
import { MatchLayout } from '../table/MatchLayout';
import { PlayerChat, SpectatorChat } from '../table/room/MatchChat';
import { useBotTurn } from '../table/useBotTurn';
import type { useOpenGame } from '../table/useOpenGame';
import { useReplay } from '../table/watch/useReplay';
import type { BattleGame } from './api';
import { BattleBoard } from './BattleBoard';
import { BattleMoves } from './BattleMoves';
import { BattleReplay } from './BattleReplay';
import { armyStanding, battleLine } from './texts';
import './BattleMatch.css';

type Props = {
  game: BattleGame;
  sync: ReturnType<typeof useOpenGame<BattleGame>>['sync'];
  /**
   * Set by the parent for its own requests; actions submitted from here show up in sync.pending
   * instead.
   */
  busy: boolean;
  messages: ReactNode;
  onJoin: () => void;
  onLeave: () => void;
};

export function BattleMatch({ game, sync, busy, messages, onJoin, onLeave }: Props) {
  const { code, status, players, my_side, version } = game;
  const { opening, moves, fallen, turn, pieces, eliminated } = game.state;
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Battle of the Generals' });
  // Works out the boards from the opening and the moves, so the frame at index 0 is the opening
  // and index 3 the board after three moves. It is memoized because it replays the whole battle,
  // and a render caused by something else needs no new frames.
  const frames = useMemo(
    () => framesOf({ opening, moves, fallen }).map((frame) => ({ pieces: frame })),
    [opening, moves, fallen],
  );
  // Gives the hook a copy of the game in which state.replay holds the frames computed above.
  const replay = useReplay({ ...game, state: { ...game.state, replay: frames } }, null);
  const isPending = busy || sync.pending !== null;
  // Resting while a request runs keeps a second step from being sent on top of the first, and
  // resting on a former board keeps old positions from being played.
  const stance: Stance = isPending || !replay.isLive ? 'resting' : stanceOf(game);
  // A bot's turn is requested by the client of a seated player; someone who merely watches has no
  // side and doesn't ask. Nothing is due while another request is pending.
  useBotTurn({
    isDue: status === 'active' && my_side !== null && players[turn]?.bot === true && !isPending,
    version,
    wait: 450,
    ask: () => sync.submit({ action: 'bot' }),
  });

  async function resign(): Promise<void> {
    const isSure = await confirmAction({
      text: 'Resign this battle?',
      title: 'Resign',
      confirmLabel: 'Resign',
      danger: true,
    });
    // Closing the dialog without confirming sends nothing.
    if (isSure) sync.submit({ action: 'resign' });
  }

  // The button for locking the deployment asks stanceOf(game), not stance, so during a request it
  // stays in place and is disabled instead of vanishing.
  const board = (
    <>
      <p className="match-line" aria-live="polite">
        {battleLine(game, busy)}
      </p>
      <BattleBoard
        game={game}
        pieces={replay.isLive ? pieces : (frames[replay.step]?.pieces ?? pieces)}
        stance={stance}
        onStep={(from, to) => sync.submit({ action: stance === 'deploying' ? 'setup' : 'move', from, to })}
      />
      <div className="match-buttons">
        {stanceOf(game) === 'deploying' && (
          <Button
            variant="primary"
            disabled={isPending || status === 'waiting'}
            onClick={() => sync.submit({ action: 'ready' })}
          >
            Lock deployment & ready
          </Button>
        )}
        {my_side === null && status === 'waiting' && (
          <Button variant="primary" disabled={busy} onClick={onJoin}>
            Join this battle
          </Button>
        )}
      </div>
      <div className="match-buttons" data-print="hide">
        <div className="match-buttons__room">
          <Button size="sm" disabled={isPending} onClick={onLeave}>
            ← Battles
          </Button>
          <strong>
            {code} · {status}
          </strong>
        </div>
        <Button size="sm" onClick={() => void printPage()}>
          Print record
        </Button>
        {my_side !== null && status !== 'finished' && !eliminated.includes(my_side) && (
          <Button size="sm" disabled={isPending} onClick={() => void resign()}>
            Resign
          </Button>
        )}
      </div>
      <BattleReplay replay={replay} isFinished={status === 'finished'} />
    </>
  );
  return (
    <div className="army-match" data-deploying={stanceOf(game) === 'deploying' || undefined}>
      <MatchLayout board={board}>
        {messages}
        <ArmyCards
          armies={players.map((player) => ({ ...player, standing: armyStanding(game, player.side) }))}
          turn={status === 'active' ? turn : null}
        />
        <BattleMoves game={game} step={replay.step} onChoose={replay.stopAt} />
        <PlayerChat kind="battle-generals" game={game} />
        <SpectatorChat kind="battle-generals" game={game} />
      </MatchLayout>
      {confirmationModal}
    </div>
  );
}

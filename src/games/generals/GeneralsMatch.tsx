/*
 * Shows one open generals game from deployment to the end: board, toolbar, army standings, move
 * record and chat. What the player may do is summed up in a stance, which goes to the board and
 * also decides whether a step is sent as setup or as a move. Submissions go through sync, and the
 * answer comes back as a new game prop. The bot's move is requested from here as well, once
 * nothing else is pending.
 */
import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import type { Stance } from '../rules/generals/targets';
import { MatchLayout } from '../table/MatchLayout';
import { MatchToolbar, type PageActions } from '../table/MatchToolbar';
import { ResignButton } from '../table/ResignButton';
import { PlayerChat } from '../table/room/MatchChat';
import { useBotTurn } from '../table/useBotTurn';
import type { useOpenGame } from '../table/useOpenGame';
import { ArmyCards } from './ArmyCards';
import type { GeneralsGame } from './api';
import { GeneralsBoard } from './GeneralsBoard';
import { MoveRecord } from './MoveRecord';
import { stanceOf, turnLine } from './texts';

type Props = PageActions & {
  game: GeneralsGame;
  sync: ReturnType<typeof useOpenGame<GeneralsGame>>['sync'];
  busy: boolean;
  messages: ReactNode;
  onJoin: () => void;
  onRules: () => void;
};

export function GeneralsMatch({ game, sync, busy, messages, onJoin, onRules, ...actions }: Props) {
  const { status, state, players, bot, my_side } = game;
  // Joins the page's own operation and a submitted action into one lock.
  const isPending = busy || sync.pending !== null;
  // The board gets a resting stance while something is pending. The markup below asks
  // stanceOf(game) directly instead, so during a request the deployment button is disabled rather
  // than removed, and the layout does not jump.
  const stance: Stance = isPending ? 'resting' : stanceOf(game);
  // The bot holds side 1. The seat check leaves the asking to the player in the game, not to
  // onlookers.
  const isBotsTurn = bot === true && my_side !== null && status === 'active' && state.turn === 1;
  useBotTurn({
    isDue: isBotsTurn && !isPending,
    version: game.version,
    wait: 350,
    ask: () => sync.submit({ action: 'bot' }),
  });

  // Steps made while deploying are sent as “setup”, others as “move”; a resting board offers
  // neither taps nor drags that lead to a step. Resigning is possible with a seat in any
  // unfinished game, which includes the time before it becomes active.
  const board = (
    <>
      <p className="match-line" aria-live="polite">
        {turnLine(game)}
      </p>
      <GeneralsBoard
        game={game}
        stance={stance}
        onStep={(from, to) => sync.submit({ action: stance === 'deploying' ? 'setup' : 'move', from, to })}
      />
      <div className="match-buttons">
        {stanceOf(game) === 'deploying' && (
          <Button variant="primary" disabled={isPending} onClick={() => sync.submit({ action: 'ready' })}>
            Lock deployment & ready
          </Button>
        )}
        {my_side === null && status === 'waiting' && (
          <Button variant="primary" disabled={busy} onClick={onJoin}>
            Join this room
          </Button>
        )}
      </div>
      <MatchToolbar
        back="Games"
        title={`Room ${game.code}`}
        status={status}
        isPending={isPending}
        {...actions}
      >
        {my_side !== null && status !== 'finished' && (
          <ResignButton isPending={isPending} onResign={() => sync.submit({ action: 'resign' })} />
        )}
      </MatchToolbar>
    </>
  );
  // The turn is null outside an active game, so no army is marked as being to move during
  // deployment or after the end. The deploying attribute is left out altogether when it does not
  // apply.
  return (
    <div className="army-match" data-deploying={stanceOf(game) === 'deploying' || undefined}>
      <MatchLayout board={board}>
        {messages}
        <ArmyCards
          armies={players.map((player) => ({ ...player, standing: standingOf(game, player.side) }))}
          turn={status === 'active' ? state.turn : null}
        />
        <MoveRecord game={game} />
        <PlayerChat kind="generals" game={game} />
        <Card title="Keep them guessing">
          <p>
            Higher ranks beat lower ranks. Spies beat officers; privates beat spies. Equal ranks eliminate
            both.
          </p>
          <p>
            Capture the flag or bring yours to the enemy back row. An adjacent enemy gets one turn to capture
            it.
          </p>
          <Button size="sm" onClick={onRules}>
            View all ranks
          </Button>
        </Card>
      </MatchLayout>
    </div>
  );
}

/**
 * Until a side has locked its deployment it shows “Deploying” instead of a count. Afterwards the
 * pieces still listed for it are counted, so 21 pieces less one lost read “20 pieces”.
 */
function standingOf({ state }: GeneralsGame, side: number): string {
  if (!state.ready[side]) return 'Deploying';
  return `${state.pieces.filter((piece) => piece.side === side).length} pieces`;
}

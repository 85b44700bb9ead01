import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import type { Stance } from '../rules/generals/targets';
import { MatchLayout } from '../table/MatchLayout';
import { PlayerChat } from '../table/room/MatchChat';
import { useBotTurn } from '../table/useBotTurn';
import type { useOpenGame } from '../table/useOpenGame';
import type { GeneralsGame } from './api';
import { GeneralsBoard } from './GeneralsBoard';
import { MatchToolbar } from './MatchToolbar';
import { MoveRecord } from './MoveRecord';
import { stanceOf, turnLine } from './texts';
import './armies.css';

type Props = {
  game: GeneralsGame;
  sync: ReturnType<typeof useOpenGame<GeneralsGame>>['sync'];
  busy: boolean;
  fullscreen: boolean;
  onFullscreen: () => void;
  onJoin: () => void;
  onLeave: () => void;
  onRules: () => void;
};

export function GeneralsMatch({ game, sync, busy, onJoin, onRules, ...toolbar }: Props) {
  const { status, state, bot, my_side } = game;
  const isPending = busy || sync.pending !== null;
  const stance: Stance = isPending ? 'resting' : stanceOf(game);
  const isBotsTurn = bot === true && my_side !== null && status === 'active' && state.turn === 1;
  useBotTurn({
    isDue: isBotsTurn && !isPending,
    version: game.version,
    wait: 350,
    ask: () => sync.submit({ action: 'bot' }),
  });

  const board = (
    <>
      <ArmyCards game={game} />
      <p className="match-line" aria-live="polite">
        {turnLine(game, stance)}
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
    </>
  );
  return (
    <>
      <MatchToolbar
        game={game}
        isPending={isPending}
        onResign={() => sync.submit({ action: 'resign' })}
        {...toolbar}
      />
      <MatchLayout board={board}>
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
    </>
  );
}

function ArmyCards({ game: { players, state, status } }: { game: GeneralsGame }) {
  const sizeOf = (side: number) => state.pieces.filter((piece) => piece.side === side).length;
  return (
    <div className="army-cards">
      {players.map(({ side, name }) => (
        <div
          key={side}
          data-army={side}
          data-turn={(status === 'active' && state.turn === side) || undefined}
        >
          <strong>{name}</strong>
          <span>{state.ready[side] ? `${sizeOf(side)} pieces` : 'Deploying'}</span>
        </div>
      ))}
    </div>
  );
}

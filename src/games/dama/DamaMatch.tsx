/*
 * Shows one open game of dama or damath with its board, toolbar, move record, chat and replay
 * slider. Actions on the game leave through sync.submit, and the next position arrives as a new
 * game prop. The component's own state is the replay step being looked at: while it is set, the
 * pieces come from state.replay and moving is barred. A pending operation or submission holds back
 * the player's moves as well as the request for the bot's move.
 */
import { type ReactNode, useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { clocksWait } from '../table/clocksWait';
import { MatchLayout } from '../table/MatchLayout';
import { MatchToolbar, type PageActions } from '../table/MatchToolbar';
import { ResignButton } from '../table/ResignButton';
import { PlayerChat } from '../table/room/MatchChat';
import { useBotTurn } from '../table/useBotTurn';
import { useMoment } from '../table/useMoment';
import { useNewestInSight } from '../table/useNewestInSight';
import type { useOpenGame } from '../table/useOpenGame';
import type { DamaGame, DamaKind } from './api';
import { DamaBoard } from './DamaBoard';
import { damaStatus, formatMatchClock, moveLine, titles } from './texts';
import './DamaMatch.css';

type Props = PageActions & {
  kind: DamaKind;
  game: DamaGame;
  /**
   * Taken from the hook's return type, so the prop follows the hook when its sync object changes.
   */
  sync: ReturnType<typeof useOpenGame<DamaGame>>['sync'];
  busy: boolean;
  messages: ReactNode;
  /** Takes the free seat of a room that was opened from the list. */
  onJoin: () => void;
};

export function DamaMatch({ kind, game, sync, busy, messages, onJoin, ...actions }: Props) {
  const { code, status, state, my_side, version, bot } = game;
  /** The position looked at; null for the live board. */
  const [step, setStep] = useState<number | null>(null);
  // Covers both the page's own operation, such as joining, and an action already submitted for
  // this game.
  const isPending = busy || sync.pending !== null;
  // Someone without a seat has my_side null, which matches no numbered turn, so an onlooker does
  // not get to move.
  const isOwnTurn = !isPending && status === 'active' && state.turn === my_side;
  // The replay holds the starting position and one more for each move: three moves give four
  // entries and a last step of 3. The Math.max keeps an empty replay at 0 instead of -1. Before
  // the first move the last step is 0, so lookAt(0) yields null and the board stays live.
  const lastStep = Math.max(0, state.replay.length - 1);
  /** At its end, the player is back in the game. */
  const lookAt = (target: number) => setStep(target < lastStep ? target : null);
  // The bot plays side 1, and a seated player's page asks the server for its move. Without the
  // my_side check, onlookers would ask too; without the isPending check, a second request could go
  // out before the first is answered.
  useBotTurn({
    isDue: bot === true && my_side !== null && status === 'active' && state.turn === 1 && !isPending,
    version,
    wait: 700,
    ask: () => sync.submit({ action: 'bot' }),
  });

  // Stays null until the first move, because the list is rendered only when there are moves.
  const record = useRef<HTMLOListElement>(null);
  useNewestInSight(record, state.moves.length);

  // Step n shows the position after n moves, so its last move is moves[n - 1]. At step 0 the index
  // is -1 and nothing is marked; on the live board with five moves it is 4. A step missing from
  // the replay gives an empty board. In a finished game the status line keeps showing the result
  // even while an earlier position is on view.
  const board = (
    <>
      <Players kind={kind} game={game} />
      <p className="match-line" aria-live="polite">
        {step === null || status === 'finished'
          ? damaStatus(game, isOwnTurn)
          : 'An earlier position. “Live board” leads back to the game.'}
      </p>
      {kind === 'damath' &&
        status === 'active' &&
        (state.started_at ? (
          <MatchClock since={state.started_at} />
        ) : (
          <p className="match-line">{clocksWait(game.awaits)}</p>
        ))}
      <DamaBoard
        kind={kind}
        game={game}
        pieces={step === null ? state.pieces : (state.replay[step]?.pieces ?? [])}
        last={state.moves[(step ?? state.moves.length) - 1]}
        mayMove={isOwnTurn && step === null}
        onMove={(from, to) => sync.submit({ action: 'move', from, to })}
      />
      <MatchToolbar
        back="Lobby"
        title={`${titles[kind]} · ${code}`}
        status={status}
        isPending={isPending}
        {...actions}
      >
        {my_side === null && status === 'waiting' && (
          <Button size="sm" variant="primary" disabled={isPending} onClick={onJoin}>
            Join this room
          </Button>
        )}
        {my_side !== null && status === 'active' && (
          <ResignButton isPending={isPending} onResign={() => sync.submit({ action: 'resign' })} />
        )}
      </MatchToolbar>
    </>
  );
  // With three moves the slider runs from 0 to 3, and dragging it to 3 returns to the live board.
  // Live is kept as null rather than as a number so that the board follows new moves, while a
  // chosen earlier step stays where it is.
  return (
    <MatchLayout board={board}>
      {messages}
      <Card title="Move record">
        {state.moves.length === 0 ? (
          <p>No moves yet.</p>
        ) : (
          <ol className="dama-moves" ref={record}>
            {state.moves.map((move, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
              <li key={index}>{moveLine(game, move)}</li>
            ))}
          </ol>
        )}
      </Card>
      <PlayerChat kind={kind} game={game} />
      <Card title="Replay">
        <input
          type="range"
          aria-label="Replay position"
          min={0}
          max={lastStep}
          value={step ?? lastStep}
          onChange={({ target }) => lookAt(Number(target.value))}
        />
        <div className="game-setup__buttons">
          <Button size="sm" onClick={() => lookAt(0)}>
            Start
          </Button>
          <Button size="sm" onClick={() => setStep(null)}>
            Live board
          </Button>
        </div>
      </Card>
    </MatchLayout>
  );
}

function Players({ kind, game }: { kind: DamaKind; game: DamaGame }) {
  const { players, state, status } = game;
  // Damath is measured by its scores, with 0 for a side that has none; dama is measured by the
  // pieces left on the live board, whatever replay step is shown.
  const standingOf = (side: number) =>
    kind === 'damath'
      ? `${state.scores[side] ?? 0} points`
      : `${state.pieces.filter((piece) => piece.side === side).length} pieces`;
  // The `|| undefined` makes React leave the attribute out. A plain false would be written as
  // data-turn="false" and still match a selector that tests for its presence.
  return (
    <div className="army-cards">
      {players.map(({ side, name }) => (
        <div key={side} data-turn={(status === 'active' && state.turn === side) || undefined}>
          <strong>{name}</strong>
          <span>{standingOf(side)}</span>
        </div>
      ))}
    </div>
  );
}

/**
 * A component of its own, so the renders that useMoment causes stay within this line and do not
 * redraw the board and the record.
 */
function MatchClock({ since }: { since: string }) {
  const moment = useMoment(true);
  return (
    <p className="match-line">
      Match {formatMatchClock(since, moment)} · One minute per ordinary turn; captures exempt
    </p>
  );
}

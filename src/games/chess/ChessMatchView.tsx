/*
 * Shows an open chess game with a bar for each player, the board, a status line and the buttons
 * that fit the situation. It serves both matches with a room code and games without one, and the
 * former have drawing offers and a question before resigning. Moves go to the open game, other
 * actions to the callbacks. Whether anything may be done follows from the game's status, the
 * viewer's color and whether a request is under way.
 */
import { copyText } from '@/app/copyText';
import { Button } from '@/app/ui/Button';
import { printGameRecord } from '../print/PrintedGameRecord';
import { sideToMove } from '../rules/chess/position';
import { clocksWait } from '../table/clocksWait';
import { ResignButton } from '../table/ResignButton';
import type { ChessColor } from '../table/types';
import { useMoment } from '../table/useMoment';
import { ChessBoard } from './ChessBoard';
import { chessStatus, formatChessClock, secondsLeft } from './texts';
import type { OpenChessGame } from './useChessGame';
import './ChessMatchView.css';

type Props = {
  open: OpenChessGame;
  tier: number;
  busy: boolean;
  fullscreen: boolean;
  onFullscreen: () => void;
  onAct: (type: 'resign' | 'offer_draw' | 'accept_draw') => void;
  onNotice: (text: string) => void;
  onLeave: () => void;
};

export function ChessMatchView(props: Props) {
  const { open, tier, busy, fullscreen, onFullscreen, onAct, onNotice, onLeave } = props;
  const { game, sync, isFlipped } = open;
  // Called before the early return because hooks must run on each render. Its condition holds only
  // for an active game with clocks, as an untimed one has no seconds to count.
  const moment = useMoment(game?.status === 'active' && game.clocks.w !== null);
  const isPending = sync.pending !== null;
  if (!game) return null;
  // The room code tells the two kinds apart. Where this is null, drawing offers and the copy
  // button are left out and resigning takes effect without a question.
  const match = 'code' in game ? game : null;
  // An untimed game has null clocks and so never speaks of waiting clocks.
  const wait = game.clocks.w === null ? '' : clocksWait(match?.awaits);
  // Someone without a color is only watching and gets neither moves nor resigning.
  const isRunning = game.status === 'active' && game.my_color !== null;
  // A move under way blocks the next one, so two moves cannot be sent from the same position.
  const canMove = isRunning && sideToMove(game.fen) === game.my_color && !busy && !isPending;

  const bar = (color: ChessColor) => {
    // While the clocks wait, or without an online match, no starting time is passed on for the
    // calculation.
    const since = match && !wait ? match.cached_at : undefined;
    const left = secondsLeft(game, color, since, moment);
    const name = game.players.find((player) => player.color === color)?.name ?? 'Waiting for opponent';
    // The turn attribute is undefined rather than false when it does not apply, so React leaves it
    // out and a style that tests for its presence does not match.
    return (
      <div
        className="chess-player"
        data-turn={(game.status === 'active' && sideToMove(game.fen) === color) || undefined}
      >
        <strong>{name}</strong>
        <span>{left === null ? '∞' : formatChessClock(left)}</span>
      </div>
    );
  };

  async function copyCode(code: string) {
    // The notice comes after the copying, so a copy that throws is not reported as done.
    await copyText(code);
    onNotice(`Room code ${code} copied.`);
  }

  return (
    <>
      {bar(isFlipped ? 'w' : 'b')}
      <ChessBoard game={game} isFlipped={isFlipped} canMove={canMove} tier={tier} onMove={open.play} />
      {bar(isFlipped ? 'b' : 'w')}
      <p className="match-line" aria-live="polite">
        {chessStatus(game)}
        {wait && ` · ${wait}`}
        {isRunning && match?.draw_offer === game.my_color && ' · You have offered a draw'}
      </p>
      <div className="match-buttons">
        <Button size="sm" onClick={open.flip}>
          Flip board
        </Button>
        <Button size="sm" onClick={onFullscreen}>
          {fullscreen ? 'Exit full screen' : 'Full screen'}
        </Button>
        {match && (
          <Button size="sm" title="Copy room code" onClick={() => void copyCode(match.code)}>
            {match.code}
          </Button>
        )}
        {isRunning && match && (
          <ResignButton isPending={busy || isPending} onResign={() => onAct('resign')} />
        )}
        {isRunning && !match && (
          <Button size="sm" onClick={() => onAct('resign')}>
            Resign
          </Button>
        )}
        {isRunning &&
          match &&
          (match.draw_offer && match.draw_offer !== match.my_color ? (
            <Button
              size="sm"
              variant="primary"
              disabled={busy || isPending}
              onClick={() => onAct('accept_draw')}
            >
              Accept draw
            </Button>
          ) : (
            <Button
              size="sm"
              disabled={busy || isPending || match.draw_offer !== null}
              onClick={() => onAct('offer_draw')}
            >
              Offer draw
            </Button>
          ))}
        <Button size="sm" onClick={() => void printGameRecord()}>
          Print record
        </Button>
        <Button size="sm" disabled={isPending} onClick={onLeave}>
          Back to lobby
        </Button>
      </div>
    </>
  );
}

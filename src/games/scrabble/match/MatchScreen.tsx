/*
 * Shows the open game in one of two forms: an online room that still waits gets its votes and
 * waiting room, and any other game gets the table with board, tray and side panels. The blank
 * dialog, the pause and the printed record go with both. `MatchScreen` takes the game from the
 * store and hands it down as a prop, so what lies below needn't reckon with null.
 */
import { useRef } from 'react';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { scrabbleBoardStyle } from '../../rules/scrabble/levels';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { keepAtTop } from '../../table/keepAtTop';
import { LandscapeHint } from '../../table/page/LandscapeHint';
import { RoomVotesPanel } from '../../table/room/RoomVotesPanel';
import { PauseOverlay } from '../guard/PauseOverlay';
import { ScrabbleClocks } from '../info/ScrabbleClocks';
import { WaitingRoom } from '../lobby/WaitingRoom';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice } from '../state';
import { BlankDialog } from './BlankDialog';
import { boardColors, styleLevel } from './look';
import { type GameView, MatchHeader } from './MatchHeader';
import { useBoardRotation } from './rotation';
import { ScoreStrip, TeamTotals } from './ScoreStrip';
import { ScrabbleBoard } from './ScrabbleBoard';
import { ScrabbleRecord } from './ScrabbleRecord';
import { SidePanels } from './SidePanels';
import { Tray } from './Tray';
import { useSharedDraft } from './useSharedDraft';
import { useTileDrag } from './useTileDrag';
import './MatchScreen.css';

/** The open game, practice or online. */
export function MatchScreen({ view }: { view: GameView }) {
  const { user } = useAuth();
  const game = useScrabbleState((state) => state.game);
  const level = useScrabbleState(styleLevel);
  // Stands above the early return on purpose: React needs the same hooks on each drawing, also on
  // the one where the game has just been closed.
  useSharedDraft();
  if (!game) return null;
  // Also chooses the key below. When the status leaves 'waiting', the key turns from 'room' to
  // 'match' and React builds everything inside anew, so local state such as the header's open top
  // scores is lost.
  const isRoom = !isPractice(game) && game.status === 'waiting';
  return (
    // Its start opens the match anew, at the top.
    <div
      className="scrabble-match"
      key={isRoom ? 'room' : 'match'}
      ref={keepAtTop}
      style={boardColors(level)}
    >
      {isRoom ? (
        <>
          <MatchHeader game={game} view={view} />
          <RoomVotesPanel kind="scrabble" game={game} />
          <WaitingRoom game={game} />
        </>
      ) : (
        <Table game={game} level={level} view={view} />
      )}
      <BlankDialog />
      <PauseOverlay pause={game.pause} />
      {user && <ScrabbleRecord game={game} user={user} />}
    </div>
  );
}

/** Board, rack and buttons are in sight together; what else there is to read has its own place to scroll. */
function Table({ game, level, view }: { game: ScrabbleGame; level: number; view: GameView }) {
  const scrabble = useScrabble();
  const isReviewing = useScrabbleState((state) => state.isReviewing);
  // This element is inert during a pause, which keeps clicks and focus out of the board, the tray
  // and the side panels alike. `PauseOverlay` is drawn outside it and so stays usable.
  const screen = useRef<HTMLDivElement>(null);
  // Board and tray share this one object; with one each, neither would know of a drag begun in the
  // other.
  const drag = useTileDrag(scrabble, screen);
  // `get` reads the id without subscribing, so a change of it wouldn't draw the table anew by
  // itself.
  const [rotation, turnBoard] = useBoardRotation(scrabble.get().userId);
  // These two are only worded in the caption beside the board; the colours come from `boardColors`
  // on the element around the table.
  const { tile, board } = scrabbleBoardStyle(level);
  return (
    <div className="scrabble-table" ref={screen} inert={Boolean(game.pause)}>
      <div className="scrabble-table__play" data-over={game.status === 'finished' || undefined}>
        <MatchHeader game={game} view={view} />
        <div className="scrabble-table__players">
          <ScrabbleClocks game={game} reviewing={isReviewing} />
          <TeamTotals game={game} />
          <ScoreStrip game={game} />
        </div>
        <div className="scrabble-table__board">
          <ScrabbleBoard drag={drag} rotation={rotation} />
        </div>
        {game.status === 'active' && <Tray drag={drag} />}
      </div>
      <div className="scrabble-table__side">
        {!isPractice(game) && <RoomVotesPanel kind="scrabble" game={game} />}
        <LandscapeHint />
        <div className="scrabble-table__style">
          <Button size="sm" onClick={turnBoard}>
            Rotate board
          </Button>
          <small>
            Level {level} · {tile} tiles · {board} board
          </small>
        </div>
        <SidePanels game={game} />
      </div>
    </div>
  );
}

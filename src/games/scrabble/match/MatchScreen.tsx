import { useRef } from 'react';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { scrabbleBoardStyle } from '../../rules/scrabble/levels';
import { LandscapeHint } from '../../table/page/LandscapeHint';
import { RoomVotesPanel } from '../../table/room/RoomVotesPanel';
import { PauseOverlay } from '../guard/PauseOverlay';
import { ScrabbleClocks } from '../info/ScrabbleClocks';
import { WaitingRoom } from '../lobby/WaitingRoom';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice } from '../state';
import { BlankDialog } from './BlankDialog';
import { boardColors, styleLevel } from './look';
import { MatchHeader } from './MatchHeader';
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
export function MatchScreen() {
  const scrabble = useScrabble();
  const { user } = useAuth();
  const game = useScrabbleState((state) => state.game);
  const isReviewing = useScrabbleState((state) => state.isReviewing);
  const level = useScrabbleState(styleLevel);
  const screen = useRef<HTMLElement>(null);
  const drag = useTileDrag(scrabble, screen);
  const [rotation, turnBoard] = useBoardRotation(scrabble.get().userId);
  useSharedDraft();
  if (!game) return null;
  const { tile, board } = scrabbleBoardStyle(level);
  const isWaiting = game.status === 'waiting';
  return (
    <main className="scrabble-match" style={boardColors(level)} ref={screen}>
      <MatchHeader game={game} />
      <LandscapeHint />
      {!isPractice(game) && <RoomVotesPanel kind="scrabble" game={game} />}
      {isWaiting && !isPractice(game) ? (
        <WaitingRoom game={game} />
      ) : (
        <div className="scrabble-match__table">
          <div className="scrabble-match__board">
            <ScrabbleBoard drag={drag} rotation={rotation} />
          </div>
          <div className="scrabble-match__play">
            <ScrabbleClocks game={game} reviewing={isReviewing} />
            <TeamTotals game={game} />
            <ScoreStrip game={game} />
            {game.status === 'active' && <Tray drag={drag} />}
          </div>
          <div className="scrabble-match__side">
            <div className="scrabble-match__style">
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
      )}
      <BlankDialog />
      <PauseOverlay game={game} />
      {user && <ScrabbleRecord game={game} user={user} />}
    </main>
  );
}

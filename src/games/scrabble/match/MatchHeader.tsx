/*
 * Draws the head of a match: what kind of game it is, how it stands, and the buttons for screen,
 * sound, chat, top scores and leaving. The game comes in as a prop, while status, mode and bag
 * count are worked out from the store by selectors. Resign, chat and the pending vote only set
 * flags in the store. The leave button closes the game itself only if `isFreeToGo` allows it.
 */
import { LogOut, Maximize2, MessageSquare, Minimize2, Music, Trophy, VolumeX } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import type { useGameFullscreen } from '../../table/page/useGameFullscreen';
import { closeScrabbleGame } from '../closeGame';
import { isFreeToGo, leaveLabel } from '../guard/leaving';
import { scrabbleResultText } from '../info/resultText';
import { ScrabbleLeaderboard } from '../info/ScrabbleLeaderboard';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { setMusicEnabled } from '../sounds/music';
import { isPractice, mySeat, playerAt } from '../state';
import { useUnreadPlayers } from '../watch/useUnread';
import { bagCount, botThinks, modeLine, statusLine } from './turn';
import './MatchHeader.css';

/**
 * Looked up by `finish_reason` and put right after the result text, hence the leading separator. A
 * reason that isn't listed adds nothing.
 */
const endings: Record<string, string> = {
  resignation: ' · by resignation',
  vote_end: ' · by player vote',
  abandoned: ' · after 30 minutes inactive',
};

/**
 * Feeds only the number shown below: one loss leaves 2, and four losses still show 0 instead of
 * -1.
 */
const allowedSwitches = 3;

/** Whether the page fills the screen. */
export type GameView = Pick<ReturnType<typeof useGameFullscreen>, 'fullscreen' | 'toggleFullscreen'>;

export function MatchHeader({ game, view }: { game: ScrabbleGame; view: GameView }) {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  // Compared with `botThinks` further down, so exactly that text brings the moving dots.
  const status = useScrabbleState(statusLine);
  const mode = useScrabbleState(modeLine);
  const bag = useScrabbleState(bagCount);
  // These are the lobby's own figures, which `refreshScrabbleLobby` goes on reading beside an open
  // game.
  const stats = useScrabbleState(({ lobby }) => lobby.stats);
  const isMusicOn = useScrabbleState((state) => state.isMusicOn);
  // Called for practice too, because React needs the same hooks on each drawing; the count is
  // shown only for an online game.
  const unread = useUnreadPlayers(game);
  // Kept in the component, so the panel is closed again whenever the header is mounted anew, as
  // when a waiting room turns into a match.
  const [showsTop, setShowsTop] = useState(false);
  // Null in practice, which takes away the room code, watchers, chat and vote in one go.
  const online = isPractice(game) ? null : game;
  const vote = online?.resignation_vote;
  const isRunning = game.status === 'active';
  // Steers three buttons. If the player isn't free to go, a running game offers Resign, a pending
  // vote can be brought back, and the last button sets `isLeaving` instead of closing at once.
  const mayGo = isFreeToGo(game);
  // A missing seat or count is taken as no loss, so the full three are shown.
  const losses = playerAt(game, mySeat(game))?.focus_losses ?? 0;

  return (
    <header className="scrabble-header" data-print="hide">
      <div>
        <small>{online ? `Room ${online.code}` : 'Solo practice'}</small>
        <h1>{game.status === 'finished' ? 'Game result' : 'Scrabble match'}</h1>
      </div>
      <div className="scrabble-header__state">
        <p>
          <strong role="status">
            {status}
            {status === botThinks && <span className="thinking-dots" aria-hidden="true" />}
          </strong>
          <span>{mode}</span>
        </p>
        <p>
          {game.status === 'finished' && (
            <strong>
              {scrabbleResultText(game)}
              {endings[game.finish_reason ?? ''] ?? ''}
            </strong>
          )}
          {game.status !== 'waiting' && <span>▣ {bag} tiles left</span>}
          {isRunning && <span>{Math.max(0, allowedSwitches - losses)} tab changes remaining</span>}
          {isRunning && online && <span>{online.watchers_count ?? 0} live watchers</span>}
        </p>
      </div>
      <div className="scrabble-header__buttons">
        {isRunning && !mayGo && (
          <Button
            size="sm"
            className="scrabble-header__resign"
            disabled={busy}
            onClick={() => scrabble.set({ isLeaving: true })}
          >
            Resign
          </Button>
        )}
        <IconButton
          icon={view.fullscreen ? Minimize2 : Maximize2}
          label={view.fullscreen ? 'Exit full screen' : 'Full screen'}
          onClick={() => void view.toggleFullscreen()}
        />
        <IconButton
          icon={isMusicOn ? Music : VolumeX}
          label={isMusicOn ? 'Mute game music and sounds' : 'Turn on game music and sounds'}
          title={isMusicOn ? 'Music and sounds on' : 'Music and sounds off'}
          onClick={() => {
            // The player of the sounds and the store get the same value. The icon follows the
            // store, so with only one of them told, it would contradict what is heard.
            setMusicEnabled(!isMusicOn);
            scrabble.set({ isMusicOn: !isMusicOn });
          }}
        />
        {online && (
          <Button
            size="sm"
            icon={MessageSquare}
            aria-label={unread > 0 ? `Player chat, ${unread} unread messages` : 'Player chat'}
            onClick={() => scrabble.set({ isChatting: true })}
          >
            {unread > 0 && unread}
          </Button>
        )}
        <IconButton
          icon={Trophy}
          label="Top scores"
          aria-pressed={showsTop}
          onClick={() => setShowsTop(!showsTop)}
        />
        {vote && !mayGo && (
          <Button size="sm" onClick={() => scrabble.set({ isVoteHidden: false })}>
            Vote pending · {vote.votes_received}/{vote.eligible_seats.length}
          </Button>
        )}
        <Button
          size="sm"
          icon={LogOut}
          onClick={() => (mayGo ? void closeScrabbleGame(scrabble) : scrabble.set({ isLeaving: true }))}
        >
          {leaveLabel(game)}
        </Button>
      </div>
      {showsTop && (
        <section className="scrabble-header__top">
          <h2>Top scores · {online?.turn_minutes ? `${online.turn_minutes} minute timed` : 'Classic'}</h2>
          <ScrabbleLeaderboard stats={stats} compact />
        </section>
      )}
    </header>
  );
}

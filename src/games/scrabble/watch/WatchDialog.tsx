/*
 * Shows a match to a spectator: the live board while it is active, and a replay to step through
 * once it is not. WatchDialog keeps the match in the store current and mounts Watched only while
 * there is one. Watched takes the board and the moves as they are from a live match, but derives
 * them from the replay step otherwise. Squares and word chips hand their word to studyWatched.
 * Closing sets the watched match to null, which also ends the polling.
 */
import { MessageSquare, Trophy, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { premiumAt, squareCount } from '../../rules/scrabble/board';
import { moveWordList } from '../../rules/scrabble/moves';
import { wordsThroughSquare } from '../../rules/scrabble/play';
import { boardFromMoves } from '../../rules/scrabble/practice';
import { type WatchedScrabble, writeScrabble } from '../api';
import { scrabbleResultText } from '../info/resultText';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { boardColors, styleLevel } from '../match/look';
import { useBoardRotation } from '../match/rotation';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { playerAt } from '../state';
import { ScrabbleWordChip } from '../words/ScrabbleWordChip';
import { ChatMessages } from './ChatMessages';
import { useUnread } from './useUnread';
import { showWatched, studyWatched, useWatching } from './watching';
import '../match/ScrabbleBoard.css';
import './WatchDialog.css';

export function WatchDialog() {
  // Called before anything depends on the match, as hooks must run in each render; without a match
  // it sets no timer.
  useWatching();
  const watched = useScrabbleState((state) => state.watched);
  // The key mounts the view anew for another match, so the replay step and the open chat are not
  // carried over from the one before.
  return watched && <Watched key={watched.id} game={watched} />;
}

/**
 * The squares row by row, 15 to a row: index 17 is row 2, column 3, as the labels below work it
 * out.
 */
const squares = Array.from({ length: squareCount }, (_, index) => index);

/**
 * Keeps only what belongs to the view, such as the replay step and whether the chat is open. The
 * match itself is replaced as a whole with each accepted answer, so nothing taken from it is
 * copied into state.
 */
function Watched({ game }: { game: WatchedScrabble }) {
  const scrabble = useScrabble();
  const level = useScrabbleState(styleLevel);
  const [rotation, turnBoard] = useBoardRotation(scrabble.get().userId);
  const { status, moves, players, watchers_count = 0, spectator_messages = [] } = game;
  const isLive = status === 'active';
  // How many moves the replay has played: 0 is the start and moves.length the last position, where
  // a finished match opens. While the match is live the value is not shown.
  const [step, setStep] = useState(isLive ? 0 : moves.length);
  const [isChatting, setIsChatting] = useState(false);
  // Messages count as read while the chat section is open, so the number beside the button
  // disappears then.
  const unread = useUnread('spectators', game.id, spectator_messages, isChatting);

  // A match that ends while it is watched shows its last position.
  useEffect(() => {
    // A match that ends after 24 moves goes from step 0 to 24 here. Stepping back later is not
    // undone, because the effect runs again only when the status or the number of moves changes.
    if (!isLive) setStep(moves.length);
  }, [isLive, moves.length]);

  // A live match brings its own board. For a replay it is worked out from the moves and the step,
  // so it changes together with the word history below.
  const board = isLive ? game.board : boardFromMoves(moves, step);
  // At step 3 these are the first three moves and `current` is the third. At step 0 the list is
  // empty and `current` is undefined, which is shown as the start of the game.
  const shown = isLive ? moves : moves.slice(0, step);
  const current = shown.at(-1);
  // A move names only its seat. playerAt takes the place in the list for a player without a seat
  // number, and a seat that matches nobody is called "Player".
  const nameAt = (seat: number) => playerAt(game, seat)?.name ?? 'Player';

  return (
    <ModalDialog
      open
      size="lg"
      eyebrow={isLive ? 'LIVE SCHOOL MATCH' : 'MATCH REPLAY'}
      title={`Room ${game.code}`}
      onClose={() => scrabble.set({ watched: null })}
    >
      <div className="scrabble-watch" style={boardColors(level)}>
        <ul className="scrabble-watch__scores">
          {players.map((player, place) => (
            <li
              key={player.seat ?? place}
              data-turn={(isLive && (player.seat ?? place) === game.turn) || undefined}
            >
              <ScrabblePhoto id={player.user_id} name={player.name} /> {player.name} <b>{player.score}</b>
            </li>
          ))}
        </ul>
        {!isLive && (
          <p>
            <Trophy size={16} aria-hidden /> {scrabbleResultText(game)}
          </p>
        )}
        <div className="game-setup__buttons">
          <Button size="sm" aria-label="Rotate board 90 degrees clockwise" onClick={turnBoard}>
            Rotate board
          </Button>
          <span>{counted(watchers_count, 'live watcher')}</span>
          <Button size="sm" icon={MessageSquare} onClick={() => setIsChatting(!isChatting)}>
            Spectator chat{unread > 0 && ` ${unread}`}
          </Button>
        </div>
        {isChatting && (
          <section aria-label="Spectator chat">
            <div className="scrabble-watch__chat">
              <h3>Spectator chat</h3>
              <IconButton icon={X} label="Close spectator chat" onClick={() => setIsChatting(false)} />
            </div>
            <ChatMessages
              messages={spectator_messages}
              empty="No spectator messages yet."
              field={
                game.can_chat
                  ? {
                      label: 'Spectator message',
                      placeholder: 'Message other spectators',
                      // The write answers with a watched match. It goes through showWatched, so an
                      // answer that arrives after the dialog was closed, or with fewer moves than
                      // are shown, is dropped. A failure passes on to ChatMessages, which reports
                      // it and keeps the text.
                      onSend: async (body) =>
                        showWatched(scrabble, await writeScrabble(`watch/${game.id}/messages`, { body })),
                    }
                  : undefined
              }
            />
          </section>
        )}
        <div
          className="scrabble-board"
          style={{ '--turns': rotation }}
          data-turned={rotation > 0 || undefined}
        >
          {squares.map((index) => {
            // Without a tile the button is disabled and has no label for studying. With one, a
            // click studies the first word found through the square, and does nothing if there is
            // none; a tile without a value shows 0.
            const tile = board[index];
            // The markup below asks for the tile first, so a covered square shows its letter,
            // while data-premium still names the premium beneath it.
            const premium = premiumAt(index) ?? '';
            return (
              <button
                key={index}
                type="button"
                className="scrabble-square"
                data-kind={tile ? 'board' : 'empty'}
                data-premium={premium || undefined}
                disabled={!tile}
                aria-label={
                  tile && `Study word at row ${Math.floor(index / 15) + 1}, column ${(index % 15) + 1}`
                }
                onClick={() => studyWatched(scrabble, wordsThroughSquare(board, index)[0])}
              >
                <span>
                  {tile ? tile.letter : premium === 'START' ? '★' : premium}
                  {tile && <sub>{tile.value ?? 0}</sub>}
                </span>
              </button>
            );
          })}
        </div>
        {isLive ? (
          <p>
            <strong>● Live</strong> The board refreshes every four seconds.
          </p>
        ) : (
          <>
            <div className="game-setup__buttons">
              <Button size="sm" disabled={step === 0} onClick={() => setStep(step - 1)}>
                Previous
              </Button>
              <input
                type="range"
                aria-label="Replay turn"
                min={0}
                max={moves.length}
                value={step}
                onChange={({ target }) => setStep(Number(target.value))}
              />
              <span>
                Turn {step} of {moves.length}
              </span>
              <Button size="sm" disabled={step >= moves.length} onClick={() => setStep(step + 1)}>
                Next
              </Button>
            </div>
            <p>
              {current
                ? `${nameAt(current.seat)} · ${current.type} · +${current.points ?? 0}`
                : 'Start of game'}
            </p>
          </>
        )}
        <h3>Word history</h3>
        <ol className="scrabble-watch__words">
          {shown
            .filter(({ type }) => type === 'play')
            .map((move) => (
              <li key={move.id}>
                {nameAt(move.seat)} · +{move.points}{' '}
                {moveWordList(move).map((item) => (
                  <ScrabbleWordChip
                    key={item.cells?.join() ?? item.word}
                    item={item}
                    onClick={() => studyWatched(scrabble, item.word, move)}
                  />
                ))}
              </li>
            ))}
        </ol>
      </div>
    </ModalDialog>
  );
}

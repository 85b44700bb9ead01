/*
 * Builds the panels beside the board: the move history with a print button, the player's other
 * unfinished matches, and the bonus squares that are still uncovered. The game arrives as a prop
 * and feeds history and bonuses, while the other matches are read from the lobby in the shared
 * store. Clicks are handed on to the store or to studyMove, so the panels keep no state of their
 * own.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { printGameRecord } from '../../print/PrintedGameRecord';
import { bonusCounts } from '../../rules/scrabble/board';
import { moveWordList } from '../../rules/scrabble/moves';
import type { ScrabbleGame, ScrabbleMove } from '../../rules/scrabble/types';
import { GameRow, GameRows } from '../../table/GameRow';
import { studyMove } from '../review/study';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice, playerAt } from '../state';
import { ScrabbleWordChip } from '../words/ScrabbleWordChip';
import { SeatPortrait } from './SeatPortrait';
import './SidePanels.css';

/**
 * A type without an entry is shown under its raw name by MoveHistory, so a new move type appears
 * even before it gets a text here.
 */
const names: Partial<Record<ScrabbleMove['type'], string>> = {
  resign: 'Resigned',
  timeout: 'Turn timed out',
};

/** What has been played, and what the board still offers. */
export function SidePanels({ game }: { game: ScrabbleGame }) {
  return (
    <>
      <MoveHistory game={game} />
      {!isPractice(game) && <OtherMatches current={game.id} />}
      <Card title="Board bonuses">
        <p>Uncovered squares still available</p>
        <ul className="board-bonuses">
          {bonusCounts(game.board).map(({ kind, caption, available, total }) => (
            <li key={kind} aria-label={`${caption}: ${available} of ${total} available`}>
              <b data-premium={kind}>{kind === 'START' ? '★' : kind}</b> {caption}
              <span>
                {available} / {total} left
              </span>
            </li>
          ))}
        </ul>
      </Card>
    </>
  );
}

/**
 * Moves come newest first, so the key counts from the far end: with 5 moves the newest has key 5
 * and the first has key 1, which it keeps when a sixth move pushes it down. Absent or zero points
 * show as a dash, not as +0.
 */
function MoveHistory({ game }: { game: ScrabbleGame }) {
  const scrabble = useScrabble();
  return (
    <Card
      title="Move history"
      actions={
        <Button size="sm" onClick={() => void scrabble.printing(printGameRecord)}>
          Print words
        </Button>
      }
    >
      {game.moves.length === 0 && <p>No moves yet.</p>}
      <ol className="word-history">
        {game.moves.map((move, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: counted from the first move, whose place stays
          <li key={game.moves.length - index}>
            <SeatPortrait game={game} seat={move.seat} />
            <span>
              <strong>{playerAt(game, move.seat)?.name ?? 'Player'}</strong> {names[move.type] ?? move.type}
            </span>
            <b>{move.points ? `+${move.points}` : '—'}</b>
            <div>
              {moveWordList(move).map((item) => (
                <ScrabbleWordChip
                  key={item.cells?.join() ?? item.word}
                  item={item}
                  onClick={() => studyMove(scrabble, move, item.word)}
                />
              ))}
            </div>
          </li>
        ))}
      </ol>
    </Card>
  );
}

function OtherMatches({ current }: { current: number }) {
  const scrabble = useScrabble();
  // The selector returns the store's own array and the filtering follows outside it, because a
  // filter inside would produce a new array on each call.
  const games = useScrabbleState(({ lobby }) => lobby.games);
  const others = games.filter(({ id, status }) => id !== current && status !== 'finished');
  // Without another match the whole card is left out. Matches that still wait for players do
  // count, as only finished ones are dropped.
  if (others.length === 0) return null;
  return (
    <Card title="Other matches">
      <GameRows>
        {others.map(({ id, code, your_turn, players }) => (
          <GameRow
            key={id}
            title={your_turn ? `${code} · Your turn` : code}
            detail={players.join(', ')}
            onOpen={() => void scrabble.openMatch(id)}
          />
        ))}
      </GameRows>
    </Card>
  );
}

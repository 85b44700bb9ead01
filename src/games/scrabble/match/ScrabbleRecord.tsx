/*
 * Turns a game into the rows and headings of the printed record, for practice as well as online
 * games.
 */
import type { AuthUser } from '@/app/session/types';
import { PrintedGameRecord } from '../../print/PrintedGameRecord';
import { schoolOf } from '../../print/schoolOf';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { scrabbleResultText } from '../info/resultText';
import { isPractice, playerAt } from '../state';

/**
 * `toReversed` works on a copy, so the game's own moves keep their order. Points of 0 are printed
 * as '0 points'; only missing ones give way to the move's type.
 */
export const ScrabbleRecord = ({ game, user }: { game: ScrabbleGame; user: AuthUser }) => (
  <PrintedGameRecord
    title="Scrabble"
    school={schoolOf(user)}
    room={isPractice(game) ? `Practice ${game.id}` : game.code}
    players={game.players.map(({ name }) => name)}
    status={game.status}
    result={scrabbleResultText(game)}
    rows={game.moves.toReversed().map(({ seat, words, type, points }) => ({
      player: playerAt(game, seat)?.name ?? `Seat ${seat + 1}`,
      move: words || type || 'Move',
      detail: points === undefined || points === null ? type : `${points} points`,
    }))}
  />
);

/*
 * Turns the open game into rows for the printed record, one for each move. Online games are headed
 * by their room code, practice games by their id, and the result stays blank until the game is
 * finished.
 */
import type { AuthUser } from '@/app/session/types';
import { PrintedGameRecord } from '../print/PrintedGameRecord';
import { schoolOf } from '../print/schoolOf';
import { chessPieceNames, movedPiece } from './pieces';
import { colorNames, resultText } from './texts';
import type { OpenChessGame } from './useChessGame';

/** The game on the screen, as its paper has it. */
export function ChessRecord({ game, user }: { game: NonNullable<OpenChessGame['game']>; user: AuthUser }) {
  // Takes the piece from the move's text: "Nf3" from g1 gives "knight · g1 → f3", and "e4" from e2
  // gives "Pawn · e2 → e4".
  const pieceOf = (san: string) => {
    const kind = movedPiece(san);
    return kind === 'p' ? 'Pawn' : chessPieceNames[kind];
  };
  return (
    <PrintedGameRecord
      title="Chess"
      school={schoolOf(user)}
      room={'code' in game ? game.code : `Practice ${game.id}`}
      players={game.players.map(({ name }) => name)}
      status={game.status}
      result={game.status === 'finished' ? resultText(game) : ''}
      rows={game.moves.map(({ color, san, from, to }) => ({
        player: colorNames[color],
        move: `${pieceOf(san)} · ${from} → ${to}`,
        detail: san,
      }))}
    />
  );
}

/*
 * Shows the written rules of chess below an interactive or pictured guide to the pieces, as fixed
 * text that depends on no game.
 */
import { Card } from '@/app/ui/Card';
import { PieceMoveGuide } from './PieceMoveGuide';

/**
 * Shown in this order, one article for each entry. The title also serves as the React key, so no
 * two entries may share one. The texts are for reading only: changing a rule here, such as the one
 * on draws or clocks, does not change how a match is played.
 */
const chessRuleNotes = [
  {
    title: 'The goal',
    text: 'Checkmate the opposing king: it is attacked and has no way out. You may never leave or move your own king into check.',
  },
  {
    title: 'How pieces move',
    text: 'King: one square in any direction. Queen: any distance in any direction. Rook: along rows and columns. Bishop: along diagonals. Knight: two squares one way and one to the side, over other pieces. Pawn: one square forward, two from its first square, and it captures diagonally.',
  },
  {
    title: 'Special moves',
    text: 'Castling moves the king two squares towards a rook, which jumps over it, when neither has moved before. En passant captures a pawn that has just passed yours. A pawn that reaches the last row is promoted to a queen, rook, bishop or knight.',
  },
  {
    title: 'Draws',
    text: 'A player without a legal move who is not in check, the same position for the third time, fifty moves without a capture or pawn move, too few pieces to mate, or an accepted offer.',
  },
  {
    title: 'Clocks',
    text: 'Blitz gives each player one bank of time for the whole match, timed turn a fresh limit for every move. Whoever runs out of time loses.',
  },
];

export function ChessGuide() {
  return (
    <Card title="Learn chess">
      <PieceMoveGuide />
      {chessRuleNotes.map(({ title, text }) => (
        <article key={title}>
          <h3>{title}</h3>
          <p>{text}</p>
        </article>
      ))}
    </Card>
  );
}

/**
 * A board made for looking ahead: some hundred times as quick as the engine that judges the game, and tested against it.
 * Squares are rows of 16, of which the first 8 are on the board; white pieces are positive.
 */

export const [pawn, knight, bishop, rook, queen, king] = [1, 2, 3, 4, 5, 6];
const letters = ' pnbrqk';

/**
 * A square from 0x00 to 0x77 has neither of these bits, while a step past an edge sets one: h1 is
 * 0x77, one to the right is 0x78, and 0x78 & 0x88 is 8. Negative results are caught too, since the
 * numbers from -128 to -1 have bit 7 set.
 */
const offBoard = 0x88;
const straight = [-16, 16, -1, 1];
const diagonal = [-17, -15, 15, 17];
const jumps = [-33, -31, -18, -14, 14, 18, 31, 33];
/**
 * The straight steps must stay the first four: isAttacked tells rooks from bishops by that index.
 */
const around = [...straight, ...diagonal];
const slides: Record<number, number[]> = { [bishop]: diagonal, [rook]: straight, [queen]: around };

/** From and to with 7 bits each, then the piece that a pawn becomes. */
type SearchMove = number;
/**
 * From e2 (100) to e4 (68) is 100 + 68 * 128 = 8804. A promotion of 0 means none, as no piece has
 * that number.
 */
const moveOf = (from: number, to: number, promotion = 0): SearchMove => from | (to << 7) | (promotion << 14);
const toOf = (move: SearchMove) => (move >> 7) & 127;

const squareAt = (name: string) => (8 - Number(name[1])) * 16 + name.charCodeAt(0) - 97;

export function searchMove(from: string, to: string, promotion?: string): SearchMove {
  return moveOf(squareAt(from), squareAt(to), promotion ? letters.indexOf(promotion) : 0);
}

type Undo = {
  move: SearchMove;
  captured: number;
  castling: number;
  passant: number;
  quiet: number;
  moved: number;
};

/** Who may still castle: bits for white's short and long side, then black's. */
const corners = new Map([
  [0x77, 1],
  [0x70, 2],
  [0x07, 4],
  [0x00, 8],
  [0x74, 3],
  [0x04, 12],
]);

export class SearchBoard {
  readonly squares = new Int8Array(128);
  /** 1 for white, -1 for black. */
  turn = 1;
  private castling = 0;
  /**
   * -1 when no pawn has just advanced two squares; as no square has that number, comparisons with
   * it then fail.
   */
  private passant = -1;
  /** Half moves since the last capture or pawn move. */
  quiet = 0;
  /**
   * Kept up to date by play and takeBack, so that a test for check needn't look for the king on
   * the board.
   */
  private readonly kings = { 1: 0, [-1]: 0 } as Record<number, number>;
  private readonly past: Undo[] = [];

  constructor(fen: string) {
    const [rows = '', turn, castling = '', passant = '-', quiet = '0'] = fen.split(' ');
    for (const [row, text] of rows.split('/').entries()) {
      let at = row * 16;
      for (const sign of text) {
        if (/\d/.test(sign)) {
          at += Number(sign);
          continue;
        }
        const piece = letters.indexOf(sign.toLowerCase());
        const side = sign === sign.toLowerCase() ? -1 : 1;
        if (piece === king) this.kings[side] = at;
        this.squares[at] = piece * side;
        at += 1;
      }
    }
    this.turn = turn === 'b' ? -1 : 1;
    // The order KQkq gives the bits 1, 2, 4 and 8 that corners clears.
    for (const [index, right] of [...'KQkq'].entries())
      if (castling.includes(right)) this.castling |= 1 << index;
    if (passant !== '-') this.passant = squareAt(passant);
    this.quiet = Number(quiet);
  }

  /**
   * Looks outwards from the square instead of going through the enemy's pieces. `by` is 1 or -1,
   * and a piece times `by` is the signed number to look for. What stands on the square itself
   * doesn't matter, so empty squares can be tested for castling.
   */
  isAttacked(square: number, by: number): boolean {
    const { squares } = this;
    // A pawn strikes towards the enemy, so it stands on the other side.
    for (const step of by === 1 ? [15, 17] : [-15, -17]) {
      const from = square + step;
      if (!(from & offBoard) && squares[from] === pawn * by) return true;
    }
    for (const step of jumps) {
      const from = square + step;
      if (!(from & offBoard) && squares[from] === knight * by) return true;
    }
    for (const [index, step] of around.entries()) {
      const slider = (index < 4 ? rook : bishop) * by;
      // The first piece met blocks the line, whoever owns it; a king counts only at distance 1.
      for (let from = square + step, far = 1; !(from & offBoard); from += step, far += 1) {
        const piece = squares[from];
        if (!piece) continue;
        if (piece === slider || piece === queen * by || (far === 1 && piece === king * by)) return true;
        break;
      }
    }
    return false;
  }

  isInCheck(): boolean {
    return this.isAttacked(this.kings[this.turn] ?? 0, -this.turn);
  }

  /** The legal moves, captures of much first: the search then finishes sooner, with the same result. */
  legalMoves(): SearchMove[] {
    const { squares } = this;
    // The factor 8 keeps the captured piece above the promotion, which is at most 5: a pawn that
    // takes a rook and becomes a queen gets 4 * 8 + 5 = 37. En passant gets 0, because its target
    // square is empty.
    const worth = (move: SearchMove) => Math.abs(squares[toOf(move)] ?? 0) * 8 + (move >> 14);
    return this.moves()
      .filter((move) => this.isLegal(move))
      .sort((one, other) => worth(other) - worth(one));
  }

  hasLegalMove(): boolean {
    return this.moves().some((move) => this.isLegal(move));
  }

  private isLegal(move: SearchMove): boolean {
    // Read before the move, because play hands the turn to the other side.
    const side = this.turn;
    this.play(move);
    const isSafe = !this.isAttacked(this.kings[side] ?? 0, -side);
    this.takeBack();
    return isSafe;
  }

  /** What the pieces can do, whether or not it leaves the own king in check. */
  private moves(): SearchMove[] {
    const { squares, turn } = this;
    const found: SearchMove[] = [];
    for (let from = 0; from < 120; from += 1) {
      if (from & offBoard) continue;
      const piece = (squares[from] ?? 0) * turn;
      if (piece <= 0) continue;
      if (piece === pawn) this.addPawnMoves(found, from);
      else if (piece === knight || piece === king) {
        for (const step of piece === knight ? jumps : around) {
          const to = from + step;
          if (!(to & offBoard) && (squares[to] ?? 0) * turn <= 0) found.push(moveOf(from, to));
        }
        if (piece === king) this.addCastling(found, from);
      } else {
        for (const step of slides[piece] ?? []) {
          for (let to = from + step; !(to & offBoard); to += step) {
            const there = (squares[to] ?? 0) * turn;
            if (there <= 0) found.push(moveOf(from, to));
            if (there !== 0) break;
          }
        }
      }
    }
    return found;
  }

  private addPawnMoves(found: SearchMove[], from: number): void {
    const { squares, turn } = this;
    const ahead = -16 * turn;
    const add = (to: number) => {
      const row = to >> 4;
      if (row === 0 || row === 7)
        for (const piece of [queen, rook, bishop, knight]) found.push(moveOf(from, to, piece));
      else found.push(moveOf(from, to));
    };
    if (!squares[from + ahead]) {
      add(from + ahead);
      // The double step is tried only when the single one is free, so a pawn can't jump over a
      // piece.
      if (from >> 4 === (turn === 1 ? 6 : 1) && !squares[from + 2 * ahead]) add(from + 2 * ahead);
    }
    for (const to of [from + ahead - 1, from + ahead + 1]) {
      if (!(to & offBoard) && ((squares[to] ?? 0) * turn < 0 || to === this.passant)) add(to);
    }
  }

  private addCastling(found: SearchMove[], from: number): void {
    const { squares, turn, castling } = this;
    // Brings black's bits 4 and 8 down to 1 and 2, so both sides share the tests below.
    const rights = turn === 1 ? castling : castling >> 2;
    // The king may neither start in check nor cross an attacked square; whether it lands on one is
    // left to isLegal. On the long side b1 or b8 must be empty but may be attacked.
    if (!(rights & 3) || this.isAttacked(from, -turn)) return;
    const isOpen = (...path: number[]) => path.every((square) => !squares[square]);
    if (rights & 1 && isOpen(from + 1, from + 2) && !this.isAttacked(from + 1, -turn)) {
      found.push(moveOf(from, from + 2));
    }
    if (rights & 2 && isOpen(from - 1, from - 2, from - 3) && !this.isAttacked(from - 1, -turn)) {
      found.push(moveOf(from, from - 2));
    }
  }

  play(move: SearchMove): void {
    const { squares, turn, castling, passant, quiet } = this;
    const [from, to, promotion] = [move & 127, toOf(move), move >> 14];
    const moved = squares[from] ?? 0;
    const kind = moved * turn;
    let captured = squares[to] ?? 0;
    squares[to] = promotion ? promotion * turn : moved;
    squares[from] = 0;
    // The pawn taken en passant stands behind the target square: white going to d6 (35) takes on
    // d5 (51).
    if (kind === pawn && to === passant) {
      captured = -pawn * turn;
      squares[to + 16 * turn] = 0;
    }
    if (kind === king) {
      this.kings[turn] = to;
      if (Math.abs(to - from) === 2) this.moveCastle(from, to);
    }
    this.past.push({ move, captured, castling, passant, quiet, moved });
    // Both ends count: a king or rook that leaves home loses its right, and so does a side whose
    // rook is taken in its corner.
    this.castling &= ~((corners.get(from) ?? 0) | (corners.get(to) ?? 0));
    // The square passed over lies halfway: from 100 to 68 gives 84, which is e3.
    this.passant = kind === pawn && Math.abs(to - from) === 32 ? (from + to) / 2 : -1;
    this.quiet = kind === pawn || captured ? 0 : quiet + 1;
    this.turn = -turn;
  }

  takeBack(): void {
    const last = this.past.pop();
    if (!last) return;
    const { move, captured, moved } = last;
    const { squares } = this;
    const [from, to] = [move & 127, toOf(move)];
    // Comes first, because the lines below need the sign of the side that moved.
    this.turn = -this.turn;
    const { turn } = this;
    const isPassant = moved * turn === pawn && to === last.passant;
    // The piece as it was before the move, so a promoted one becomes a pawn again.
    squares[from] = moved;
    squares[to] = isPassant ? 0 : captured;
    if (isPassant) squares[to + 16 * turn] = captured;
    if (moved * turn === king) {
      this.kings[turn] = from;
      if (Math.abs(to - from) === 2) this.moveCastle(from, to, true);
    }
    this.castling = last.castling;
    this.passant = last.passant;
    this.quiet = last.quiet;
  }

  /** The rook's half of castling. */
  private moveCastle(from: number, to: number, isBack = false): void {
    // From e1 (116) the rook stands on h1 (119) or a1 (112), and lands on f1 (117) or d1 (115).
    const corner = to > from ? from + 3 : from - 4;
    const beside = (from + to) / 2;
    const [start, end] = isBack ? [beside, corner] : [corner, beside];
    this.squares[end] = this.squares[start] ?? 0;
    this.squares[start] = 0;
  }
}

import { scrabbleTileValues } from '../../rules/scrabble/tiles';
import './ScrabbleWordChip.css';

type Props = { item: { word: string; points?: number | null }; onClick: () => void };

/** A played word as small tiles; it opens what is known of the word. */
export function ScrabbleWordChip({ item: { word, points }, onClick }: Props) {
  const hasPoints = points !== null && points !== undefined;
  return (
    <button
      type="button"
      className="word-chip"
      aria-label={`Study ${word}${hasPoints ? `, ${points} points` : ''}`}
      onClick={onClick}
    >
      {[...word.toUpperCase()].map((letter, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a letter is known by its place
        <span key={index} className="word-chip__tile">
          {letter}
          <sub>{scrabbleTileValues[letter] ?? 0}</sub>
        </span>
      ))}
      {hasPoints && <b>+{points}</b>}
    </button>
  );
}

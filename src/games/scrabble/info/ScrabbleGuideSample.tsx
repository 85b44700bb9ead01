/*
 * Draws CLASS as five tiles, with the small numbers taken from the tile values in the rules and
 * the star on the third tile, place 2. The sum written below it is fixed text, so it has to be
 * kept in step with those values by hand.
 */
import { scrabbleTileValues } from '../../rules/scrabble/tiles';
import './ScrabbleGuideSample.css';

export function ScrabbleGuideSample() {
  return (
    <figure className="guide-sample">
      <figcaption>TILE AND WORD SAMPLE</figcaption>
      <div role="img" aria-label="CLASS across the center star">
        {[...'CLASS'].map((letter, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a letter is known by its place
          <span key={place}>
            {letter}
            <sub>{scrabbleTileValues[letter]}</sub>
            {place === 2 && <i>★</i>}
          </span>
        ))}
      </div>
      <p>
        <strong>CLASS</strong> crosses the center star. C(3) + L(1) + A(1) + S(1) + S(1) = 7, then the center
        doubles the word to <strong>14 points</strong>.
      </p>
      <p>DL double letter · TL triple letter · DW double word · TW triple word</p>
    </figure>
  );
}

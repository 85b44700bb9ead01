/*
 * The cards of the guide: the rules in short, a check of single words together with the complete
 * list, and the number of tiles per letter. The word check runs on the lexicon in the store and
 * asks no server. The complete list is loaded only on request and shown in a window of its own.
 * Letter counts come from the table in the game's rules, so the card follows a change there.
 */
import { useState } from 'react';
import { openFileWindow } from '@/app/export/fileWindow';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { blank, scrabbleTileCounts } from '../../rules/scrabble/tiles';
import { readWordList } from '../../wordLists';
import { ScrabbleGuideSample } from '../info/ScrabbleGuideSample';
import { useScrabbleState } from '../ScrabbleContext';
import './GuideCards.css';

/**
 * Pairs of a lead and its explanation. The lead is also the React key, so no two may be alike; `as
 * const` keeps each pair a tuple for the destructuring below.
 */
const rules = [
  ['Start with seven tiles.', 'Form a word across or down. The first word must cross the center star.'],
  ['Connect every new word.', 'It must touch the board, and every crossing word must be valid.'],
  [
    'Use bonus squares.',
    <>
      Colored squares multiply a newly placed letter or word. Playing all seven tiles earns{' '}
      <em>50 bonus points</em>.
    </>,
  ],
  ['Pass or exchange when needed.', 'Two complete rounds of passes end the game.'],
] as const;

export function RulesCard({ onIntroduce }: { onIntroduce: () => void }) {
  return (
    <Card eyebrow="LEARN THE GAME" title="Rules at a glance" className="game-setup">
      <ol>
        {rules.map(([lead, text]) => (
          <li key={lead}>
            <strong>{lead}</strong> {text}
          </li>
        ))}
      </ol>
      <p>
        <strong>Classic</strong> No turn clock · <strong>Timed</strong> 2, 3, or 5 minutes per turn
      </p>
      <p>
        <strong>Stay in the game.</strong> Three tab or app switches are allowed. The fourth records a
        forfeit.
      </p>
      <ScrabbleGuideSample />
      <Button onClick={onIntroduce}>Show gameplay introduction</Button>
    </Card>
  );
}

/** The list comes packed; a page can only show it unpacked. */
async function openWordList(): Promise<void> {
  // Opened before anything is awaited, because browsers tend to block a window that doesn't come
  // straight from a click.
  const listWindow = openFileWindow('Loading the word list');
  // Thrown so that the button's own catch shows the notice, just as when the list can't be read.
  if (listWindow.isRefused) throw new Error('No window opened.');
  // Without this a failure would leave the empty loading window standing; the error is passed on
  // for the notice.
  const words = await readWordList('enable1.txt').catch((failure) => {
    listWindow.close();
    throw failure;
  });
  listWindow.show(new Blob([words], { type: 'text/plain' }));
}

export function WordsCard() {
  // Absent until the word list has loaded. The card then says so, rather than calling a word
  // wrong.
  const lexicon = useScrabbleState((state) => state.lexicon);
  const [typed, setTyped] = useState('');
  // Only the letters A to Z are checked, while the field keeps what was typed: 'ca-t 5' is looked
  // up as CAT. If no letter is left, no verdict appears.
  const word = typed.toUpperCase().replace(/[^A-Z]/g, '');
  const [error, setError] = useState('');
  // A single letter is refused even before the lookup; the upper limit comes from the field's
  // `maxLength`.
  const isAllowed = word.length >= 2 && Boolean(lexicon?.has(word));
  return (
    <Card eyebrow="WORD AUTHORITY" title="Which words count?" className="game-setup">
      <p>
        Words of 2 to 15 letters count when they stand in the game’s English word list: the public list
        “word-list” with a supplement of current words of 2 to 8 letters, which come with the client. Every
        word that a move forms must be in it. Dictionary definitions help to study a played word; they don’t
        decide whether a move is valid.
      </p>
      <TextField
        className="game-setup__capitals"
        label="Check a word"
        placeholder="Type a word"
        autoComplete="off"
        maxLength={15}
        value={typed}
        onChange={setTyped}
      />
      {word && (
        <p role="status" className="word-check" data-allowed={lexicon ? isAllowed : undefined}>
          {lexicon
            ? `${word} ${isAllowed ? 'is allowed' : 'is not in the game list'}.`
            : 'Loading word list…'}
        </p>
      )}
      <Button onClick={() => openWordList().catch(() => setError('Word list unavailable.'))}>
        View the complete word list
      </Button>
      {error && <Notice tone="danger">{error}</Notice>}
    </Card>
  );
}

/**
 * The blank is drawn as an empty square, since its own sign in the table is meant for the code.
 */
export const LettersCard = () => (
  <Card eyebrow="100-TILE BAG" title="Letter quantity">
    <p>Each player holds up to seven tiles. Blank tiles can stand for any letter and score zero.</p>
    <ul className="letter-counts">
      {Object.entries(scrabbleTileCounts).map(([tile, count]) => (
        <li key={tile}>
          <strong>{tile === blank ? '□' : tile}</strong> ×{count}
        </li>
      ))}
    </ul>
  </Card>
);

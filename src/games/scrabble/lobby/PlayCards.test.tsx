/*
 * Drives the solo practice card in a browser with a real store, to check that a kept practice game
 * is replaced after a confirmation and not after a cancel.
 */
import { afterEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { newScrabblePractice } from '../../rules/scrabble/practice';
import { forgetOpenPractice, keepOpenPractice } from '../play/practiceStore';
import { ScrabbleContext } from '../ScrabbleContext';
import { createScrabble } from '../scrabbleStore';
import { SoloPracticeCard } from './PlayCards';

const player = 7;
// The kept game is stored outside the component, so it has to be removed explicitly.
afterEach(() => {
  forgetOpenPractice(player);
});

test('an interrupted practice game is replaced only when its player agrees', async () => {
  const scrabble = createScrabble(player, 'Ana', 'play');
  // The start button is disabled while `lexicon` is null, and a set with one word is enough to
  // enable it.
  scrabble.set({ lexicon: new Set(['CAT']) });
  const screen = await render(
    <ScrabbleContext value={scrabble}>
      <SoloPracticeCard />
    </ScrabbleContext>,
  );
  const start = screen.getByRole('button', { name: 'Start game' });
  const question = screen.getByRole('dialog', { name: 'Start a new practice game?' });

  // Kept after the card has rendered, which works because the card looks for an open practice at
  // the click.
  keepOpenPractice(newScrabblePractice('interrupted', '2026-10-06T09:00:00.000Z'), player);
  await start.click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(scrabble.get().game).toBeNull();

  await start.click();
  await question.getByRole('button', { name: 'Start new game' }).click();
  await expect.poll(() => scrabble.get().game).not.toBeNull();

  scrabble.close();
  forgetOpenPractice(player);
  // With nothing kept, `start` reaches the new game without awaiting an answer, so the check below
  // needs no polling.
  await start.click();
  expect(scrabble.get().game).not.toBeNull();
});

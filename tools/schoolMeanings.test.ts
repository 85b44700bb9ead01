import { expect, test } from 'vitest';
import { isForSchool } from './schoolMeanings.ts';

const plain = '01062739 35 v 02 mount 0 ride 1 001 @ 01428853 v 0000';

test.each<[string, string, boolean]>([
  ['bed', 'a piece of furniture that provides a place to sleep', true],
  ['bed', 'have sexual intercourse with', false],
  ['boy', 'a youthful male person', true],
  ['boy', '(ethnic slur) offensive and disparaging term for Black man', false],
  ['tool', 'obscene terms for penis', false],
  ['frog', 'a person of French descent', false],
  ['tart', 'a woman who engages in sexual intercourse for money', false],
  ['hot', 'sexually excited or exciting', false],
  // Of insults, of the body and of conduct there is more to say.
  ['blitz', '(American football) defensive players try to break through the offensive line', true],
  ['slur', 'a disparaging remark', true],
  ['euphemism', 'an inoffensive expression that is substituted for one that is considered offensive', true],
  ['spore', 'a small usually single-celled asexual reproductive body produced by many plants', true],
  ['zygospore', 'a plant spore formed by two similar sexual cells', true],
  ['chaste', 'abstaining from unlawful sexual intercourse', true],
  ['female', 'a person who belongs to the sex that can have babies', true],
])('%s, %s: shown is %s', (word, definition, isShown) => {
  expect(isForSchool(word, plain, definition)).toBe(isShown);
});

test('the dictionary marks some senses itself', () => {
  const marked = '10396727 18 n 01 SOB 0 002 @ 09630641 n 0000 ;u 07124340 n 0000 |';
  expect(isForSchool('sob', marked, 'a person who is irritating')).toBe(false);
});

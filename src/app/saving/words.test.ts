/*
 * Checks that the words of a write are locked with the key held at that moment, can be read back
 * only with the same key, and follow their edits when writes are combined. signIn and signOut
 * change token and key together. Locking is remembered for each text object, so a test that locks
 * the same write twice has to pass on the same words.
 */
import { afterEach, expect, test } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { scoresTarget } from '@/class-record/api';
import { combined } from './nextWrite';
import { buildWrite, type OfflineOperation } from './offlineOperation';
import { holdTextKey } from './textKey';
import { readWords, withLockedWords, wordsOfEdits } from './words';

const target = scoresTarget(7, 2);
type Edit = { student_id: number; score: number; recorded_at: string };

const score = (student_id: number, points: number, time = '01:00') => ({
  student_id,
  score: points,
  recorded_at: `2026-10-06T${time}:00.000Z`,
});

/**
 * Words and payload come from the same scores: readWords finds a line by the cell and recorded_at
 * of an edit in the payload.
 */
function write(...scores: Edit[]) {
  const words = wordsOfEdits(target, scores, (edit) => `Learner ${edit.student_id}: ${edit.score}`);
  const request = { actorId: 5, endpoint: target.endpoint, description: target.description, words };
  return { ...buildWrite({ ...request, payload: { scores } }), target };
}

function signIn(account: string): void {
  setAuthToken(`token of ${account}`);
  holdTextKey(`key of ${account}`);
}
function signOut(): void {
  setAuthToken(null);
  holdTextKey(null);
}
// Token and key would otherwise outlast a test, and the test without a key relies on starting
// signed out.
afterEach(signOut);

const linesOf = async (of: OfflineOperation) => (await readWords(of)).map(({ text }) => text);

test('a browser keeps the words for their author alone, also after a try that outlasts the session', async () => {
  signIn('teacher');
  const typed = write(score(1, 23));
  const kept = await withLockedWords(typed);
  expect(JSON.stringify(kept)).not.toContain('Learner');
  expect(await linesOf(kept)).toEqual(['Learner 1: 23']);

  signOut();
  // No key is held now, but `typed` still carries the text objects locked above, so that earlier
  // lock is used again. Fresh objects would lose their words here.
  const refused = await withLockedWords({ ...typed, status: 'failed' });
  signIn('nurse');
  expect(await linesOf(refused)).toEqual([]);
  // Text that is locked already passes through unchanged, so the nurse's key doesn't lock it a
  // second time.
  expect(JSON.stringify(await withLockedWords(refused))).toBe(JSON.stringify(refused));
  signIn('teacher');
  expect(await linesOf(refused)).toEqual(['Learner 1: 23']);
});

test('without a key the write is kept, and its words are not', async () => {
  const kept = await withLockedWords(write(score(1, 23)));
  expect(kept).toMatchObject({ payload: { scores: [{ score: 23 }] }, words: {} });
});

test('edits say what they say now, in whatever order they stand, and take their words along', async () => {
  signIn('teacher');
  const before = await withLockedWords(write(score(1, 13), score(2, 14)));
  // The newer edit stands first on purpose: for learner 1 the one of 01:05 must win over 01:00,
  // giving 15 and not 13.
  const request = combined([write(score(1, 15, '01:05')), before], { ...before, target });
  expect((await linesOf(request)).sort()).toEqual(['Learner 1: 15', 'Learner 2: 14']);

  // Learner 1's edit is no longer in the payload, so its words are dropped with it.
  const left = await withLockedWords({ ...request, payload: { scores: [score(2, 14)] } });
  expect(Object.keys(left.words ?? {})).toHaveLength(1);
});

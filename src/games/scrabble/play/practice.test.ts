/*
 * Checks the practice storage and the report queue together, with a Map in place of localStorage
 * and a test server in place of the network. The first test covers the separation of accounts and
 * the limits of the history, the second which reports leave the queue and which stay.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { newScrabblePractice } from '../../rules/scrabble/practice';
import { queuePracticeReport, sendPracticeReports } from './practiceReport';
import {
  forgetOpenPractice,
  keepOpenPractice,
  noteSoloGame,
  openPracticeOf,
  soloHistory,
} from './practiceStore';

// The function returned here is run by Vitest after each test, so a stubbed window never reaches
// the next one.
beforeEach(() => {
  const kept = new Map<string, string>();
  const localStorage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
  };
  vi.stubGlobal('window', { localStorage });
  return () => vi.unstubAllGlobals();
});

const gameOf = (id: string) => newScrabblePractice(id, '2026-10-06T09:00:00.000Z');

test('a shared device keeps the games of each player apart', () => {
  keepOpenPractice(gameOf('of 7'), 7);
  keepOpenPractice(gameOf('of 8'), 8);
  forgetOpenPractice(8);
  expect([7, 8].map((player) => openPracticeOf(player)?.id)).toEqual(['of 7', undefined]);

  const pass = { seat: 0, type: 'pass' as const, words: '', word_scores: [], points: 0, tiles_used: 0 };
  const played = (id: string) => ({ ...gameOf(id), moves: [{ ...pass, created_at: '' }] });
  noteSoloGame(played('other'), 8);
  // Twenty-one games against a limit of 20 push out game 1. The repeated 21 and the game without a
  // move add nothing, so 21 down to 2 remain.
  for (let game = 1; game <= 21; game += 1) noteSoloGame(played(`${game}`), 7);
  noteSoloGame(played('21'), 7);
  noteSoloGame(gameOf('without a move'), 7);
  expect(soloHistory(7).map(({ id }) => Number(id))).toEqual(Array.from({ length: 20 }, (_, at) => 21 - at));
  expect(soloHistory(8)).toHaveLength(1);
});

test('a result is sent for its own player until the server has answered', async () => {
  const told: string[] = [];
  const tell = (text: string) => told.push(text);
  const server = startTestServer(() => 'unreachable');
  for (const [id, player] of [
    ['lost', 7],
    ['impossible', 7],
    ['of another', 8],
  ] as const) {
    queuePracticeReport(gameOf(id), player);
  }
  await sendPracticeReports(7, tell);
  expect(told).toEqual([]);

  // The refused result leaves the queue as the accepted one does, but without a message.
  server.answer = ({ data }) =>
    data?.includes('impossible')
      ? { status: 422 }
      : { data: { data: { result_valid: true, xp_awarded: 12 } } };
  server.requests.length = 0;
  // The second pass starts after the first has emptied player 7's queue, hence two requests and
  // not four; player 8's report is not sent.
  await Promise.all([sendPracticeReports(7, tell), sendPracticeReports(7, tell)]);
  expect(told).toEqual(['Practice saved · +12 XP']);
  expect(server.requests).toHaveLength(2);
});

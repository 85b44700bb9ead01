/*
 * Tests which finished practice games are sent for XP, in what order and how often, and how the
 * history merges and trims its entries. A test server answers by game id while storage is stubbed.
 * Receipts written in one pass therefore decide what the next pass sends.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { stubStorage } from '../table/sync/testTable';
import { newChessPractice, resigned, withMove } from './practice';
import { sendPracticeResults } from './practiceXp';
import { chessPracticeHistory, keepInHistory } from './savedGames';

afterEach(() => vi.unstubAllGlobals());

const start = () => newChessPractice('random', 'classic', 0, null, 'opponent');
/**
 * The player has Black in these games, so the mate by Qh4# after four half moves is a win for the
 * player.
 */
const won = (id: string) => ({ ...['f3', 'e5', 'g4', 'Qh4#'].reduce(withMove, start()), id });

/** One pass for player 1; answers what was sent and what was told. */
async function pass(answer: (game: string) => object | 'unreachable') {
  const sent: string[] = [];
  startTestServer(({ data }) => {
    const { client_id } = JSON.parse(data ?? '');
    sent.push(client_id);
    const reply = answer(client_id);
    // The case's reply is spread last, so it can set a status or replace the data; an empty object
    // stands for a success with 100 XP.
    return reply === 'unreachable' ? reply : { data: { data: { xp_awarded: 100 } }, ...reply };
  });
  const told: string[] = [];
  await sendPracticeResults(
    1,
    ({ text }) => told.push(text),
    () => false,
  );
  return { sent, told };
}

test('a refused result holds up no other one, and only one’s own games are sent', async () => {
  stubStorage();
  for (const id of ['oldest', 'refused', 'broken', 'newest']) keepInHistory(won(id), 1);
  keepInHistory(won('of another player'), 2);
  keepInHistory(resigned({ ...start(), id: 'resigned' }), 1);

  const first = await pass((id) => ({ status: { refused: 422, broken: 500 }[id] ?? 200 }));
  expect(first.sent).toEqual(['newest', 'broken', 'refused', 'oldest']);
  expect(first.told[2]).toBe('This practice result could not be verified for XP.');
  // Of the four games only 'broken' is still without a receipt: 200 and 422 leave one, 500
  // doesn't. An unreachable server leaves none either, so the next pass sends it again.
  expect((await pass(() => 'unreachable')).sent).toEqual(['broken']);
  expect((await pass(() => ({}))).told).toEqual(['Bot game recorded · +100 XP.']);
  expect((await pass(() => ({}))).sent).toEqual([]);
});

test('the history holds the latest state of the latest games', () => {
  const game = withMove(start(), 'e4');
  const first = chessPracticeHistory.upsert([], game, '2026-10-05');
  const again = chessPracticeHistory.upsert(first, resigned(game), '2026-10-06');
  expect(again).toMatchObject([{ date: '2026-10-05', updated_at: '2026-10-06', finished_at: '2026-10-06' }]);
  // A game that is active and has no moves yet isn't stored; the very same list comes back, hence
  // `toBe`.
  expect(chessPracticeHistory.upsert(again, start())).toBe(again);
  const many = Array.from({ length: 60 }, (_, n) => won(`game ${n}`)).reduce(
    (list, each) => chessPracticeHistory.upsert(list, each),
    again,
  );
  expect(many).toHaveLength(50);
  expect(many[0]?.id).toBe('game 59');
});

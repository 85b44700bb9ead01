/*
 * Measures how many file reads the scrabble lists cost with 60 finished matches and again with
 * 660, and allows only a small rise. One real room is copied by SQL to make the finished ones. The
 * first measurement has to come before the second batch is added. At the end it checks what the
 * watch list shows and that the copies were scored.
 */
import fs from 'node:fs';
import { expect, test, vi } from 'vitest';
import { openTestSchool } from '../../testSchool.ts';

/**
 * The seats take turns, so each has fifteen moves, well above the four rounds below which a game
 * is cleared away.
 */
const moves = Array.from({ length: 30 }, (_, turn) => ({
  seat: turn % 2,
  type: 'play',
  words: 'CAT',
  points: 10,
  tiles_used: 3,
  created_at: '2026-09-01T02:00:00.000Z',
}));

test('after a year of matches, an open lobby reads no more than after a month', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  const [host, guest] = [await school.signIn('learner'), await school.signIn('teacher')];
  const { data: room } = await host('POST', '/games/scrabble', { players: 2 });
  await guest('POST', '/games/scrabble/join', { code: room.code });
  const visitor = await school.signIn('adviser');
  const ask = async (path: string) => (await visitor('GET', `/games/scrabble${path}`)).data;

  /** Copies of the match as it would have ended, the newest last. */
  function end(from: number, to: number): void {
    const ended = { moves, finish_reason: 'tiles_out', winner_seats: [0] };
    const values = { from, to, room: room.id, ended: JSON.stringify(ended) };
    // The recursive part counts the days, one match for each. Day 60 gets id 1060, code CODE60 and
    // the date 2020-03-01, so a higher day is always newer.
    db.run(
      `WITH RECURSIVE n(day) AS (SELECT :from UNION ALL SELECT day + 1 FROM n WHERE day < :to)
       INSERT INTO game_matches (id, kind, school_id, code, status, game, created_at, changed_at, finished_at)
       SELECT 1000 + day, kind, school_id, 'CODE' || day, 'finished', json_patch(game, :ended), created_at,
         date('2020-01-01', day || ' days'), date('2020-01-01', day || ' days')
       FROM game_matches, n WHERE id = :room`,
      values,
    );
    // The copies need seats of their own, or they would have no players.
    db.run(
      `INSERT INTO game_seats (match_id, side, user_id) SELECT m.id, s.side, s.user_id
       FROM game_matches m, game_seats s WHERE s.match_id = ? AND m.id BETWEEN ? AND ?`,
      [room.id, 1000 + from, 1000 + to],
    );
  }

  async function pagesRead(): Promise<number> {
    // Old matches are taken into the records a few at a time.
    for (let time = 0; time < 8; time += 1) await ask('/stats');
    // Somebody plays meanwhile.
    db.run('UPDATE game_matches SET version = version + 1 WHERE id = ?', [room.id]);
    // Without a page cache SQLite has to go back to the file, so the reads show up in the count.
    db.get('PRAGMA cache_size = 0');
    const reads = vi.spyOn(fs, 'readSync');
    for (const path of ['', '/watch', '/ghosts', '/stats']) await ask(path);
    const pages = reads.mock.calls.length;
    // Taken off again, so that the next measurement counts from zero.
    reads.mockRestore();
    return pages;
  }

  end(1, 60);
  const afterMonth = await pagesRead();
  end(61, 660);
  const afterYear = await pagesRead();
  // Eleven times as many matches may cost at most half as many reads again.
  expect(afterYear).toBeLessThan(afterMonth * 1.5);

  const watchable = await ask('/watch');
  // The list stops at 40: the room that goes on and the 39 newest that have ended.
  expect(watchable).toHaveLength(40);
  expect(watchable.slice(0, 2)).toMatchObject([
    { code: room.code, status: 'active' },
    { code: 'CODE660', finish_reason: 'tiles_out', winner_names: [watchable[0].players[0].name] },
  ]);
  // The room was created with classic rules, where each of the 660 counts.
  expect(db.get('SELECT count(DISTINCT match_id) AS n FROM scrabble_scores')).toEqual({ n: 660 });
  school.server.close();
});

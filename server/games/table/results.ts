/*
 * Keeps one row for each person in a finished match and adds these rows up into profiles and a
 * school's leaderboard. Level and title are stored nowhere: `profileOf` works them out from the
 * summed points each time, so a change to the steps or titles also applies to results already
 * kept. The single profile and the leaderboard share the same sums and therefore agree on what
 * counts as a win, a draw or a game played.
 */
import type { GameKind } from '../../../src/games/table/types.ts';
import type { Database } from '../../core/database.ts';
import type { Match, Outcome } from './referee.ts';

/** Against bots alone it was only practice, and counts for no standing. */
export const isAmongPeople = ({ seats }: Pick<Match<unknown>, 'seats'>) =>
  seats.filter(({ user_id }) => user_id !== null).length > 1;

/** What the people at the board take from a finished match, once. */
export function keepResults(
  db: Database,
  kind: GameKind,
  match: Pick<Match<unknown>, 'id' | 'seats'>,
  { winners, isDraw, xp }: Outcome,
  time: string,
): void {
  const { id, seats } = match;
  // A match that was closed has neither winners nor a draw, and leaves no result.
  if (!isAmongPeople(match) || (winners.length === 0 && !isDraw)) return;
  // A finished match may be saved again. One row is enough to show that its results are kept,
  // whoever it belongs to.
  if (db.get('SELECT 1 FROM game_results WHERE match_id = ?', [id])) return;
  for (const { user_id, side } of seats) {
    if (user_id === null) continue;
    // The draw is asked first, so it holds even if winners are named as well.
    const result = isDraw ? 'draw' : winners.includes(side) ? 'win' : 'loss';
    // Points are looked up by side, not by place in the list; a side without an entry gets 0.
    db.run(
      'INSERT INTO game_results (user_id, kind, match_id, result, xp, finished_at) VALUES (?, ?, ?, ?, ?, ?)',
      [user_id, kind, id, result, xp[side] ?? 0, time],
    );
  }
}

type Profile = {
  level: number;
  title: string;
  xp: number;
  /** Null at the top. */
  next_level_xp: number | null;
  wins: number;
  draws: number;
  played: number;
};

const topLevel = 40;
/** Level N begins at this many times (N − 1)². */
const step = (kind: GameKind) => (kind === 'chess' ? 100 : 50);

/**
 * At 50 a step, 199 points are level 2 (√3.98 is below 2) and 200 are level 3. Level 40 begins at
 * 50 × 39² = 76,050, and more points don't lead beyond it.
 */
export function levelOf(kind: GameKind, xp: number): number {
  return Math.min(topLevel, 1 + Math.floor(Math.sqrt(xp / step(kind))));
}

/** From level 1, 10, 20 and 30 on. */
const titles: Record<Exclude<GameKind, 'scrabble'>, string[]> = {
  chess: ['Chess Explorer', 'Chess Tactician', 'Chess Strategist', 'Chess Master'],
  generals: ['Cadet', 'Lieutenant', 'Colonel', 'General'],
  'battle-generals': ['Cadet', 'Lieutenant', 'Colonel', 'General'],
  dama: ['Dama Learner', 'Dama Player', 'Dama Expert', 'Dama Master'],
  damath: ['Damath Learner', 'Damath Player', 'Damath Expert', 'Damath Master'],
};

type Standing = { user_id: number; name: string; xp: number; wins: number; draws: number; played: number };

function profileOf(kind: keyof typeof titles, standing: Omit<Standing, 'user_id' | 'name'>): Profile {
  const { xp, wins, draws, played } = standing;
  const level = levelOf(kind, xp);
  // Level 9 still has the first title, level 10 the second; level 40 would give index 4 and is
  // held at 3. `next_level_xp` is a total, not what is left to earn: at level 2 with 50 a step it
  // is 200.
  return {
    level,
    title: titles[kind][Math.min(3, Math.floor(level / 10))] ?? '',
    xp,
    next_level_xp: level < topLevel ? step(kind) * level ** 2 : null,
    wins,
    draws,
    played,
  };
}

/** Practice games teach, but stand in no ranking. */
const sums = `sum(r.xp) AS xp, count(r.match_id) AS played,
  count(CASE WHEN r.match_id IS NOT NULL AND r.result = 'win' THEN 1 END) AS wins,
  count(CASE WHEN r.match_id IS NOT NULL AND r.result = 'draw' THEN 1 END) AS draws`;

export function playerProfile(db: Database, kind: keyof typeof titles, user: number): Profile {
  const found = db.get<Standing>(`SELECT ${sums} FROM game_results r WHERE r.kind = ? AND r.user_id = ?`, [
    kind,
    user,
  ]);
  // Without results the sums still come back as one row, with null for `xp`. Only a row with
  // points may replace the zeros, or that null would end up in the profile.
  return profileOf(kind, { xp: 0, wins: 0, draws: 0, played: 0, ...(found?.xp != null && found) });
}

/**
 * The key has to name whatever the answer depends on: without the school, one school would see the
 * leaders of another.
 */
export const leaderboard = (db: Database, kind: keyof typeof titles, school: number) =>
  db.remembered(`leaderboard ${kind} ${school}`, () => findLeaders(db, kind, school));

/**
 * The school is the one the player belongs to now, not that of the match. Equal wins are ordered
 * by points, then by name.
 */
function findLeaders(db: Database, kind: keyof typeof titles, school: number) {
  return db
    .all<Standing>(
      `SELECT r.user_id, u.spoken_name AS name, ${sums} FROM game_results r JOIN users u ON u.id = r.user_id
       WHERE r.kind = ? AND u.school_id = ? AND u.is_active = 1
       GROUP BY r.user_id HAVING played > 0 ORDER BY wins DESC, xp DESC, name LIMIT 20`,
      [kind, school],
    )
    .map(({ user_id, name, ...standing }) => {
      const profile = profileOf(kind, standing);
      return { user_id, name, ...profile, profile };
    });
}

/*
 * Finds active members of the viewer's school, other than the viewer, to play chess with. One
 * query searches by name for somebody to challenge; the other ranks players by XP and turns their
 * record into the strength of a practice bot.
 */
import type { Call } from '../../core/request.ts';
import { columnsHold } from '../../core/wordSearch.ts';
import { isFamily, isStranger } from '../table/families.ts';
import { levelOf } from '../table/results.ts';

const mostFound = 10;

/** Whom one may challenge. Parents are found by nobody: they come by themselves. */
export function findPlayers({ db, viewer, query }: Call) {
  const search = (query.q ?? '').trim();
  // A search that is too short gives an empty list, not an error, as it happens with each name
  // being typed.
  if (search.length < 2) return [];
  // The condition is SQL text whose search values are bound separately, so both parts must reach
  // the query together.
  const { where, values } = columnsHold(['u.search_text'], search);
  return db.all<{ id: number; name: string }>(
    `SELECT u.id, u.spoken_name AS name FROM users u
     WHERE u.school_id = :school AND u.id <> :own AND u.is_active = 1 AND ${where}
       AND NOT ${isFamily('u')} AND NOT ${isStranger}
     ORDER BY u.spoken_name LIMIT ${mostFound}`,
    { ...values, school: viewer.school_id, own: viewer.account.id },
  );
}

/**
 * From weakest to strongest: the share of wins picks the place in this list.
 */
const tiers = ['elementary', 'junior_high', 'senior_high', 'college', 'professional', 'expert'];

/** Schoolmates as practice opponents: a bot about as strong as their finished matches say. */
export function listGhosts({ db, viewer }: Call) {
  // Practice results are stored without a match_id and so do not count here. A player appears only
  // with at least one result, so `played` is never 0 in the division below.
  const players = db.all<{ user_id: number; name: string; xp: number; wins: number; played: number }>(
    `SELECT r.user_id, u.spoken_name AS name, sum(r.xp) AS xp, count(*) AS played,
       count(CASE WHEN r.result = 'win' THEN 1 END) AS wins
     FROM game_results r JOIN users u ON u.id = r.user_id
     WHERE r.kind = 'chess' AND r.match_id IS NOT NULL AND u.school_id = :school AND u.id <> :own AND u.is_active = 1
       AND NOT ${isStranger}
     GROUP BY r.user_id ORDER BY xp DESC, name LIMIT 5`,
    { school: viewer.school_id, own: viewer.account.id },
  );
  // Three wins in four matches give 0.75 × 6 = 4.5, so place 4, 'professional'. Winning all would
  // give place 6, which is held at the last one, 'expert'.
  return players.map(({ user_id, name, xp, wins, played }) => ({
    user_id,
    name,
    level: levelOf('chess', xp),
    bot_level: tiers[Math.min(tiers.length - 1, Math.floor((wins / played) * tiers.length))],
  }));
}

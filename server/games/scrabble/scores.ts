/*
 * Turns finished matches and reported practice games into rows of scrabble_scores, and builds the
 * statistics page from them. A request for statistics first takes in matches that aren't scored
 * yet, then reads the leaders. These are remembered for the whole school, so nothing about the
 * viewer may enter them; what a particular viewer may see is cut out afterwards. Practice goes its
 * own way: it earns XP and stands on the bot leaderboards, but stays out of the rankings among
 * people.
 */
import { wordAchievements } from '../../../src/games/rules/scrabble/achievements.ts';
import { botLevelOf, scrabbleBotLevels } from '../../../src/games/rules/scrabble/bots.ts';
import { parseWordScores } from '../../../src/games/rules/scrabble/moves.ts';
import { managers } from '../../core/callers.ts';
import type { Database } from '../../core/database.ts';
import { invalid } from '../../core/errors.ts';
import { oneOf, optional, readFields, text, wholeNumber } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { withoutStrangers } from '../table/families.ts';
import { readMatch, type Stored } from '../table/matches.ts';
import { isAmongPeople } from '../table/results.ts';
import { ownProfile, playersById, profileOf } from './people.ts';
import { isValidResult, roundsThatCount, type ScrabbleRoom, xpOfSeat } from './room.ts';

/** The whole school waits for it: of an old file, the others follow with the next requests. */
const mostAtOnce = 100;

/** Takes the matches that have ended since into the records. */
export function keepNewScores(db: Database): void {
  // INDEXED BY makes SQLite fail rather than scan the whole table, so the WHERE has to keep
  // matching the condition of that index. The newest matches come first.
  const matches = db.all<{ id: number }>(
    `SELECT id FROM game_matches INDEXED BY scrabble_matches_to_score
     WHERE kind = 'scrabble' AND status = 'finished' AND is_scored = 0
     ORDER BY id DESC LIMIT ${mostAtOnce}`,
  );
  for (const { id } of matches) {
    // A file from before the matches were marked has the scores already.
    if (!db.get('SELECT 1 FROM scrabble_scores WHERE match_id = ?', [id])) {
      // A seat without a user gets no row.
      const match = readMatch<ScrabbleRoom>(db, 'scrabble', id);
      for (const { side, user_id } of match.seats) if (user_id !== null) keepScore(db, match, side, user_id);
    }
    // The mark is set even when no row was written. Otherwise such a match would come back with
    // each request and take up places within the limit.
    db.run('UPDATE game_matches SET is_scored = 1 WHERE id = ?', [id]);
  }
}

/**
 * Reduces the moves of one seat to its best figures and writes them as a single row.
 */
function keepScore(db: Database, match: Stored<ScrabbleRoom>, seat: number, user: number): void {
  const { game } = match;
  const plays = game.moves.filter((move) => move.seat === seat && move.type === 'play');
  const words = plays.flatMap(parseWordScores);
  // toSorted works on a copy and keeps the order of equals, so of two words with the same points
  // the one played earlier wins. Without a play there is no first element, and the row gets NULL
  // and 0.
  const best = words.toSorted((one, other) => other.points - one.points)[0];
  const longest = words.toSorted((one, other) => other.word.length - one.word.length)[0];
  const play = plays.toSorted((one, other) => other.points - one.points)[0];
  // A match that isn't among people is filed under 'bots' whatever its game type. That keeps it
  // out of the rankings, which ask for 'classic' or 'ranked', and out of the word achievements.
  db.run(
    `INSERT INTO scrabble_scores (user_id, match_id, seat, play_mode, category, turn_minutes, is_valid, score, xp,
       best_word, best_word_points, best_play, best_play_points, longest_word, achievements)
     VALUES (:user, :match, :seat, :play_mode, :category, :turn_minutes, :is_valid, :score, :xp,
       :best_word, :best_word_points, :best_play, :best_play_points, :longest_word, :achievements)`,
    {
      user,
      match: match.id,
      seat,
      play_mode: game.play_mode,
      category: isAmongPeople(match) ? game.game_type : 'bots',
      turn_minutes: game.turn_minutes,
      is_valid: isValidResult(game),
      score: game.players[seat]?.score ?? 0,
      xp: xpOfSeat(match, seat),
      best_word: best?.word ?? null,
      best_word_points: best?.points ?? 0,
      best_play: play?.words ?? null,
      best_play_points: play?.points ?? 0,
      longest_word: longest?.word ?? null,
      achievements: JSON.stringify(wordAchievements(words)),
    },
  );
}

/** More than anyone has made in a game, and in one play. */
const highestGame = 4_000;
/**
 * Multiplied by the player's own turns below, so it matters in very short games: two turns allow
 * 3,600 points, while from three turns on highestGame is the lower limit.
 */
const highestPlay = 1_800;
const mostBingos = 14;

/** A practice game, of which the server knows only what the device says: figures that no game can give are refused. */
export function recordPractice({ db, now, viewer, body }: Call) {
  // The accepted levels come from the rules themselves, so botLevelOf further down gets an id from
  // that list.
  const levels = scrabbleBotLevels.map(({ id }) => id);
  const report = readFields(body, {
    client_id: text(64),
    bot_level: oneOf(...levels),
    score: wholeNumber(-200, highestGame),
    opponent_score: wholeNumber(-200, highestGame),
    turns: wholeNumber(1, 1_000),
    players: wholeNumber(2, 4),
    bingos: wholeNumber(0, mostBingos),
    finish_reason: optional(text(30)),
  });
  const { client_id, bot_level, score, turns, players, bingos, finish_reason } = report;
  // Rounded up because whoever begins may have had one turn more: 31 turns of two players can be
  // 16 of one's own.
  const ownTurns = Math.ceil(turns / players);
  // The figures must also fit each other. A bingo takes a turn of its own, and each brings 50
  // points, of which at most 200 may be lost again: with two bingos, a score below -100 is
  // refused.
  if (bingos > ownTurns || score > ownTurns * highestPlay || score < bingos * 50 - 200) {
    throw invalid({ score: ['No game ends like this.'] });
  }
  const user = viewer.account.id;
  // A report that is sent again gets the first answer, with no second row and no second XP.
  // Without this lookup the insert would break UNIQUE (user_id, client_id).
  const known = db.get<{ is_valid: number; xp: number }>(
    'SELECT is_valid, xp FROM scrabble_scores WHERE user_id = ? AND client_id = ?',
    [user, client_id],
  );
  if (known) return { result_valid: Boolean(known.is_valid), xp_awarded: known.xp };

  // A game counts if enough full rounds were played and it came to a regular end. A missing
  // finish_reason matches neither of the two.
  const result_valid =
    turns >= roundsThatCount * players && ['tiles_out', 'passes'].includes(finish_reason ?? '');
  const share = botLevelOf(bot_level).xpRate / 100;
  // A negative score is raised to 0 before the bingos are added, so it can't eat up their 25
  // points each. At a rate of 35, 300 points and one bingo give 105 + 25 = 130.
  const xp = result_valid ? Math.max(0, Math.floor(score * share)) + 25 * bingos : 0;
  // A game that doesn't count is stored too, so that a repeated report finds it and gets the same
  // refusal of XP.
  db.run(
    `INSERT INTO scrabble_scores (user_id, client_id, category, bot_level, is_valid, score, xp)
     VALUES (?, ?, 'bots', ?, ?, ?, ?)`,
    [user, client_id, bot_level, result_valid, score, xp],
  );
  // The general results, which carry the XP, take in valid games alone. The opponent's score is
  // needed just for win, loss or draw and isn't kept.
  if (result_valid) {
    const result = score > report.opponent_score ? 'win' : score < report.opponent_score ? 'loss' : 'draw';
    db.run(
      `INSERT INTO game_results (user_id, kind, client_id, result, xp, finished_at)
       VALUES (?, 'scrabble', ?, ?, ?, ?)`,
      [user, client_id, result, xp, now.toISOString()],
    );
  }
  return { result_valid, xp_awarded: xp };
}

/**
 * Already contains the WHERE, so whoever uses it adds conditions with AND and has to bind :school.
 */
const ofSchool = `scrabble_scores c JOIN users u ON u.id = c.user_id AND u.is_active = 1
  WHERE u.school_id = :school AND c.is_valid`;
/**
 * The clock has three cases: 'all' takes any, a number takes that many minutes, and a request
 * without one ends as NULL and finds the games that have no turn_minutes. This last case needs IS,
 * because = is never true for NULL.
 */
const asked = `${ofSchool} AND c.match_id IS NOT NULL AND c.play_mode = :mode AND c.category = :category
  AND (:clock = 'all' OR c.turn_minutes IS CAST(nullif(:clock, '') AS INTEGER))`;
/** Each team of each match; a pair is the same one wherever the two have sat. */
const teamGames = `SELECT group_concat(user_id) AS pair, sum(score) AS score,
    json_group_array(json_object('user_id', user_id, 'name', name)) AS members
  FROM (SELECT c.match_id, c.seat % 2 AS side, c.user_id, u.spoken_name AS name, c.score FROM ${asked}
        ORDER BY c.match_id, side, c.user_id)
  GROUP BY match_id, side`;

/**
 * New scores must be in the table before the leaders are read, or a match that has just ended
 * would be missing.
 */
export function scrabbleStats(call: Call) {
  const { db, viewer, query } = call;
  keepNewScores(db);
  const school = viewer.school_id;
  // An unknown mode or category falls back to the default. These values go both into the SQL and
  // into the key under which the leaders are remembered.
  const values: Asked = {
    school,
    mode: query.play_mode === 'team' ? 'team' : 'individual',
    category: query.category === 'ranked' ? 'ranked' : 'classic',
    clock: query.turn_minutes ?? '',
  };
  return {
    my_profile: ownProfile(call),
    can_admin: managers.include(viewer),
    my_word_achievements: achievementsOf(db, viewer.account.id),
    ...shownTo(
      call,
      db.remembered(`scrabble leaders ${viewer.school_year_id} ${JSON.stringify(values)}`, () =>
        findLeaders(call, values),
      ),
    ),
  };
}

/**
 * The field names are the named parameters of the SQL in asked.
 */
type Asked = { school: number | null; mode: string; category: string; clock: string };
type Named = { user_id: number; name: string };

/** The same for the whole school. */
function findLeaders(call: Call, values: Asked) {
  const { db } = call;
  const { school } = values;
  const top = db.all<{ user_id: number; total_score: number }>(
    `SELECT c.user_id, sum(c.score) AS total_score FROM ${asked}
     GROUP BY c.user_id ORDER BY total_score DESC, u.spoken_name LIMIT 10`,
    values,
  );
  const people = playersById(
    call,
    top.map(({ user_id }) => user_id),
  );
  // Both arguments are pasted into the SQL as they are, so they must be fixed text from this code,
  // never something out of a request. Rows with 0 are left out, and of equal figures the earliest
  // row stands.
  const best = (column: string, what: string) =>
    db.all<Named>(
      `SELECT ${what}, c.user_id, u.spoken_name AS name FROM ${asked} AND c.${column} > 0
       ORDER BY c.${column} DESC, c.id LIMIT 1`,
      values,
    );
  // The mode is set to 'team' here, so the team records appear even when individual play was asked
  // for. The members arrive as JSON text and are parsed before they are remembered.
  const teams = (what: string) =>
    db
      .all<{ members: string }>(`SELECT members, ${what}`, { ...values, mode: 'team' })
      .map(({ members, ...team }) => ({ ...team, members: JSON.parse(members) as Named[] }));
  return {
    top: top.map(({ user_id, total_score }) => {
      // A leader whom playersById doesn't return still keeps the line, with an empty name and the
      // profile of 0 XP.
      const { name = '', is_teacher, section, grade_level, xp = 0 } = people.get(user_id) ?? {};
      return { user_id, name, is_teacher, section, grade_level, profile: profileOf({ xp }), total_score };
    }),
    top_teams: teams(
      `sum(score) AS total_score FROM (${teamGames}) GROUP BY pair ORDER BY total_score DESC, members LIMIT 10`,
    ),
    bot_leaderboards: ['college', 'professional', 'expert'].map(
      (level) => [level, botLeaders(db, school, level)] as const,
    ),
    highest_game: best('score', 'c.score'),
    highest_team_game: teams(`score FROM (${teamGames}) ORDER BY score DESC LIMIT 1`),
    highest_word: best('best_word_points', 'c.best_word AS word, c.best_word_points AS points'),
    highest_play: best('best_play_points', 'c.best_play AS words, c.best_play_points AS points'),
    longest_words: db.all(
      `SELECT DISTINCT c.longest_word AS word FROM ${asked} AND c.longest_word IS NOT NULL
       ORDER BY length(c.longest_word) DESC, word LIMIT 5`,
      values,
    ),
  };
}

/** The leaders as the viewer may read them: some are strangers to a family. */
function shownTo(call: Call, leaders: ReturnType<typeof findLeaders>) {
  // The line of the team stays in any case; its names are joined from what withoutStrangers
  // leaves, and the member list itself isn't passed on.
  const withNames = ({ members, ...team }: (typeof leaders.top_teams)[number]) => ({
    ...team,
    names: withoutStrangers(call, members)
      .map(({ name }) => name)
      .join(' + '),
  });
  // The overrides must come after the spread, or the unfiltered lists would go out. A record that
  // is hidden from the viewer becomes null; the next best doesn't move up, because a single row
  // was read. The longest words carry no names and pass unchanged.
  return {
    ...leaders,
    top: withoutStrangers(call, leaders.top),
    top_teams: leaders.top_teams.map(withNames),
    bot_leaderboards: Object.fromEntries(
      leaders.bot_leaderboards.map(([level, lines]) => [level, withoutStrangers(call, lines)]),
    ),
    highest_game: withoutStrangers(call, leaders.highest_game)[0] ?? null,
    highest_team_game: leaders.highest_team_game.map(withNames)[0] ?? null,
    highest_word: withoutStrangers(call, leaders.highest_word)[0] ?? null,
    highest_play: withoutStrangers(call, leaders.highest_play)[0] ?? null,
  };
}

/**
 * Builds on ofSchool rather than asked, because practice rows have no match. The bot level is
 * written by recordPractice and not by keepScore, so these sums come from practice, whatever mode
 * or clock was asked for.
 */
const botLeaders = (db: Database, school: number | null, level: string) =>
  db.all<Named & { total_xp: number }>(
    `SELECT c.user_id, u.spoken_name AS name, sum(c.xp) AS total_xp FROM ${ofSchool} AND c.bot_level = :level
     GROUP BY c.user_id ORDER BY total_xp DESC, name LIMIT 10`,
    { school, level },
  );

/**
 * json_each opens the stored object of each game into rows, which are then summed by threshold:
 * {"20": 1} and {"20": 2, "30": 1} give 3 for 20 and 1 for 30.
 */
export function achievementsOf(db: Database, user: number): Record<string, number> {
  const rows = db.all<{ threshold: string; words: number }>(
    `SELECT a.key AS threshold, sum(a.value) AS words FROM scrabble_scores c, json_each(c.achievements) a
     WHERE c.user_id = ? AND c.is_valid AND c.category <> 'bots' GROUP BY a.key`,
    [user],
  );
  return Object.fromEntries(rows.map(({ threshold, words }) => [threshold, words]));
}

/*
 * Reads active users of the viewer's school, with their section and grade in the viewer's school
 * year and their scrabble totals, and turns XP into a level profile. The lookups run through
 * `schoolPlayers`, which takes school and year from the viewer; `playersById` narrows it to given
 * ids, and `ownProfile` narrows that to the caller.
 */
import { scrabbleLevelFromXp } from '../../../src/games/rules/scrabble/levels.ts';
import type { Call } from '../../core/request.ts';

/** What schoolmates see of each other in a game. How old someone is stays with the school. */
export type SchoolPlayer = {
  id: number;
  name: string;
  is_teacher: boolean;
  section: string | null;
  grade_level: number | null;
  section_id: number | null;
  xp: number;
  high_score: number;
};

const columns = `u.id, u.spoken_name AS name, u.teacher_id IS NOT NULL AS is_teacher,
  s.section_name AS section, g.level AS grade_level, e.section_id,
  coalesce((SELECT sum(r.xp) FROM game_results r WHERE r.kind = 'scrabble' AND r.user_id = u.id), 0) AS xp,
  coalesce((SELECT max(c.score) FROM scrabble_scores c
            WHERE c.user_id = u.id AND c.is_valid AND c.category <> 'bots'), 0) AS high_score`;

/**
 * The left joins keep people without a stay in that year; their section and grade are null.
 */
const tables = `users u LEFT JOIN stays_now e ON e.learner_id = u.student_id AND e.school_year_id = :year
  LEFT JOIN sections s ON s.id = e.section_id LEFT JOIN grade_levels g ON g.id = s.grade_level_id`;

type Person = Omit<SchoolPlayer, 'is_teacher'> & { is_teacher: number };

/**
 * `where` becomes part of the SQL text, so values belong in `values` and are bound by name. `year`
 * and `school` come after the spread, so a caller can't replace them.
 */
export function schoolPlayers(
  { db, viewer }: Pick<Call, 'db' | 'viewer'>,
  where: string,
  values: Record<string, string | number | null> = {},
): SchoolPlayer[] {
  return db
    .all<Person>(
      `SELECT ${columns} FROM ${tables} WHERE u.is_active = 1 AND u.school_id = :school AND ${where}`,
      {
        ...values,
        year: viewer.school_year_id,
        school: viewer.school_id,
      },
    )
    .map((person) => ({ ...person, is_teacher: Boolean(person.is_teacher) }));
}

export function playersById(call: Pick<Call, 'db' | 'viewer'>, ids: number[]): Map<number, SchoolPlayer> {
  // The ids travel as one JSON array, so the SQL stays the same however many there are. Whoever is
  // inactive or at another school is missing from the map.
  const people = schoolPlayers(call, 'u.id IN (SELECT value FROM json_each(:ids))', {
    ids: JSON.stringify(ids),
  });
  return new Map(people.map((person) => [person.id, person]));
}

export const profileOf = ({ xp }: Pick<SchoolPlayer, 'xp'>) => scrabbleLevelFromXp(xp);

export const levelForRanked = 15;

export function ownProfile(call: Call) {
  const { id } = call.viewer.account;
  return profileOf(playersById(call, [id]).get(id) ?? { xp: 0 });
}

/*
 * Answers one search text with sections, learners, teachers, payments and resources, each looked
 * up within what the viewer may see. The text is reduced to a few plain words first; sections are
 * then matched in memory and people in SQL, while payments and resources come from their own
 * modules. Only when no kind has a match are near spellings offered, taken from the names of
 * people and sections found for the same viewer, so that a suggestion doesn't give away other
 * names.
 */
import type { SearchReply, SearchResult } from '../../src/app/search/api.ts';
import { mostOfKind as most } from '../../src/app/search/mostOfKind.ts';
import { spelledAlike } from '../../src/app/search/spelledAlike.ts';
import { finderOf, holdsWords, plainText, searchWords } from '../../src/app/textSearch.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { listRecords } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { columnsHold, mostWords } from '../core/wordSearch.ts';
import { findPayments } from '../payments/search.ts';
import { findResources } from '../resources/search.ts';
import { idList, learnerIdsInReach, sectionsInReach } from './reach.ts';
import { teachersFor } from './records.ts';

export const searchRoutes: Routes = { 'GET /tavrel/search': everyone(search) };

/**
 * The detail is the second line of a result: grade and section for a learner, the position, if
 * any, for a teacher.
 */
type Person = { id: number; list_name: string; detail: string | null };

/** The records that the viewer may know of, by the words of their names or numbers. */
function search(call: Call): SearchReply {
  const { db, viewer, query } = call;
  // Cutting the words here bounds the work for a long pasted text, in the queries as well as in
  // the suggestions.
  const asked = plainText(query.q ?? '')
    .split(' ')
    .slice(0, mostWords)
    .join(' ');
  // An empty text sets no condition on names, as the suggestions below make use of, so it has to
  // end here.
  if (!asked) return { results: [] };
  const matches = finderOf(asked);
  const sections = sectionsInReach(db, viewer);
  // The order of the kinds here is that of the reply. Sections, people and payments are cut kind
  // by kind, so that many learners can't push out a teacher.
  const found: SearchResult[] = [
    ...sections
      .filter(({ section_name, grade_name }) => matches(grade_name, section_name))
      .slice(0, most)
      .map(({ id, section_name, grade_name }) => ({
        type: 'section',
        id,
        title: section_name,
        subtitle: grade_name,
        path: `/sections?section=${id}`,
      })),
    ...bySurname(findLearners(call, asked), asked).map((learner) =>
      resultOf('learner', '/students', learner),
    ),
    ...bySurname(findTeachers(call, asked), asked).map((teacher) =>
      resultOf('teacher', '/teachers', teacher),
    ),
    ...findPayments(call, matches).slice(0, most),
    ...findResources(call, { asked, finds: matches, most }),
  ];
  if (found.length) return { results: found, suggestions: [] };
  const people = [...findLearners(call, ''), ...findTeachers(call, '')];
  const known = [...people.map((person) => person.list_name), ...sections.map((row) => row.base_name)];
  return { results: [], suggestions: spelledAlike(asked.split(' '), known) };
}

/** The surname of one is the middle name of many others: whoever is called so in the first place comes first. */
function bySurname(people: Person[], asked: string): Person[] {
  const words = searchWords(asked);
  const ranked = people.map((person) => {
    // A surname may have several words: for "dela cruz", "Dela Cruz, Juan" counts 2 and "Cruz, Ana
    // Dela" counts 1.
    const surname = plainText(person.list_name.split(',')[0] ?? '');
    return { person, held: words.filter((word) => holdsWords(surname, [word])).length };
  });
  // The sort is stable, so people with equal counts stay in the order of their query. Cutting
  // before it could lose the very surname asked for.
  return ranked
    .sort((one, other) => other.held - one.held)
    .slice(0, most)
    .map(({ person }) => person);
}

/**
 * Finds only learners on a class list of the viewer's school year. The reach goes in as one JSON
 * value, however many learners it holds.
 */
function findLearners({ db, viewer }: Call, asked: string): Person[] {
  const { where, values } = columnsHold(['l.search_text', 'l.lrn'], asked);
  return db.all<Person>(
    `SELECT l.id, l.list_name, g.name || ' · ' || s.section_name AS detail
     FROM learners l JOIN class_lists e ON e.learner_id = l.id AND e.school_year_id = :year
     JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.id IN (SELECT value FROM json_each(:reach)) AND ${where}
     ORDER BY l.sort_name`,
    { year: viewer.school_year_id, reach: idList(learnerIdsInReach(db, viewer)), ...values },
  );
}

/**
 * Searches through the teachers' own record list, with the position added to the searched columns.
 * The query is replaced as a whole, so that no other parameter of the request filters the list.
 */
function findTeachers(call: Call, asked: string): Person[] {
  const kind = { ...teachersFor(call), searchIn: ['r.search_text', 'r.position'] };
  const { data } = listRecords({ ...call, query: { search: asked } }, kind);
  return data.map(({ id, list_name, position }) => ({ id, list_name, detail: position ?? null }) as Person);
}

const resultOf = (type: string, folder: string, { id, list_name, detail }: Person): SearchResult => ({
  type,
  id,
  title: list_name,
  subtitle: detail,
  path: `${folder}/${id}`,
});

import type { SearchReply, SearchResult, SearchSuggestion } from '../../src/app/search/api.ts';
import type { Teacher } from '../../src/directory/records.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { listRecords } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { findPayments } from '../payments/search.ts';
import { idList, learnerIdsInReach, sectionsInReach } from './reach.ts';
import { teachersFor } from './records.ts';

export const searchRoutes: Routes = { 'GET /tavrel/search': everyone(search) };

/** What a search finds of each kind. */
const most = 12;

type Person = { id: number; lastname: string; firstname: string; detail: string | null };

/** Few people type the accents of a name: "pena" finds Peña. */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** Learners, teachers, sections and payments that the viewer may know of, by the words of their names or numbers. */
function search(call: Call): SearchReply {
  const { db, viewer, query } = call;
  const terms = plain(query.q ?? '')
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 8);
  if (!terms.length) return { results: [] };
  const matches = (text: string) => {
    const words = plain(text);
    return terms.every((term) => words.includes(term));
  };

  const learners = db.all<Person & { lrn: string }>(
    `SELECT l.id, l.lastname, l.firstname, l.lrn, g.name || ' · ' || s.section_name AS detail
     FROM learners l JOIN class_lists e ON e.learner_id = l.id AND e.school_year_id = ?
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.id IN (SELECT value FROM json_each(?)) ORDER BY l.lastname, l.firstname`,
    [viewer.school_year_id, idList(learnerIdsInReach(db, viewer))],
  );
  const { data } = listRecords({ ...call, query: {} }, teachersFor(call));
  const teachers = (data as unknown as Teacher[]).map(({ id, lastname, firstname, position = null }) => ({
    id,
    lastname,
    firstname,
    detail: position,
  }));
  const sections = sectionsInReach(db, viewer);
  const found: SearchResult[] = [
    ...sections
      .filter(({ section_name, grade_name }) => matches(`${grade_name} ${section_name}`))
      .slice(0, most)
      .map(({ id, section_name, grade_name }) => ({
        type: 'section',
        id,
        title: section_name,
        subtitle: grade_name,
        path: `/sections?section=${id}`,
      })),
    ...learners
      .filter((learner) => matches(`${textOf(learner)} ${learner.lrn}`))
      .slice(0, most)
      .map((learner) => resultOf('learner', '/students', learner)),
    ...teachers
      .filter((teacher) => matches(`${textOf(teacher)} ${teacher.detail ?? ''}`))
      .slice(0, most)
      .map((teacher) => resultOf('teacher', '/teachers', teacher)),
    ...findPayments(call, matches).slice(0, most),
  ];
  if (found.length) return { results: found, suggestions: [] };
  const names = [...learners, ...teachers].flatMap((person) => [person.lastname, person.firstname]);
  return {
    results: [],
    suggestions: spelledAlike(terms, [...names, ...sections.map((row) => row.base_name)]),
  };
}

const textOf = ({ lastname, firstname }: Person) => `${firstname} ${lastname}, ${firstname}`;

const resultOf = (
  type: string,
  folder: string,
  { id, lastname, firstname, detail }: Person,
): SearchResult => ({
  type,
  id,
  title: `${lastname}, ${firstname}`,
  subtitle: detail,
  path: `${folder}/${id}`,
});

/** The query with each unknown word replaced by the known one that is nearest to it. */
export function spelledAlike(terms: string[], known: string[]): SearchSuggestion[] {
  const words = [...new Set(known.flatMap((name) => name.toLowerCase().split(/\s+/)))];
  const nearest = terms.map((term) => {
    if (words.some((word) => plain(word).includes(term))) return term;
    const allowed = term.length < 5 ? 1 : 2;
    let best: { word: string; distance: number } | null = null;
    for (const word of words) {
      const distance = editDistance(term, plain(word), allowed);
      if (distance <= allowed && (!best || distance < best.distance)) best = { word, distance };
    }
    return best?.word;
  });
  if (nearest.some((word) => word === undefined)) return [];
  const query = nearest.join(' ');
  return query === terms.join(' ') ? [] : [{ query, label: query }];
}

/** How many letters must be changed, added or left out; beyond `most` it only says that there are more. */
function editDistance(one: string, other: string, most: number): number {
  if (Math.abs(one.length - other.length) > most) return most + 1;
  let above = Array.from({ length: other.length + 1 }, (_, column) => column);
  for (const [row, letter] of [...one].entries()) {
    const line = [row + 1];
    for (const [column, counterpart] of [...other].entries()) {
      const kept = (above[column] ?? 0) + (letter === counterpart ? 0 : 1);
      line.push(Math.min(kept, (above[column + 1] ?? 0) + 1, (line[column] ?? 0) + 1));
    }
    if (Math.min(...line) > most) return most + 1;
    above = line;
  }
  return above.at(-1) ?? 0;
}

/*
 * Builds the rows for small board game tournaments and for the Scrabble seasons. Ids are given
 * here by position, so that entries can name their bracket and class cups their parent without
 * asking the database. Usernames are looked up among the users passed in, who must therefore have
 * their ids already.
 */
import type { Section } from './sections.ts';

/**
 * The first name of entries is also the host of the bracket.
 */
const events = [
  { kind: 'chess', name: 'Buwan ng Wika Chess Cup', entries: ['teacher', 'beadle', 'adviser'] },
  { kind: 'dama', name: 'Dama after class', entries: ['beadle'] },
  { kind: 'damath', name: 'Math Month Damath', entries: ['beadle'] },
  { kind: 'generals', name: 'Foundation Day Generals', entries: ['beadle'] },
];

/** The small tournaments, and the seasons of Scrabble: nobody can make these in the client. */
export function buildGameEvents(
  users: { id: number; username: string }[],
  sections: readonly Section[],
  now: Date,
) {
  const idOf = (name: string) => users.find(({ username }) => username === name)?.id ?? 0;
  return {
    scrabble_seasons: buildSeasons(sections, now),
    game_brackets: events.map(({ kind, name, entries: [host = ''] }, index) => ({
      id: index + 1,
      kind,
      school_id: 1,
      name,
      host_id: idOf(host),
      created_at: now.toISOString(),
    })),
    game_bracket_entries: events.flatMap(({ entries }, index) =>
      entries.map((name) => ({ bracket_id: index + 1, user_id: idOf(name) })),
    ),
  };
}

/** A cup of one grade, for which each class plays by itself first, and one for pairs. */
function buildSeasons(sections: readonly Section[], now: Date) {
  const current = sections.filter(({ school_id, school_year_id }) => school_id === 1 && school_year_id === 2);
  const narra = current.find(({ section_name }) => section_name === 'Narra');
  // The classes are those of Narra's own grade; without a Narra this year the list is empty, and
  // only the cup and the pairs' season remain.
  const classes = current.filter(({ grade_level_id }) => grade_level_id === narra?.grade_level_id);
  // What the seasons have in common; each one below overrides the fields in which it differs.
  const season = {
    school_id: 1,
    parent_id: null,
    section_id: null,
    grade_level_id: null,
    format: 'individual',
    teammate_mode: null,
    created_at: now.toISOString(),
  };
  // The cup must keep id 1, to which the class cups point as their parent. With three classes,
  // these get the ids 2, 3 and 4, and the pairs' season gets 5.
  return [
    {
      ...season,
      id: 1,
      name: 'Scrabble Cup',
      scope_type: 'grade',
      grade_level_id: narra?.grade_level_id ?? null,
    },
    ...classes.map(({ id, section_name }, at) => ({
      ...season,
      id: at + 2,
      parent_id: 1,
      name: `Scrabble Cup: ${section_name}`,
      scope_type: 'section',
      section_id: id,
    })),
    {
      ...season,
      id: classes.length + 2,
      name: 'Word Partners',
      scope_type: 'section',
      section_id: narra?.id ?? null,
      format: 'doubles',
      teammate_mode: 'selection',
    },
  ];
}

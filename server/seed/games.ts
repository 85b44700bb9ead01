const events = [
  { kind: 'chess', name: 'Buwan ng Wika Chess Cup', entries: ['teacher', 'beadle', 'parent'] },
  { kind: 'dama', name: 'Dama after class', entries: ['beadle'] },
  { kind: 'damath', name: 'Math Month Damath', entries: ['beadle'] },
  { kind: 'generals', name: 'Foundation Day Generals', entries: ['beadle'] },
];

const seasons = [
  { id: 1, parent_id: null, name: 'Scrabble Cup', format: 'individual', teammate_mode: null },
  { id: 2, parent_id: 1, name: 'Scrabble Cup: first half', format: 'individual', teammate_mode: null },
  { id: 3, parent_id: 1, name: 'Scrabble Cup: second half', format: 'individual', teammate_mode: null },
  { id: 4, parent_id: null, name: 'Word Partners', format: 'doubles', teammate_mode: 'selection' },
];

/** Small tournaments, and those of Scrabble; nobody can make these in the client. */
export function buildGameEvents(users: { id: number; username: string }[], now: Date) {
  const idOf = (name: string) => users.find(({ username }) => username === name)?.id ?? 0;
  return {
    scrabble_seasons: seasons.map((season) => ({
      ...season,
      school_id: 1,
      scope_type: 'school',
      created_at: now.toISOString(),
    })),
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

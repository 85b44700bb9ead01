const events = [
  { kind: 'chess', name: 'Buwan ng Wika Chess Cup', entries: ['teacher', 'beadle', 'parent'] },
  { kind: 'dama', name: 'Dama after class', entries: ['beadle'] },
  { kind: 'damath', name: 'Math Month Damath', entries: ['beadle'] },
  { kind: 'generals', name: 'Foundation Day Generals', entries: ['beadle'] },
];

/** Small tournaments that still look for players. The first one who has entered is the host. */
export function buildGameEvents(users: { id: number; username: string }[], now: Date) {
  const idOf = (name: string) => users.find(({ username }) => username === name)?.id ?? 0;
  return {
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

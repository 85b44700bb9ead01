/** Who makes the first move; the host is whoever opens the game. */
export const firstPlayers = [
  { value: 'random', label: 'Random' },
  { value: 'host', label: 'You first' },
  { value: 'opponent', label: 'Opponent first' },
] as const;
export type FirstPlayer = (typeof firstPlayers)[number]['value'];

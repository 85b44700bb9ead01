/** Beside clocks that stand still; empty once every player has seen the board. */
export const clocksWait = (awaits: string[] = []): string =>
  awaits.length > 0 ? `The clocks start when ${awaits.join(' and ')} can see the board.` : '';

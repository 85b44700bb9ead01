import { useEffect, useRef } from 'react';

type Turn = {
  isDue: boolean;
  /** Of the board on which the bot is to move. */
  version: number | undefined;
  /** In milliseconds; so that the player sees what has happened before. */
  wait: number;
  ask: () => void;
};

/** Asks the server for the move of a bot once the board has come to rest. */
export function useBotTurn({ isDue, version, wait, ask }: Turn): void {
  const latest = useRef(ask);
  latest.current = ask;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each board has a turn of its own
  useEffect(() => {
    if (!isDue) return;
    const timer = setTimeout(() => latest.current(), wait);
    return () => clearTimeout(timer);
  }, [isDue, version, wait]);
}

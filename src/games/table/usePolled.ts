import { useRef } from 'react';
import type { AppEvents } from '@/app/events';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';

type Options = { every: number; events?: readonly (keyof AppEvents)[]; enabled?: boolean };

/** What is asked for all the time. A failure is in sight until the next answer, so that nothing flickers. */
export function usePolled<T>(
  load: (signal: AbortSignal) => Promise<T>,
  inputs: readonly (string | number | null)[],
  { every, events, enabled = true }: Options,
): Loaded<T> {
  const loaded = useLoad(load, inputs, { enabled });
  usePoll(loaded, { every, events });
  const key = JSON.stringify([enabled, inputs]);
  const last = useRef({ key, error: '' });
  const isAnswered = !loaded.loading;
  if (isAnswered || last.current.key !== key) last.current = { key, error: isAnswered ? loaded.error : '' };
  return { ...loaded, error: last.current.error };
}

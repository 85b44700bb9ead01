import { useEffect, useRef } from 'react';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';

export type QueueCount = {
  /** Changes that wait on this device for the server. */
  waiting: number;
  /** Writes that the server has refused. */
  refused: number;
};

/**
 * Counts the writes on this device that concern what a page shows, which `inputs` name. `onFewer` is called when some
 * have been delivered or refused: the server knows which.
 */
export function useQueuedWrites(
  count: () => Promise<QueueCount>,
  inputs: readonly (string | number)[],
  onFewer: () => void,
): QueueCount {
  const { data, reload } = useLoad(count, inputs);
  const { waiting, refused } = data ?? { waiting: 0, refused: 0 };
  useEffect(() => listen('nimbra:tavrel-offline-changed', () => void reload()), [reload]);

  const shown = JSON.stringify(inputs);
  const last = useRef({ shown, waiting });
  useEffect(() => {
    const fewer = last.current.shown === shown && waiting < last.current.waiting;
    last.current = { shown, waiting };
    if (fewer) onFewer();
  }, [shown, waiting, onFewer]);

  return { waiting, refused };
}

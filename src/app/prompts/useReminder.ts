import { useEffect, useState } from 'react';

/** Whom to remind, looked up once this is `enabled`; null until then and after `close`. */
export function useReminder<Learner>(
  enabled: boolean,
  learnerToAsk: (signal: AbortSignal) => Promise<Learner | null>,
): { learner: Learner | null; close: () => void } {
  const [learner, setLearner] = useState<Learner | null>(null);
  useEffect(() => {
    if (!enabled) return;
    const controller = new AbortController();
    // Without an answer there is nothing to remind of.
    learnerToAsk(controller.signal).then(setLearner, () => undefined);
    return () => controller.abort();
  }, [enabled, learnerToAsk]);
  return { learner, close: () => setLearner(null) };
}

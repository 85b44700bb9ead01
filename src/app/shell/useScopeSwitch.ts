import { useEffect, useRef, useState } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { describeRequestError } from '@/app/http/reply';
import { selectScope } from '@/app/http/schoolScope';
import { getWorkMode } from '@/app/http/workMode';
import { mayLeavePage } from '@/app/ui/unsavedPages';
import { contextFallback, lastingChoice, type OpenedContext, openContext } from './openContext';

export type ScopeSwitch = {
  /** The choice that is on its way to the screen. */
  chosen: RequestScope | null;
  error: string;
  dismissError: () => void;
  choose: (scope: RequestScope) => Promise<void>;
};

/**
 * Moves the workspace to another school or year. The choice takes effect with its context: until then what is on
 * the screen, and what it saves, belongs to the former one, which also stays when the new one can't be opened.
 */
export function useScopeSwitch(userId: number, show: (opened: OpenedContext) => void): ScopeSwitch {
  const [chosen, setChosen] = useState<RequestScope | null>(null);
  const [error, setError] = useState('');
  const newest = useRef<RequestScope | null>(null);

  useEffect(
    () => () => {
      newest.current = null;
    },
    [],
  );

  async function choose(scope: RequestScope): Promise<void> {
    if (!(await mayLeavePage())) return;
    const workMode = getWorkMode();
    // What the user may see there under another work mode says nothing about the present one.
    const counts = () => newest.current === scope && getWorkMode() === workMode;
    newest.current = scope;
    setChosen(scope);
    setError('');
    try {
      const opened = await openContext(userId, scope);
      if (counts()) {
        selectScope(lastingChoice(scope, opened));
        show(opened);
      }
    } catch (failure) {
      if (newest.current === scope) setError(describeRequestError(failure, contextFallback));
    }
    if (newest.current === scope) setChosen(null);
  }

  return { chosen, error, dismissError: () => setError(''), choose };
}

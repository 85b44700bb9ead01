import { useEffect, useLayoutEffect, useRef } from 'react';
import type { SchoolContext } from '@/app/access/types';
import { now } from '@/app/dates/clock';
import { isUnauthorized, type RequestScope } from '@/app/http/apiClient';
import { describeRequestError } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import { alignScopeWithUser, noteShownYear, selectScope, shownScope } from '@/app/http/schoolScope';
import { useLoad } from '@/app/http/useLoad';
import { heedFunctions } from '@/app/session/heedFunctions';
import type { AuthUser } from '@/app/session/types';
import { whenQuiet } from '@/app/ui/whenQuiet';
import { contextFallback, lastingChoice, type OpenedContext, openContext } from './openContext';
import { type ScopeSwitch, useScopeSwitch } from './useScopeSwitch';

/** A page stays open for days: by then its user may have other classes or another office, or the school another year. */
const goodFor = 3_600_000;

/** Waits until nothing on the page would be lost. */
const untilQuiet = (signal: AbortSignal) =>
  new Promise<void>((resolve) => {
    const giveUp = whenQuiet(resolve);
    signal.addEventListener('abort', giveUp);
  });

/** What was chosen under another function of the account may be closed to this one; the own school never is. */
async function openChosenOrOwn(user: AuthUser, signal: AbortSignal): Promise<OpenedContext> {
  // A late reply must not undo what the user has chosen since.
  const settle = (scope: RequestScope) => signal.aborted || selectScope(scope);
  const { school_id, school_year_id, home_school_id } = alignScopeWithUser(user);
  try {
    const opened = await openContext(user.id, { school_id, school_year_id });
    if (school_year_id) settle(lastingChoice({ school_id, school_year_id }, opened));
    const shown = shownScope().school_year_id;
    // The next school year has begun. What is being typed still belongs to this one.
    if (shown && shown !== opened.context.school_year?.id) await untilQuiet(signal);
    return opened;
  } catch (failure) {
    const isOwn = school_id === home_school_id && !school_year_id;
    if (mayPass(failure) || isUnauthorized(failure) || isOwn) throw failure;
    const opened = await openContext(user.id, { school_id: home_school_id });
    settle({ school_id: home_school_id });
    return opened;
  }
}

/** A refusal takes the place of what was shown; a lost connection or a failing server leaves it on the screen. */
async function openOrRefuse(
  user: AuthUser,
  signal: AbortSignal,
): Promise<OpenedContext | { refusal: string }> {
  try {
    return await openChosenOrOwn(user, signal);
  } catch (failure) {
    if (mayPass(failure)) throw failure;
    return { refusal: describeRequestError(failure, contextFallback) };
  }
}

type SchoolContextState = {
  context: SchoolContext | null;
  /** The user has changed the work mode, and what the new one allows is still on its way. */
  outdated: boolean;
  error: string;
  reload: () => Promise<void>;
  scopeSwitch: ScopeSwitch;
};

/** The school context of the signed-in user, on which the menu and every page depend. */
export function useSchoolContext(user: AuthUser): SchoolContextState {
  const workMode = user.active_work_mode;
  const askedAt = useRef(0);
  const { data, error, reload, setData } = useLoad(
    async (signal) => {
      askedAt.current = now().getTime();
      return { workMode, ...(await openOrRefuse(user, signal)) };
    },
    [user.id],
    { fallback: contextFallback },
  );
  const opened = data && 'context' in data ? data : null;
  const refusal = data && 'refusal' in data ? data.refusal : '';

  const yearId = opened?.context.school_year?.id;
  // Before the pages ask for their records.
  useLayoutEffect(() => noteShownYear(yearId), [yearId]);

  const shownUser = useRef(user);
  useEffect(() => {
    if (shownUser.current === user) return;
    shownUser.current = user;
    void reload();
  }, [user, reload]);

  useEffect(() => {
    if (opened && !opened.kept) heedFunctions(shownUser.current, opened.context.functions);
  }, [opened]);

  useEffect(() => {
    const look = () => {
      if (!document.hidden && now().getTime() - askedAt.current > goodFor) void reload();
    };
    document.addEventListener('visibilitychange', look);
    const timer = setInterval(look, 60_000);
    return () => {
      document.removeEventListener('visibilitychange', look);
      clearInterval(timer);
    };
  }, [reload]);

  const scopeSwitch = useScopeSwitch(user.id, (next) => setData({ workMode, ...next }));
  return {
    context: opened?.context ?? null,
    outdated: data?.workMode !== workMode,
    error: refusal || error,
    reload,
    scopeSwitch,
  };
}

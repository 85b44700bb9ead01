/*
 * Holds the session in one state and hands it, together with the operations on it, to the tree
 * through AuthContext. Restoring, signing in, signing out, a refused token and news from another
 * tab all end in setState; effects keyed on the user id, token and offline flag then start or stop
 * the work that goes with a session. Handlers that are registered once read the latest state
 * through a ref. Raising the attempt counter is what asks for the saved session again.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { isNativeShell } from '@/app/config/config';
import { listen } from '@/app/events';
import { getAuthToken, setUnauthorizedHandler } from '@/app/http/apiClient';
import { describeUnderWay } from '@/app/http/underWay';
import { untilAnswered } from '@/app/http/untilAnswered';
import { bidFarewell } from '@/app/saving/farewell';
import { whenQuiet } from '@/app/ui/whenQuiet';
import { keepReportingEndedTokens } from './endedTokens';
import { endSession } from './endSession';
import type { Enter } from './enterSession';
import { loginWithGoogle, registerGoogleStudent } from './googleSignIn';
import { isMakingWay, makeWay } from './makeWay';
import { awaitTextKey } from './ownTextKey';
import { keepPresence } from './presence';
import { refreshPendingApproval, switchWorkMode } from './renewUser';
import { left, restoreSession, signedOut } from './restore';
import { completeFirstLogin, completeMfa, login } from './signIn';
import { leaveWithOtherTab, signOut } from './signOut';
import { hearSignOuts } from './tabTokens';
import { watchTurn } from './turn';
import type { AuthSession, AuthState } from './types';
import { AuthContext } from './useAuth';

/**
 * With ready false, ProtectedRoute shows the waiting panel instead of sending the user to the
 * sign-in.
 */
const restoring: AuthState = { ...signedOut, ready: false };

async function registerForPush(): Promise<void> {
  const { renewNativePush } = await import('@/app/push/nativePush');
  await renewNativePush();
}

/** Owns the signed-in user and the token for as long as the page lives. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const [state, setState] = useState(restoring);
  const [attempt, setAttempt] = useState(0);
  const { user, token, ready, initializationError, offline = false } = state;

  const userId = user?.id;
  // Effects and operations with empty dependency lists would otherwise keep seeing the state of
  // the first render.
  const shown = useRef(state);

  useEffect(() => {
    setUnauthorizedHandler(async () => {
      const refused = getAuthToken();
      if (!refused) return false;
      // While this tab makes way, ending the session is left to makeWay, so the refusal must not
      // end it a second time.
      if (isMakingWay()) return true;
      const staysOpen = await endSession(refused, shown.current.user?.id);
      setState(signedOut);
      return staysOpen;
    });
    return () => setUnauthorizedHandler(null);
  }, []);

  useEffect(() => {
    shown.current = state;
  }, [state]);

  useEffect(() => {
    const stopReporting = keepReportingEndedTokens();
    const stopHearing = hearSignOuts(async (news) => {
      const token = getAuthToken();
      // Either match is enough to leave: if this tab holds token B for user 7 and the news names
      // token A and user 7, known is false but samePerson is true. leaveWithOtherTab is told which
      // case it was.
      const known = token !== null && news.tokens.includes(token);
      const samePerson = news.userId !== undefined && news.userId === shown.current.user?.id;
      if (!token || !(known || samePerson)) return;
      // Taken before the await, so that it describes what was under way when the news came, not
      // what is left after leaving.
      const unfinished = describeUnderWay();
      await leaveWithOtherTab(token, known);
      bidFarewell(unfinished);
      setState(left);
    });
    return () => {
      stopReporting();
      stopHearing();
    };
  }, []);

  useEffect(() => {
    if (!userId) return;
    return watchTurn(userId, async () => {
      // Whoever sits here by now must not read on while the last changes leave.
      setState(restoring);
      await makeWay(userId);
      setState(left);
    });
  }, [userId]);

  // React may run an effect twice; the saved session is asked for once in each attempt.
  const running = useRef<{ attempt: number; result: Promise<AuthState | null> } | null>(null);
  useEffect(() => {
    let current = true;
    // A second run of the effect with the same attempt shares the first promise; only a new
    // number, say 1 after 0, calls restoreSession again.
    if (running.current?.attempt !== attempt) running.current = { attempt, result: restoreSession() };
    void running.current.result.then((result) => {
      // A null result leaves the state as it is, and a result that comes after the cleanup is
      // dropped.
      if (current && result) setState(result);
    });
    return () => {
      current = false;
    };
  }, [attempt]);

  useEffect(() => {
    if (!initializationError) return;
    // What comes of it shows in the state.
    return untilAnswered(async () => {
      // The new number reruns the effect above. Unlike retryInitialization, this keeps the error
      // on show until a result replaces it.
      setAttempt((number) => number + 1);
      return false;
    });
  }, [initializationError]);

  useEffect(() => {
    if (userId && token && !offline) return keepPresence();
  }, [userId, token, offline]);

  useEffect(() => {
    if (userId && token) return awaitTextKey(userId);
  }, [userId, token]);

  useEffect(() => {
    // A failed registration is swallowed: the session goes on without it.
    if (isNativeShell && ready && userId && token && !offline) void registerForPush().catch(() => undefined);
  }, [ready, userId, token, offline]);

  // Built once, so the functions keep their identity and effects that depend on them, such as the
  // timer in PendingApprovalPage, aren't restarted by each change of state.
  const operations = useMemo(() => {
    // Replaces the whole state, so an offline flag from before doesn't outlive a sign-in; update
    // below merges instead.
    const enter: Enter = (user, token) => setState({ user, token, ready: true, initializationError: '' });
    const update = (change: Partial<AuthState>) => setState((was) => ({ ...was, ...change }));
    return {
      login: (input) => login(input, enter),
      completeMfa: (input) => completeMfa(input, enter),
      completeFirstLogin: (input) => completeFirstLogin(input, enter),
      loginWithGoogle: (credential) => loginWithGoogle(credential, enter),
      registerGoogleStudent: (record) => registerGoogleStudent(record, enter),
      refreshPendingApproval: () => refreshPendingApproval(update),
      switchWorkMode: (mode) => switchWorkMode(mode, update),
      async logout() {
        const { user, initializationError } = shown.current;
        // The session has ended since the press: what the device remembers may be that of the next person.
        if (!user && !initializationError) return;
        await signOut(user?.id);
        setState(left);
      },
      retryInitialization() {
        update({ ready: false, initializationError: '' });
        setAttempt((number) => number + 1);
      },
    } satisfies Partial<AuthSession>;
  }, []);

  useEffect(() => {
    let giveUp: (() => void) | undefined;
    // The functions that are left have other pages: what is being typed can still be read until its form is closed.
    const stopListening = listen('nimbra:function-lost', () => {
      // Several events before the quiet moment lead to one refresh; clearing giveUp lets a later
      // event schedule another.
      giveUp ??= whenQuiet(() => {
        giveUp = undefined;
        void operations.refreshPendingApproval();
      });
    });
    return () => {
      stopListening();
      giveUp?.();
    };
  }, [operations]);

  const session = useMemo<AuthSession>(
    () => ({ ...state, ...operations, authenticated: Boolean(state.user && state.token) }),
    [state, operations],
  );
  return <AuthContext value={session}>{children}</AuthContext>;
}

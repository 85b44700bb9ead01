import { useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { Outcome } from '@/app/http/useOperation';
import { parseAuthGate } from '@/app/session/authGate';
import type { AuthGate, FirstLoginResult, GoogleResult, SignInResult } from '@/app/session/types';
import { useAuth } from '@/app/session/useAuth';

type StepResult = SignInResult | FirstLoginResult | GoogleResult;

/** After a reset the owner gets a link by e-mail, which leads to the choice of a new password. */
export function gateOfLink(hash: string): AuthGate | null {
  const [, challenge] = hash.split('#password=');
  return challenge ? parseAuthGate({ password_change_required: true, challenge }) : null;
}

/**
 * The way through the sign-in: one step at a time, each of which may lead to a gate.
 * After the last one the session is signed in, and the page leaves by itself.
 */
export function useSignIn() {
  const session = useAuth();
  const navigate = useNavigate();
  const { pathname, search, hash, state } = useLocation();
  const [gate, setGate] = useState<AuthGate | null>(() => gateOfLink(hash));
  const [problem, setProblem] = useState<Outcome | null>(null);
  const [busy, setBusy] = useState(false);

  useEffect(() => {
    // The next person at this computer doesn't find it in the history.
    if (gateOfLink(hash)) navigate(pathname + search, { replace: true, state });
  }, [pathname, search, hash, state, navigate]);

  async function take(step: Promise<StepResult>) {
    setProblem(null);
    setBusy(true);
    try {
      const result = await step;
      if (result.ok) return;
      if ('gate' in result && result.gate) setGate(result.gate);
      else if ('registration' in result && result.registration) {
        navigate('/register/student', { state: { googleRegistration: result.registration } });
      } else setProblem({ text: result.message, failed: true, refused: result.refused });
    } finally {
      setBusy(false);
    }
  }

  const challenge = gate?.challenge ?? null;
  return {
    gate,
    problem,
    busy,
    login: (input: { identifier: string; password: string; remember: boolean }) => take(session.login(input)),
    completeMfa: (input: { code: string; remember: boolean }) =>
      take(session.completeMfa({ challenge, ...input })),
    completeFirstLogin: (input: {
      password: string;
      passwordConfirmation: string;
      acceptPrivacy: boolean;
      remember: boolean;
    }) => take(session.completeFirstLogin({ challenge, ...input })),
    loginWithGoogle: (credential: string) => take(session.loginWithGoogle(credential)),
    leaveGate() {
      // A wrong code is still worth knowing at the sign-in form; a refused new password isn't.
      if (gate?.type !== 'mfa') setProblem(null);
      setGate(null);
    },
  };
}

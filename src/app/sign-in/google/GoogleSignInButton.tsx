/*
 * Offers sign-in with Google and hands the credential to the parent. After fetching the client id,
 * a browser loads Google's script and lets Google draw the button, while the native shell shows a
 * button of the app that calls a plugin. Both ways end in the newest `onCredential`.
 */
import { useRef, useState } from 'react';
import { isNativeShell } from '@/app/config/config';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { forgetClosedWindow } from '@/app/session/closedWindow';
import { Button } from '@/app/ui/Button';
import { shellBridge } from '@/plugins/bridge';
import { getGoogleClientId } from '../api';
import { GoogleOwnButton } from './GoogleOwnButton';
import { googleScriptFailed, loadGoogleIdentityScript } from './loadGoogleIdentityScript';
import './GoogleSignInButton.css';

type Props = { onCredential: (credential: string) => unknown; disabled?: boolean };

/**
 * Takes an error's message first, then a failure that is itself text, then a fixed sentence. The
 * empty object lets null be read like the rest.
 */
function failureText(failure: unknown): string {
  const { message } = (failure ?? {}) as { message?: string };
  return message || (typeof failure === 'string' && failure) || 'Google sign-in could not be completed.';
}

export function GoogleSignInButton({ onCredential, disabled = false }: Props) {
  // Google keeps the callback it gets at initialization, so that callback reads the handler from
  // here and not from an old render.
  const latestOnCredential = useRef(onCredential);
  latestOnCredential.current = onCredential;
  const [signingIn, setSigningIn] = useState(false);
  const [problem, setProblem] = useState('');

  const { data, loading, error } = useLoad(prepare, [], {
    fallback: 'Google sign-in is unavailable.',
  });

  async function prepare(signal: AbortSignal) {
    const clientId = await getGoogleClientId(signal);
    // Nothing else that this page asks tells whether the school answers.
    void forgetClosedWindow();
    // Without a client id or inside the shell, Google's script is not needed, and a null identity
    // keeps its button away.
    if (!clientId || isNativeShell) return { clientId, identity: null };
    await loadGoogleIdentityScript();
    const identity = window.google?.accounts?.id;
    // The script can load and still leave no identity object; that counts as a failed load.
    if (!identity) throw new ShownError(googleScriptFailed);
    // A load that was cancelled while the script was coming must not set up Google any more.
    if (!signal.aborted) {
      identity.initialize({
        client_id: clientId,
        callback: ({ credential }) => void latestOnCredential.current(credential),
        auto_select: false,
        cancel_on_tap_outside: true,
      });
    }
    return { clientId, identity };
  }

  async function signInNatively(clientId: string) {
    const plugin = shellBridge()?.plugins?.googleSso;
    if (!plugin?.signIn) {
      setProblem('Native Google sign-in is unavailable. Please update the Android app.');
      return;
    }
    setSigningIn(true);
    setProblem('');
    try {
      const reply = (await plugin.signIn(clientId)) as { credential?: string } | null;
      // Thrown inside the try, so an empty reply is shown like a failure of the plugin.
      if (!reply?.credential) throw new Error('Google did not return a sign-in credential.');
      // Awaited, so the button stays disabled until the parent has finished, and a rejection is
      // shown here.
      await latestOnCredential.current(reply.credential);
    } catch (reason) {
      setProblem(failureText(reason));
    } finally {
      setSigningIn(false);
    }
  }

  const notSetUp = data && !data.clientId ? 'Google SSO is awaiting administrator configuration.' : '';
  // One line at most: a failed attempt goes before a failed load, and that before a missing
  // set-up.
  const errorText = problem || error || notSetUp;

  return (
    <div className="google-sign-in" aria-busy={loading || signingIn} inert={disabled}>
      {data?.identity && (
        <GoogleOwnButton
          identity={data.identity}
          onError={(reason) => setProblem(describeRequestError(reason, 'Google sign-in is unavailable.'))}
        />
      )}
      {isNativeShell && data?.clientId && (
        <Button disabled={signingIn} onClick={() => signInNatively(data.clientId)}>
          <b className="google-sign-in__mark" aria-hidden>
            G
          </b>
          {signingIn ? 'Signing in with Google…' : 'Continue with Google'}
        </Button>
      )}
      {loading && <p>Loading Google sign-in…</p>}
      {errorText && <p role="status">{errorText}</p>}
      {data?.clientId && !errorText && (
        <p>Students, parents, teachers, advisers, and principals may use a matching Nimbra profile.</p>
      )}
    </div>
  );
}

/*
 * Draws the sign-in page and lets the session decide what it holds: a redirect, the restoring
 * panel, the steps of signing in, or word that somebody is already signed in. SignIn keeps the
 * credentials, the consent and the dialog flags, and takes the current gate and the last problem
 * from useSignIn. Without a gate it shows the credentials form, an mfa gate asks for a code, and
 * other gates lead to the first login. Success is not handled in the forms: once the session is
 * authenticated, LoginPage redirects and SignIn unmounts.
 */
import { CircleAlert, LockKeyhole, ShieldCheck } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Link, Navigate, useLocation } from 'react-router';
import { isNativeShell } from '@/app/config/config';
import { useLoad } from '@/app/http/useLoad';
import { InstallOfferDialog } from '@/app/install/InstallOfferDialog';
import { bidFarewell, farewell, isPageOfAnother } from '@/app/saving/farewell';
import { SavedSessionPanel } from '@/app/session/SavedSessionPanel';
import { useAuth } from '@/app/session/useAuth';
import { BrandMark } from '@/app/ui/BrandMark';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { loginRedirectTarget } from './loginRedirectTarget';
import { MfaForm } from './MfaForm';
import { OtherWays } from './OtherWays';
import { PrivacyNoticeModal } from './PrivacyNoticeModal';
import { acknowledgeNotice, noticeAcknowledged } from './privacyNotice';
import { SchoolMorning } from './SchoolMorning';
import { SignInForm } from './SignInForm';
import { gateOfLink, useSignIn } from './useSignIn';
import './LoginPage.css';

const restoring = 'Restoring your secure Nimbra session';

export function LoginPage() {
  const { ready, authenticated, user } = useAuth();
  const location = useLocation();

  useEffect(() => {
    document.title = 'Sign in - Nimbra School Records';
  }, []);

  // A link to choose a password may be for someone else's account.
  if (ready && authenticated && !gateOfLink(location.hash)) {
    // The router state is null when the page is opened directly, hence the optional access. A
    // target that another account left behind is swapped for the start page: if account 9 left
    // '/family/children', account 4 arrives at '/'.
    const target = loginRedirectTarget(location.state?.from, location.search);
    // Replacing the entry keeps the login page out of the history, where going back to it would
    // only redirect again.
    return <Navigate to={isPageOfAnother(target, user?.id) ? '/' : target} replace />;
  }
  return (
    <div className="login-page">
      <SchoolMorning />
      <main className="login-card">
        <BrandMark inverse />
        {!ready && <SavedSessionPanel loading={restoring} failed={restoring} />}
        {ready && !authenticated && <SignIn />}
        {ready && authenticated && (
          <StatePanel
            type="forbidden"
            title={`${user?.name} is signed in on this device`}
            message="To choose a new password, sign out first. Then open the link in the e-mail again."
            wholePage
          >
            <Link className="button button--primary button--md" to="/" replace>
              Go to the open session
            </Link>
          </StatePanel>
        )}
      </main>
    </div>
  );
}

function SignIn() {
  const { gate, problem, busy, ...steps } = useSignIn();
  // Held here and not in the form, because the form unmounts when a gate appears. The later steps
  // still need remember, the first login passes the identifier on as the username, and going back
  // finds the fields as they were.
  const [credentials, setCredentials] = useState({ identifier: '', password: '', remember: isNativeShell });
  const [acceptPrivacy, setAcceptPrivacy] = useState(false);
  // The function form reads the acknowledgement once, on the first render. Afterwards closeNotice
  // and openNotice control the dialog.
  const [noticeOpen, setNoticeOpen] = useState(() => !noticeAcknowledged());
  // Set by the install button among the other ways and cleared when the offer closes, so that a
  // later press can open it again.
  const [installForced, setInstallForced] = useState(false);

  // Only the cleanup matters. With an empty dependency list it runs when SignIn unmounts and not
  // between steps, so the farewell survives a visit to a gate and back.
  useEffect(() => () => bidFarewell(''), []);

  const { remember } = credentials;
  // Covers each gate type but mfa, so a password gate and a privacy gate share one form. The null
  // check is part of the constant so that TypeScript knows gate is set wherever firstLogin is
  // true.
  const firstLogin = gate !== null && gate.type !== 'mfa';
  const heading = firstLogin
    ? 'Complete your first login'
    : gate
      ? 'Verify your account'
      : 'Sign in to Tavrel';
  // The form's code is fetched when such a gate appears. Until it arrives, or if it fails, a state
  // panel with a retry stands in its place.
  const firstLoginForm = useLoad(() => import('./FirstLoginForm'), [], { enabled: firstLogin });
  // The first login says it beside its fields.
  const message = !firstLogin && problem?.text;

  // Both gate forms must go back through here and not through steps.leaveGate, or the consent
  // would stay ticked for the next sign-in.
  function leaveGate() {
    // The next person to sign in here gives their own consent.
    setAcceptPrivacy(false);
    steps.leaveGate();
  }

  const openNotice = () => setNoticeOpen(true);

  function closeNotice() {
    // During a first login the notice serves the consent of one account, so closing it does not
    // mark it as seen on this device. At other times closing it in any way does.
    if (!firstLogin) acknowledgeNotice();
    setNoticeOpen(false);
  }

  return (
    <>
      <header className="login-card__header">
        <span className="login-card__emblem">
          <LockKeyhole size={22} aria-hidden />
        </span>
        <p className="eyebrow">Welcome to Nimbra</p>
        <h1>{heading}</h1>
        <p>
          {firstLogin
            ? `Protect ${gate.user?.name || 'your account'} before opening school records.`
            : 'Your school records, ready when you are.'}
        </p>
      </header>

      {message && (
        <p className="login-card__message" role="alert" ref={bringIntoView}>
          <CircleAlert size={18} aria-hidden />
          {message}
        </p>
      )}

      {!gate && farewell() && <Notice>{farewell()}</Notice>}
      {!gate && (
        <SignInForm
          value={credentials}
          busy={busy}
          onChange={setCredentials}
          onSubmit={() => steps.login(credentials)}
        />
      )}
      {gate && !firstLogin && (
        <MfaForm busy={busy} onSubmit={(code) => steps.completeMfa({ code, remember })} onBack={leaveGate} />
      )}
      {firstLogin && firstLoginForm.data && (
        <firstLoginForm.data.FirstLoginForm
          username={credentials.identifier}
          passwordRequired={gate.passwordRequired}
          acceptPrivacy={acceptPrivacy}
          busy={busy}
          problem={problem}
          onAcceptPrivacy={setAcceptPrivacy}
          onReviewNotice={openNotice}
          onSubmit={(passwords) => steps.completeFirstLogin({ ...passwords, acceptPrivacy, remember })}
          onBack={leaveGate}
        />
      )}

      {firstLogin && !firstLoginForm.data && (
        <StatePanel
          compact
          type={firstLoginForm.error ? 'error' : 'loading'}
          message={firstLoginForm.error}
          onRetry={firstLoginForm.reload}
        />
      )}
      {!firstLogin && (
        <OtherWays
          busy={busy}
          onGoogleCredential={steps.loginWithGoogle}
          onInstall={() => setInstallForced(true)}
        />
      )}
      <p className="login-card__note">
        Access and changes are logged. Records are restricted to your assigned role and school context.
      </p>

      <IconButton
        className="login-page__notice"
        icon={ShieldCheck}
        label="Open data privacy notice"
        onClick={openNotice}
      />
      <InstallOfferDialog
        blocked={noticeOpen || gate !== null}
        forceOpen={installForced}
        onClose={() => setInstallForced(false)}
      />
      <PrivacyNoticeModal
        open={noticeOpen}
        accountConsent={firstLogin}
        accepted={acceptPrivacy}
        onAcceptedChange={setAcceptPrivacy}
        onClose={closeNotice}
      />
    </>
  );
}

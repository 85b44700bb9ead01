/*
 * Offers what a visitor can do without the credentials form: use Google, register, install the
 * app, read the account guide or open the public pages. It runs no sign-in itself and passes the
 * Google credential and the wish to install up to the parent. While a sign-in is busy the Google
 * button is disabled, but the links stay usable.
 */
import { GraduationCap, IdCard, MonitorDown } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { buildConfig, isNativeShell } from '@/app/config/config';
import { detectPlatform, isStandalone } from '@/app/install/platform';
import { isSecureAddress } from '@/app/secureAddress';
import { AccountGuide } from './AccountGuide';
import { GoogleSignInButton } from './google/GoogleSignInButton';
import './OtherWays.css';

/**
 * The unknown result lets the parent pass an async function whose outcome is not used here.
 */
type Props = { busy: boolean; onGoogleCredential: (credential: string) => unknown; onInstall: () => void };

/** Below the form: the ways in for those who have no password here yet. */
export function OtherWays({ busy, onGoogleCredential, onInstall }: Props) {
  // Worked out once, on the first render. All four conditions must hold: a desktop browser at a
  // secure address gets the button, while the native shell, an Android device and an app already
  // running standalone do not. The APK link below is shown in each case.
  const [installable] = useState(
    () => !isNativeShell && isSecureAddress() && detectPlatform() !== 'android' && !isStandalone(),
  );
  return (
    <div className="other-ways">
      <p className="other-ways__divider">or continue with Google</p>
      <GoogleSignInButton onCredential={onGoogleCredential} disabled={busy} />

      <section className="other-ways__registration">
        <h2>New to Tavrel?</h2>
        <p>Choose your account type to request access. Your school will review your registration.</p>
        <Link className="button button--secondary button--md" to="/register/student">
          <GraduationCap size={17} aria-hidden />
          Student registration
        </Link>
        <Link className="button button--secondary button--md" to="/register/teacher">
          <IdCard size={17} aria-hidden />
          Teacher registration
        </Link>
      </section>

      {installable && (
        <button type="button" className="sign-in-row" onClick={onInstall}>
          <MonitorDown size={20} aria-hidden />
          <span>
            <strong>Install the Nimbra web app</strong>
            <small>Open Tavrel faster from your home screen, Dock, or Start menu.</small>
          </span>
        </button>
      )}

      <AccountGuide />

      <nav className="other-ways__links" aria-label="About Nimbra">
        <Link to="/privacy">Privacy</Link>
        <Link to="/about">About</Link>
        <Link to="/legal">Morvad orders</Link>
        <a href={buildConfig.apkDownloadPath}>Android APK</a>
      </nav>
    </div>
  );
}

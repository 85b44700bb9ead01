/*
 * Shows one release notice, as a dialog that can't be closed when it is required and otherwise as
 * a panel beside the page. Both forms share the same content and button. A click on the button
 * first asks whether something stands in the way of a restart, and then installs, reloads or
 * restarts according to the banner's kind. The state of a download replaces the banner's own
 * message and label.
 */
import { RefreshCw, X } from 'lucide-react';
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Link } from 'react-router';
import { assetUrl } from '@/app/config/addresses';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { noteSelfOpened } from '@/app/ui/whenQuiet';
import type { UpdateDecision } from './decideUpdate';
import { formatReleaseTime, type ReleaseManifest } from './manifest';
import { installAndroidUpdate, type NativeStatus, restartForUpdate, restartHindrance } from './runUpdate';
import './UpdateBanner.css';

/**
 * `decideUpdate` never returns an announcement; `ReleaseWatch` makes that banner itself when there
 * is news but nothing to update.
 */
export type Banner = Omit<UpdateDecision, 'kind'> & { kind: UpdateDecision['kind'] | 'announcement' };

type Props = {
  banner: Banner;
  manifest: ReleaseManifest;
  notes: string[];
  nativeStatus: NativeStatus | null;
  onPutAside: () => void;
};

/** Beside the page for what can wait, above it for what can't. */
export function UpdateBanner({ banner, manifest, notes, nativeStatus, onPutAside }: Props) {
  const [hindrance, setHindrance] = useState('');
  // A download matters only to an `android` banner. For the other kinds the state stays undefined,
  // and the texts fall back to those of the banner.
  const state = banner.kind === 'android' ? nativeStatus?.state : undefined;

  function act() {
    // An announcement has nothing to install, so its button does the same as the closing cross. It
    // must leave before the hindrance check, or an unfinished form would keep it open.
    if (banner.kind === 'announcement') return onPutAside();
    // Until the app is downloaded, the page stays.
    const reason = banner.kind === 'android' && state !== 'ready' ? '' : restartHindrance();
    // An empty reason also clears the warning of an earlier click. Any other text is shown and
    // ends the click before the page is left.
    setHindrance(reason);
    if (reason) return;
    // The kinds are sorted out in this order so that only `frontend` and `backend` reach
    // `restartForUpdate`. "Check again" is a plain reload.
    if (banner.kind === 'android') void installAndroidUpdate(manifest, nativeStatus);
    else if (banner.kind === 'android-unavailable') window.location.reload();
    else restartForUpdate(banner.kind, manifest);
  }

  const content = (
    <>
      <p>{messageOf(banner, state)}</p>
      <p className="update-banner__facts">{factsOf(banner, manifest).join(' · ')}</p>
      <details open={banner.required}>
        <summary>What’s new</summary>
        <section aria-label="Change summary">
          <ul>
            {notesOf(notes, manifest).map((note) => (
              <li key={note}>{note}</li>
            ))}
          </ul>
        </section>
        <p>
          Keep Nimbra updated to get current school workflows, security fixes, and reliable access to your
          records. Updates help the app and school service work together.
        </p>
        <Link to="/about#changelog">View changelog</Link>
      </details>
      {hindrance && <Notice tone="warning">{hindrance}</Notice>}
    </>
  );
  const action = (
    <Button variant="primary" icon={RefreshCw} onClick={act}>
      {actionLabelOf(banner, state, nativeStatus?.progress)}
    </Button>
  );
  const title = (
    <span className="update-banner__title">
      <img src={assetUrl('/tavrel-icon-192.png')} alt="" />
      {banner.title}
    </span>
  );
  // The action is the only way on here: Escape and closing do nothing, and `onPutAside` isn't
  // passed along. This dialog needs no `noteSelfOpened`, as `ReleaseWatch` opens it through
  // `useSelfOpening`, which notes it.
  if (banner.required) {
    return (
      <ModalDialog open urgent dismissible={false} title={title} footer={action} onClose={() => undefined}>
        <div className="update-banner__content">{content}</div>
      </ModalDialog>
    );
  }
  return (
    <BesidePage title={title} onPutAside={onPutAside}>
      {content}
      {action}
    </BesidePage>
  );
}

type BesideProps = { title: ReactNode; children: ReactNode; onPutAside: () => void };

function BesidePage({ title, children, onPutAside }: BesideProps) {
  // The key listener is added once, but the parent passes a new function with each render. The ref
  // lets the listener call the latest one, which knows the current release.
  const putAside = useRef(onPutAside);
  putAside.current = onPutAside;
  // Noted only on mounting. Doing it on each render would move the time forward and keep other
  // dialogs waiting longer.
  useEffect(noteSelfOpened, []);
  // A layout effect runs before the browser paints, so Escape works from the moment the panel is
  // seen. The listener doesn't capture, so handlers nearer to the focus run first and their
  // `preventDefault` is known here.
  useLayoutEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      // The key may have closed a dialog, or put a score back.
      const isTaken = event.defaultPrevented || document.querySelector('[aria-modal="true"]') !== null;
      if (event.key === 'Escape' && !isTaken) putAside.current();
    }
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
  return (
    <aside className="update-banner" role="status" data-print="hide">
      <header>
        <h2>{title}</h2>
        <IconButton icon={X} label="Remind me later" onClick={onPutAside} />
      </header>
      <div className="update-banner__content">{children}</div>
    </aside>
  );
}

function messageOf({ message }: Banner, state: string | undefined): string {
  if (state === 'ready') {
    return 'Update downloaded and verified. Confirm installation to restart with the new release.';
  }
  if (state === 'downloading') {
    return 'The update is downloading in the background. You can continue using Nimbra.';
  }
  return message;
}

/**
 * With 42 the label reads "Downloading · 42%"; while the progress is null or undefined it shows
 * 0%.
 */
function actionLabelOf({ actionLabel }: Banner, state: string | undefined, progress?: number | null): string {
  if (state === 'ready') return 'Restart to update';
  return state === 'downloading' ? `Downloading · ${progress ?? 0}%` : actionLabel;
}

/**
 * Notes for the user's role come first, then the general note of the release, then a fixed
 * sentence, so the list is never empty.
 */
function notesOf(notes: string[], { policy }: ReleaseManifest): string[] {
  if (notes.length > 0) return notes;
  return [policy.notes || 'Latest fixes and improvements for Nimbra School Records.'];
}

/**
 * An announcement takes the version of the frontend. Empty entries are dropped before the caller
 * joins them, so an Android code of 0 leaves no stray separator, and a missing version reads
 * "Version latest".
 */
function factsOf({ kind }: Banner, { android, backend, frontend, publishedAt }: ReleaseManifest): string[] {
  const isAndroid = kind === 'android' || kind === 'android-unavailable';
  const version = isAndroid ? android.versionName : (kind === 'backend' ? backend : frontend).version;
  return [
    `Version ${version || 'latest'}`,
    isAndroid && android.versionCode > 0 ? `Android code ${android.versionCode}` : '',
    formatReleaseTime(publishedAt),
  ].filter(Boolean);
}

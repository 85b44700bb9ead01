/*
 * Shows the dialog that offers the app: an APK download on Android, the browser's own install
 * prompt or written instructions elsewhere. Whether it appears is worked out at each render from
 * the platform, the stored choice, the signs that the app is installed already, `blocked` and
 * `forceOpen`. The buttons end in `choose`, which stores the answer and tells the caller, unless
 * the browser's prompt is turned down or only the instructions are scrolled to.
 */
import { Check, Download } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { assetUrl, openExternal } from '@/app/config/addresses';
import { buildConfig } from '@/app/config/config';
import { isSecureAddress } from '@/app/secureAddress';
import { useStored } from '@/app/store';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import { trustedApkUrl } from '@/app/updates/officialApk';
import type { InstallOfferProps } from './InstallOfferDialog';
import { installOfferAllowed, readInstallChoice, writeInstallChoice } from './installChoice';
import { installPrompt, justInstalled } from './installPrompt';
import { detectPlatform } from './platform';
import './InstallOffer.css';

const benefits = [
  [
    'One place for school work',
    'Open your permitted records, attendance, reports, and certificates from one workspace.',
  ],
  [
    'Faster return visits',
    'Launch from an app icon; supported pages and queued work can remain available during brief connection gaps.',
  ],
  [
    'Stay current',
    'Updates deliver fixes, security improvements, and the latest school workflows. Keeping the app current avoids version mismatches.',
  ],
];

const instructions = {
  android:
    'Android will ask you to confirm the download and installation. Use only the official Nimbra installer.',
  ios: 'On iPhone or iPad: tap Share in Safari, then Add to Home Screen.',
  desktop:
    'If your browser does not show an install dialog, use its menu and choose Install app or Add to Dock.',
};

type RelatedApp = { id?: string; platform?: string; url?: string };
type RelatedApps = Navigator & { getInstalledRelatedApps?: () => Promise<RelatedApp[]> };

export function InstallOffer({
  release = null,
  blocked = false,
  forceOpen = false,
  onClose,
}: InstallOfferProps) {
  const [platform] = useState(detectPlatform);
  const [choice, setChoice] = useState(readInstallChoice);
  const hasRelated = useRelatedApp();
  const installedNow = useStored(justInstalled, (installed) => installed);
  const prompt = useStored(installPrompt, (kept) => kept);
  const howTo = useRef<HTMLParagraphElement>(null);
  const apk = release && trustedApkUrl(release);

  // Holds for `forceOpen` too: Android without an APK address from trustedApkUrl, an insecure page
  // address elsewhere, or a related app found on the device keeps the dialog away even when the
  // user asks for it.
  const isPossible = !blocked && !hasRelated && (platform === 'android' ? Boolean(apk) : isSecureAddress());
  // `native` is false because InstallOfferDialog doesn't render this in the native shell.
  const isAllowed = isPossible && installOfferAllowed({ native: false, installed: installedNow, choice });
  // By itself it never comes up under the user's hands.
  const comesByItself = isAllowed && !forceOpen;
  const [isOpen] = useSelfOpening(comesByItself, comesByItself, 'alone');
  // Stands after all hooks, which React must meet in the same order at each render. A forced
  // opening skips the stored choice and `justInstalled`, but not `isPossible`.
  if (!(isPossible && forceOpen) && !isOpen) return null;

  function choose(chosen: 'installed' | 'later') {
    // With `forceOpen` the new choice alone closes nothing: the caller has to drop the prop in
    // `onClose`.
    setChoice(writeInstallChoice(chosen));
    onClose?.();
  }

  async function install() {
    if (platform === 'android' && apk) {
      openExternal(apk);
      // Opening the address doesn't tell whether the app gets installed, so this counts as put
      // off, not as installed.
      choose('later');
    } else if (prompt) {
      // Cleared before the wait, since the browser's event can be prompted only once. After
      // 'dismissed' nothing is stored and the dialog stays, its button now reading “How to install
      // web app”.
      installPrompt.set(null);
      await prompt.prompt();
      if ((await prompt.userChoice).outcome === 'accepted') choose('installed');
    } else {
      howTo.current?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
    }
  }

  const isAndroid = platform === 'android';
  const installLabel = prompt ? 'Install web app' : 'How to install web app';
  return (
    <ModalDialog
      open
      eyebrow="Nimbra School Records"
      title={isAndroid ? 'Take your school workspace with you' : 'Give your school workspace its own app'}
      closeLabel="Remind me later"
      onClose={() => choose('later')}
      footer={
        <>
          <Button onClick={() => choose('later')}>Remind me later</Button>
          <Button icon={Check} onClick={() => choose('installed')}>
            I already installed it
          </Button>
          <Button variant="primary" icon={Download} onClick={install}>
            {isAndroid ? 'Download Android app' : installLabel}
          </Button>
        </>
      }
    >
      <div className="install-offer">
        <div className="install-offer__lead">
          <img src={assetUrl('/tavrel-icon-192.png')} alt="" />
          <p>
            {isAndroid
              ? 'Install the official Android app for a focused, phone-friendly workspace.'
              : 'Install the web app for one-click access in its own window or home screen.'}
          </p>
        </div>
        <dl>
          {benefits.map(([title, text]) => (
            <div key={title}>
              <dt>{title}</dt>
              <dd>{text}</dd>
            </div>
          ))}
        </dl>
        <p ref={howTo} className="install-offer__how">
          {instructions[platform]}
        </p>
      </div>
    </ModalDialog>
  );
}

/** Whether the browser knows the school's app on this device; most can't tell. */
function useRelatedApp(): boolean {
  const [isInstalled, setIsInstalled] = useState(false);
  useEffect(() => {
    // The check for an id keeps an app without one from matching when no package id is configured
    // either.
    const isOurs = ({ id, platform, url }: RelatedApp) =>
      (Boolean(id) && id === buildConfig.androidPackageId) ||
      (platform === 'webapp' && Boolean(url?.endsWith('/manifest.webmanifest')));
    // Without the method the whole chain is skipped, and a rejection is swallowed: in both cases
    // the answer stays false and the offer isn't held back.
    (navigator as RelatedApps).getInstalledRelatedApps?.().then(
      (apps) => setIsInstalled(apps.some(isOurs)),
      () => undefined,
    );
  }, []);
  return isInstalled;
}

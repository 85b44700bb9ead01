import { use, useEffect, useState } from 'react';
import { useMatch } from 'react-router';
import { isNativeShell } from '@/app/config/config';
import { InstallOfferDialog } from '@/app/install/InstallOfferDialog';
import { callNativeNotifications, scheduleNativeReminders } from '@/app/push/nativePush';
import { AuthContext } from '@/app/session/useAuth';
import { examIsOpen, useSelfOpening } from '@/app/ui/whenQuiet';
import { decideUpdate } from './decideUpdate';
import { releaseSignature } from './manifest';
import { notifyRelease } from './notifyRelease';
import { releaseNotesForRoles } from './roleNotes';
import type { NativeStatus } from './runUpdate';
import { type Banner, UpdateBanner } from './UpdateBanner';
import { readLocalSetting, releaseKeys, writeLocalSetting } from './updateMemory';
import { useRelease } from './useRelease';

const announcement: Banner = {
  kind: 'announcement',
  required: false,
  title: 'What’s new in Nimbra School Records',
  message:
    'Nimbra brings school records, attendance, reports, and certificates into one secure workspace. This release improves the experience for your role.',
  actionLabel: 'Continue',
};

/** Compares the client with the published release, and offers to install it where there is nothing to tell. */
export function ReleaseWatch({ suppressInstallOffer = false }: { suppressInstallOffer?: boolean }) {
  const manifest = useRelease();
  const user = use(AuthContext)?.user ?? null;
  const inExam = useExamInProgress();
  const nativeStatus = useNativeStatus();
  const [dismissed, setDismissed] = useState(() => readLocalSetting(releaseKeys.dismissed));
  const [announced, setAnnounced] = useState(() => readLocalSetting(releaseKeys.announced));
  const [wasTold, setWasTold] = useState(false);

  const signature = manifest && releaseSignature(manifest);
  const decision = decideUpdate(manifest, {
    native: isNativeShell,
    acknowledged: readLocalSetting(releaseKeys.backendAcknowledged),
  });
  // What is new depends on who reads it, and on a small phone it would lie over the sign-in form.
  const isNews = user !== null && signature !== null && ![announced, dismissed].includes(signature);
  // Elsewhere it would lie over what one has come for.
  const isAtStart = useMatch('/') !== null;
  const banner = decision ?? (isNews && isAtStart ? announcement : null);
  const notes = releaseNotesForRoles(manifest, user);

  const notice = JSON.stringify([decision, notes]);
  useEffect(() => {
    const [found, texts] = JSON.parse(notice);
    if (found && signature && !inExam) void notifyRelease(found, texts, signature);
  }, [notice, signature, inExam]);

  const isRequired = Boolean(banner?.required) && !inExam;
  // Nobody loses what is being typed to a dialog that can't be put aside.
  const [isBlocking] = useSelfOpening(isRequired);
  const isShown = banner?.required ? isBlocking : !inExam && banner !== null && dismissed !== signature;

  if (!manifest || !signature || !banner || !isShown) {
    // One thing at a time: the offer waits for another visit.
    if (suppressInstallOffer || wasTold || isNews) return null;
    return <InstallOfferDialog release={manifest} blocked={inExam || isRequired} />;
  }
  return (
    <UpdateBanner
      banner={banner}
      manifest={manifest}
      notes={notes}
      nativeStatus={nativeStatus}
      onPutAside={() => {
        if (banner.kind === 'announcement') {
          writeLocalSetting(releaseKeys.announced, signature);
          setAnnounced(signature);
        }
        setWasTold(true);
        writeLocalSetting(releaseKeys.dismissed, signature);
        setDismissed(signature);
      }}
    />
  );
}

function useExamInProgress(): boolean {
  const [inExam, setInExam] = useState(examIsOpen);
  useEffect(() => {
    const onChange = () => setInExam(examIsOpen());
    window.addEventListener('nimbra:exam-state', onChange);
    return () => window.removeEventListener('nimbra:exam-state', onChange);
  }, []);
  return inExam;
}

/** How far the Android app is with the download; null in a browser. */
function useNativeStatus(): NativeStatus | null {
  const [status, setStatus] = useState<NativeStatus | null>(null);
  useEffect(() => {
    if (!isNativeShell) return;
    void scheduleNativeReminders().catch(() => undefined);
    const ask = () =>
      callNativeNotifications('releaseUpdateStatus').then(
        (answer) => setStatus(answer as NativeStatus),
        () => undefined,
      );
    void ask();
    const timer = setInterval(ask, 5_000);
    return () => clearInterval(timer);
  }, []);
  return status;
}

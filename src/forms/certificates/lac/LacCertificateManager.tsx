/*
 * Puts together the LAC certificate page from the state that useLacCertificates returns, for
 * managers and teachers alike. A first register opens the page frame; afterwards loading and
 * errors are reported inside it. What a manager sees beyond a teacher (bulk tools, layout switch,
 * the other certificate views) hangs on page.manages. The dialogs are driven by the same state:
 * listed items open the download, a set approval opens its confirmation, and each clears its own
 * part to close.
 */
import { LayoutGrid, List, RefreshCw } from 'lucide-react';
import { Link } from 'react-router';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { counted } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { BoldMarkup } from '../BoldMarkup';
import { CertificateViews } from '../CertificateViews';
import { RegisterPanel } from '../RegisterPanel';
import type { LacRegister } from '../records';
import { LacApproval } from './LacApproval';
import { LacCards } from './LacCards';
import { LacDownload } from './LacDownload';
import { LacDownloadBar } from './LacDownloadBar';
import { LacFilters } from './LacFilters';
import { LacPreview } from './LacPreview';
import { LacRows } from './LacRows';
import { profileAddress } from './lacRules';
import { LacEventActions } from './planning/LacEventActions';
import { LacPlanningDialogs } from './planning/LacPlanningDialogs';
import { LacSessionsSection } from './planning/LacSessionsSection';
import { type LacCertificates, useLacCertificates } from './useLacCertificates';
import './LacCertificateManager.css';

/** The certificates of faculty development: everyone's for who manages them, one's own for a teacher. */
export function LacCertificateManager() {
  const page = useLacCertificates();
  const { frame, register } = page;
  // As long as there is a frame the page stays, even when the register for another event fails to
  // load.
  if (frame) return <ManagerPage page={page} frame={frame} />;
  if (!register.failure) return <StatePanel title="Loading LAC certificates" />;
  // Without a frame there are no filters to change the event with, so the way out of a failing
  // link is offered here; choosing '' drops the event from the request.
  return (
    <StatePanel type="error" message={register.error} onRetry={register.reload}>
      {/* A link may name an event that is gone. */}
      {page.filters.event_id && <Button onClick={() => page.chooseEvent('')}>Show the latest event</Button>}
    </StatePanel>
  );
}

type Props = { page: LacCertificates; frame: LacRegister };

function aboutCertificates({ event, manager_view }: LacRegister): string {
  // Event 1 has a rule of its own and is tested before the role, so managers and teachers read the
  // same text for it.
  if (event?.id === 1) {
    return 'Original Session 1 participation certificates remain available to selected recipients. Download requires a complete profile or administrator approval.';
  }
  return manager_view
    ? 'Participation requires a completed session. An administrator can approve a selected certificate despite an incomplete profile.'
    : 'Your certificate appears after a session is completed and your profile reaches 100%.';
}

/**
 * Serves teachers too, whatever its name says. The frame gives what should hold still during a
 * load, such as the list of events and the profile notice; register.data gives what belongs to the
 * event now loaded.
 */
function ManagerPage({ page, frame }: Props) {
  const { register, filters, shown, manages, set } = page;
  // Taken from the current register and not the frame, so without current data no event is named
  // in the heading.
  const event = register.data?.event;
  // A teacher gets the list even if the address says grid, since the buttons to switch back are
  // drawn for managers only.
  const layout = manages ? filters.layout : 'list';
  // The error notice needs data beside the failure: without data, Certificates shows the error in
  // the panel, and it would otherwise stand there twice. The texts for a missing event wait until
  // loading is over, so they don't flash up before the answer. Download and preview share one
  // place, which keeps the two from being open together.
  return (
    <WorkPage
      eyebrow="Faculty development"
      title={manages ? 'Manage LAC certificates' : 'My LAC certificates'}
      description={
        event
          ? [event.title, event.date].filter(Boolean).join(' · ')
          : !register.loading && 'Issued LAC certificates appear here.'
      }
      about={aboutCertificates(frame)}
      actions={
        <>
          <LacEventActions page={page} />
          <IconButton
            icon={RefreshCw}
            label="Refresh"
            disabled={register.loading}
            onClick={() => void register.reload()}
          />
        </>
      }
      views={
        <CertificateViews
          current="lac"
          views={{
            attendance: manages && 'Attendance',
            lac: 'LAC Certificates',
            honors: manages && 'Honors',
          }}
        />
      }
      outcome={<OutcomeNotice outcome={page.operation.outcome} />}
      notices={
        <>
          {register.failure !== null && register.data && <Notice tone="danger">{register.error}</Notice>}
          {!manages && <ProfileNotice register={frame} />}
        </>
      }
      choices={<LacFilters page={page} frame={frame} />}
      counts={
        <CountStrip
          label="Certificates"
          counts={[
            { value: shown.length, label: shown.length === 1 ? 'LAC certificate' : 'LAC certificates' },
            {
              value: frame.events.length,
              label: frame.events.length === 1 ? 'certificate event' : 'certificate events',
            },
          ]}
        />
      }
      tools={
        manages && (
          <>
            <LacDownloadBar page={page} canOverride={Boolean(frame.can_override)} />
            {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields */}
            <div className="lac-layout" role="group" aria-label="Certificate layout">
              <IconButton
                icon={List}
                label="List view"
                aria-pressed={layout === 'list'}
                onClick={() => set({ layout: 'list' })}
              />
              <IconButton
                icon={LayoutGrid}
                label="Grid view"
                aria-pressed={layout === 'grid'}
                onClick={() => set({ layout: 'grid' })}
              />
            </div>
          </>
        )
      }
    >
      <LacSessionsSection page={page} />
      <RegisterPanel
        title={manages ? 'LAC certificate register' : 'Your certificates'}
        of={event ? <BoldMarkup value={event.venue} /> : !register.loading && 'No LAC event selected'}
        count={counted(shown.length, 'certificate')}
      >
        <Certificates page={page} layout={layout} />
      </RegisterPanel>
      {page.listed.length > 0 ? <LacDownload page={page} /> : <LacPreview page={page} frame={frame} />}
      <LacPlanningDialogs page={page} />
      {page.approval && <LacApproval page={page} approval={page.approval} />}
    </WorkPage>
  );
}

/**
 * Fills the panel according to the register: loading, error, nothing, cards or rows.
 */
function Certificates({ page, layout }: { page: LacCertificates; layout: string }) {
  const { register, shown } = page;
  // Loading is asked before the error is shown, so a retry turns the error panel back into a
  // loading one.
  if (!register.data) {
    return register.loading ? (
      <StatePanel compact title="Loading LAC certificates" />
    ) : (
      <StatePanel type="error" compact message={register.error} onRetry={register.reload} />
    );
  }
  // An empty register gets no panel of its own; the count in the panel's heading already says
  // there are no certificates.
  if (shown.length === 0) return null;
  return layout === 'grid' ? <LacCards page={page} /> : <LacRows page={page} />;
}

/** Tells a teacher what keeps the certificates back. */
function ProfileNotice({ register }: { register: LacRegister }) {
  const { profile_completion: profile, items } = register;
  // One item with an approval is enough to drop the notice, as an incomplete profile then no
  // longer holds back everything. A register without profile data shows none either.
  if (!profile || profile.complete || items.some((item) => item.eligibility_overridden)) return null;
  // The link depends on what is missing, so it can lead to the matching tab: a profile lacking
  // only the height opens on health.
  return (
    <Notice tone="warning" title="Complete your teacher profile to download">
      {profile.percentage}% complete · Missing: {profile.missing.join(', ')}.{' '}
      <Link to={profileAddress(profile.missing)}>Update profile</Link>
    </Notice>
  );
}

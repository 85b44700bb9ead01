/*
 * Loads the PTA workspace of the current school year and shows it in one of three views: the
 * chart, the meetings with the officers, or the families. The view and its filters live in the
 * address, while a single state says which dialog is open above the page. Dialogs report back
 * through callbacks, and a change on the server leads to reload, so the page shows what the server
 * returns instead of patching its own copy. Payments are read by the child views, which get a
 * counter that rises with each refresh.
 */
import { CalendarPlus, RefreshCw, Users } from 'lucide-react';
import { useEffect, useReducer, useRef, useState } from 'react';
import { Link } from 'react-router';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { WorkPage } from '@/app/ui/WorkPage';
import { getPtaWorkspace } from '../api';
import { CommunityFilterFields } from './CommunityFilterFields';
import { ContributionsPanel } from './ContributionsPanel';
import { matchingRecords, sectionValues } from './communityRecords';
import { FamiliesView } from './FamiliesView';
import { communityFormDefaults, formOfMeeting, type MeetingForm, nextForm } from './forms';
import { MeetingDialog } from './MeetingDialog';
import { MeetingFormDialog } from './MeetingFormDialog';
import { MeetingsTable } from './MeetingsTable';
import { OfficerDialog } from './OfficerDialog';
import { OfficersTable } from './OfficersTable';
import { PtaChartView } from './PtaChartView';
import { StatStrip } from './StatStrip';

/**
 * The keys are also the values of the view filter in the address, so renaming one would break
 * links that carry it.
 */
const views = [
  { key: 'organization', label: 'Organization chart' },
  { key: 'records', label: 'Meetings and officers' },
  { key: 'families', label: 'Parents directory' },
] as const;
type View = (typeof views)[number]['key'];

/** What is open above the page. A meeting is named by its id: it may change while it is open. */
type Opened = { meeting: number } | { form: MeetingForm; file?: string | null } | 'officers' | null;

export function PtaPage() {
  const { access, nimbraContext } = useWorkspace();
  const { data, error, loading, outdated, reload } = useLoad(
    (signal) => getPtaWorkspace(signal),
    [nimbraContext.school_year?.id],
    {
      fallback: 'PTA Management could not be loaded.',
      keepAs: 'pta',
    },
  );
  // An empty view is accepted too and means that the address names none. The section values depend
  // on the loaded data, which is undefined on the first render. Choosing the chart tab clears
  // section and grade, as the filter fields appear only with the records.
  const { filters, set, page, setPage } = useAddressFilters(
    { view: '', grade: '', section: '', search: '' },
    { view: ['', ...views.map(({ key }) => key)], ...sectionValues(data?.sections) },
  );
  // One state for all dialogs, so opening one replaces the other: editing a meeting swaps its
  // dialog for the form without closing anything first.
  const [opened, open] = useState<Opened>(null);
  // The payments are read by the views that show them.
  const [round, refreshPayments] = useReducer((count: number) => count + 1, 0);
  // Starts with the form defaults and is replaced after each save by what nextForm makes of the
  // saved form, so that the next meeting scheduled starts from there.
  const [lastForm, setLastForm] = useState<MeetingForm>(communityFormDefaults);
  const offered = views.filter(({ key }) => key !== 'families' || access.canViewPayments);
  // A link from a section's own page names that section.
  const asked = filters.view || (filters.section ? 'records' : 'organization');
  // Looked up among the offered tabs, so an address asking for families without access to payments
  // shows the chart instead. With no view but a section in the address, the records are shown.
  const view: View = offered.find(({ key }) => key === asked)?.key ?? 'organization';

  // Whoever records their own attendance comes for that, on the day of a meeting.
  const isGreeted = useRef(false);
  useEffect(() => {
    // Waits while the data is marked as outdated, so the greeting does not open a meeting from an
    // earlier reading. Without the right to attend or an open meeting it does nothing and stays
    // ready for later data.
    const meeting =
      !outdated && data?.can_self_attend && data.records.find(({ attendance_open }) => attendance_open);
    if (!meeting || isGreeted.current) return;
    isGreeted.current = true;
    open({ meeting: meeting.id });
  }, [data, outdated]);

  // When present, these ids limit the sections a meeting can be scheduled for. When undefined, the
  // form offers all sections and the whole school as well.
  const ownSections = data?.meeting_sections;
  function schedule() {
    // Keeps the section of the last form if it has one, otherwise takes the first of the own
    // sections. Someone without such a list gets an empty string, not the word "undefined".
    const section_id = lastForm.section_id || String(ownSections?.[0] ?? '');
    open({ form: { ...lastForm, section_id } });
  }
  const close = () => open(null);
  // For dialogs that end with a change: it closes first and reads the workspace again without
  // waiting. Removing an officer calls reload alone, so that dialog stays open for more.
  function finish() {
    close();
    void reload();
  }
  // Looked up on each render, so an open dialog shows the newest reading of its meeting. If a
  // reload no longer contains that id, the result is undefined and the dialog goes away.
  const meeting =
    opened && typeof opened === 'object' && 'meeting' in opened
      ? data?.records.find(({ id }) => id === opened.meeting)
      : undefined;
  return (
    <WorkPage
      eyebrow="Parent–teacher partnership"
      title="PTA Management"
      about="Connected GPTA, HRPTA, GLPTA, and classroom records scoped to this account."
      actions={
        <>
          <Button
            icon={RefreshCw}
            busy={loading}
            onClick={() => {
              // The workspace and the payments are separate requests, so both have to be started
              // here.
              refreshPayments();
              void reload();
            }}
          >
            Refresh
          </Button>
          {data?.can_manage_officers && (
            <Button icon={Users} onClick={() => open('officers')}>
              Manage PTA officers
            </Button>
          )}
          {access.canViewPayments && (
            <Link className="button button--secondary button--md" to="/payments?type=gpta">
              Manage contributions
            </Link>
          )}
          {data?.can_create && (
            <Button icon={CalendarPlus} variant="primary" onClick={schedule}>
              Schedule meeting
            </Button>
          )}
        </>
      }
      notices={data && error && <Notice tone="danger">{error}</Notice>}
      views={
        <Tabs
          label="PTA workspace views"
          items={offered}
          value={view}
          onChange={(key) => set({ view: key, ...(key === 'organization' && { section: '', grade: '' }) })}
        />
      }
      choices={
        data &&
        view === 'records' && (
          <CommunityFilterFields sections={data.sections} filters={filters} onChange={set} />
        )
      }
      counts={data && view === 'records' && <StatStrip title="PTA Management" stats={data.stats} />}
    >
      {!data && <StatePanel type={error ? 'error' : 'loading'} message={error} onRetry={reload} />}
      {data && view === 'organization' && (
        <PtaChartView
          chart={data.pta_chart}
          onManage={data.can_manage_officers ? () => open('officers') : undefined}
        />
      )}
      {data && view === 'records' && (
        <>
          <MeetingsTable
            meetings={matchingRecords(data.records, data.sections, filters)}
            hasAny={data.records.length > 0}
            page={page}
            onPage={setPage}
            onOpen={({ id }) => open({ meeting: id })}
          />
          <OfficersTable
            officers={data.officers}
            search={filters.search}
            canManage={data.can_manage_officers}
            onChanged={reload}
          />
          {access.canViewPayments && <ContributionsPanel round={round} />}
        </>
      )}
      {data && view === 'families' && <FamiliesView schoolId={data.school_id} round={round} />}

      {meeting && (
        <MeetingDialog
          key={meeting.id}
          meeting={meeting}
          onEdit={() => open({ form: formOfMeeting(meeting), file: meeting.agenda_attachment_name })}
          onArchived={finish}
          onClose={close}
        />
      )}
      {data && opened && typeof opened === 'object' && 'form' in opened && (
        <MeetingFormDialog
          record={opened.form}
          currentFile={opened.file}
          sections={ownSections ? data.sections.filter(({ id }) => ownSections.includes(id)) : data.sections}
          schoolWide={!ownSections}
          onSaved={(form) => {
            // Remembered before finish closes the dialog, since the saved values are only
            // available in this callback.
            setLastForm(nextForm(form));
            finish();
          }}
          onClose={close}
        />
      )}
      {data && opened === 'officers' && (
        <OfficerDialog workspace={data} onRemoved={reload} onAssigned={finish} onClose={close} />
      )}
    </WorkPage>
  );
}

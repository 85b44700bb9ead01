/*
 * Lists the school's campaigns for staff and lets those who may manage them add one. One load
 * brings the records, sections, figures and that right, and the filters then narrow the loaded
 * records in the browser. Two pieces of state each open a dialog over the list: one for the
 * campaign being viewed, one for adding. After a save the list is loaded again.
 */
import { Plus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { WorkPage } from '@/app/ui/WorkPage';
import { getBrigadaWorkspace } from './api';
import { CampaignFormDialog } from './CampaignFormDialog';
import { CommunityFilterFields } from './CommunityFilterFields';
import { matchingRecords, recordFacts, sectionValues } from './communityRecords';
import { communityFormDefaults } from './forms';
import type { BrigadaCampaign } from './records';
import { StatStrip } from './StatStrip';

/**
 * Kept outside the component, so the same array is passed at each render; the cells need nothing
 * but their campaign.
 */
const columns: RecordColumn<BrigadaCampaign>[] = [
  {
    label: 'Campaign',
    // An empty text gets the fallback as well as null does, which ?? would not do.
    cell: ({ title, notes }) => (
      <>
        <strong>{title}</strong>
        <small>{notes || 'No notes'}</small>
      </>
    ),
  },
  {
    label: 'Schedule',
    cell: ({ start_date, end_date }) => (
      <>
        {dateLabel(start_date)}
        <small>to {dateLabel(end_date)}</small>
      </>
    ),
  },
  { label: 'Coordinator', cell: ({ coordinator }) => coordinator || 'Not assigned' },
  {
    label: 'Participation',
    cell: ({ donations, volunteers, activities }) => (
      <>
        {donations} donations · {volunteers} volunteers
        <small>{activities} activities</small>
      </>
    ),
  },
  { label: 'Status', cell: ({ status }) => <Badge tone="success">{status}</Badge> },
];

export function BrigadaPage() {
  const { access, nimbraContext } = useWorkspace();
  // Staff is whoever is neither a student nor family, so an account of some further kind would
  // count as staff here.
  const isStaff = !access.isStudent && !access.isFamily;
  // The school year's id is a dependency, so switching years loads that year's campaigns. The hook
  // has to run for everyone, and the enabled option is what keeps it from loading for those who
  // are turned away below.
  const { data, error, loading, reload } = useLoad(getBrigadaWorkspace, [nimbraContext.school_year?.id], {
    fallback: 'Brigada Eskwela could not be loaded.',
    keepAs: 'brigada',
    enabled: isStaff,
  });
  // The sections are undefined until the first load is done, so sectionValues has to accept that.
  const { filters, set, page, setPage } = useAddressFilters(
    { grade: '', section: '', search: '' },
    sectionValues(data?.sections),
  );
  // Holds the campaign itself rather than its id, so an open dialog goes on showing the record as
  // it was when opened, even if the list is loaded again.
  const [opened, open] = useState<BrigadaCampaign | null>(null);
  const [adding, setAdding] = useState(false);
  // Starts from the defaults and then holds the form last saved, so the next campaign begins with
  // those values. It lives here because the dialog is taken away each time it closes.
  const [lastForm, setLastForm] = useState(communityFormDefaults);
  // Stands below the hooks, which React needs in the same order at each render.
  if (!isStaff) {
    return <StatePanel type="forbidden" wholePage message="The school’s staff plans its campaigns here." />;
  }
  // A failed reload leaves the old table in place under a notice; only a failure without data
  // takes over the page. An empty table has two texts: 12 records with none matching the filters
  // says so, while no records at all reads as no campaigns yet.
  return (
    <WorkPage
      eyebrow="School–community partnership"
      title="Brigada Eskwela"
      about="Campaigns, donations, volunteers, activities, and accountable school-community participation."
      actions={
        <>
          <Button icon={RefreshCw} busy={loading} onClick={() => void reload()}>
            Refresh
          </Button>
          {data?.can_manage && (
            <Button icon={Plus} variant="primary" onClick={() => setAdding(true)}>
              Add campaign
            </Button>
          )}
        </>
      }
      notices={data && error && <Notice tone="danger">{error}</Notice>}
      choices={data && <CommunityFilterFields sections={data.sections} filters={filters} onChange={set} />}
      counts={data && <StatStrip title="Brigada Eskwela" stats={data.stats} />}
    >
      {data ? (
        <RecordTable<BrigadaCampaign>
          className="community-records"
          label="Campaigns"
          columns={columns}
          rows={matchingRecords(data.records, data.sections, filters)}
          keyOf={({ id }) => id}
          page={page}
          pageSize={10}
          onPage={setPage}
          onOpen={open}
          nameOpens
          actions={(campaign) => (
            <Button size="sm" aria-label={`View ${campaign.title}`} onClick={() => open(campaign)}>
              View
            </Button>
          )}
          empty={
            data.records.length > 0
              ? { title: 'No records in this view', message: 'No linked records match these filters.' }
              : { title: 'No campaigns yet' }
          }
        />
      ) : (
        <StatePanel type={error ? 'error' : 'loading'} message={error} onRetry={reload} />
      )}
      {opened && (
        <ModalDialog
          open
          size="lg"
          eyebrow="School–community partnership"
          title={opened.title}
          onClose={() => open(null)}
          footer={<CloseButton>Close</CloseButton>}
        >
          <FactList className="pta-facts" facts={recordFacts(opened)} />
        </ModalDialog>
      )}
      {adding && (
        <CampaignFormDialog
          record={lastForm}
          onSaved={(form) => {
            // The new campaign isn't put into the list by hand; the reload brings it in, along
            // with the new figures.
            setLastForm(form);
            setAdding(false);
            void reload();
          }}
          onClose={() => setAdding(false)}
        />
      )}
    </WorkPage>
  );
}

/*
 * The page for storage locations and their custodians: a filtered, paged set of cards, a table of
 * assignments and charts. One load fetches everything, and filtering and paging then work on the
 * loaded rows, with their settings kept in the address. One state value decides which dialog is
 * open. Adding, assigning, ending and changes made in the detail dialog each lead to a reload, so
 * cards, table and charts are renewed together.
 */
import { Plus, RefreshCw, UserPlus } from 'lucide-react';
import { useState } from 'react';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { WorkPage } from '@/app/ui/WorkPage';
import { useActions } from '../../useActions';
import {
  type CustodianAssignment,
  endCustodian,
  getInventoryAnalytics,
  getInventoryOptions,
  listCustodians,
  listInventoryLocations,
} from '../api';
import { ChartGrid, LiveStatsChart } from '../LiveStatsChart';
import { RecordCards } from '../RecordCard';
import { useRecordDialogs } from '../records/useRecordDialogs';
import { AssignCustodiansForm } from './AssignCustodiansForm';
import { CustodianTable } from './CustodianTable';
import { endQuestion } from './endQuestion';
import { LocationCard } from './LocationCard';
import { LocationDetailModal } from './LocationDetailModal';
import { KindTabs, LocationFilterBar } from './LocationFilterBar';
import { matchingLocations } from './locationRules';
import { NewLocationForm } from './NewLocationForm';

/**
 * Used both to cut the rows and to draw the pagination bar, which must agree.
 */
const pageSize = 12;
/**
 * Shared by both creating forms; only the title of their message differs.
 */
const directoryText = 'The shared Nimbra inventory directory and audit history were updated.';

async function loadDirectory(signal: AbortSignal) {
  // The four requests run side by side under one abort signal, and a single failure makes the
  // whole load fail. The results are taken in the order of the calls, so both lists must be
  // changed together.
  const [locations, custodians, analytics, options] = await Promise.all([
    listInventoryLocations(signal),
    listCustodians(signal),
    getInventoryAnalytics({}, signal),
    getInventoryOptions({}, signal),
  ]);
  return { locations, custodians, figures: analytics.items, options };
}

/** Where the school's things stand, and who answers for them. */
export function LocationsCustodiansPage() {
  // Governs adding a location, assigning custodians and the End buttons of the table; the detail
  // dialog checks rights for itself.
  const { canManageInventory } = useWorkspace().access;
  // The empty key list means that filters do not start a request; new data comes only through
  // reload.
  const { data, error, loading, reload } = useLoad(loadDirectory, [], {
    fallback: 'Inventory locations could not be loaded.',
  });
  const { filters, set, page, setPage } = useAddressFilters({ q: '', type: '' });
  // Filtering comes before paging, so the pages cover the matches alone: 30 matches fill pages of
  // 12, 12 and 6. The fallback to an empty array is needed because this hook has to run on each
  // render, also before data exists.
  const shown = usePagedRows(matchingLocations(data?.locations ?? [], filters), page, pageSize);
  // A word for one of the two creating forms, an object for an open location, or null for none.
  // The object keeps the id and not the location, so that after a reload the dialog is given the
  // fresh record.
  const [dialog, setDialog] = useState<'location' | 'custodians' | { open: number } | null>(null);
  const records = useRecordDialogs();
  const { busy, perform, message, announce } = useActions();
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Nimbra Inventory' });
  const close = () => setDialog(null);

  // Called by both creating forms, each with its own title. The reload is not awaited, so the
  // message does not wait for the new rows.
  function saved(title: string) {
    close();
    announce({ type: 'success', title, text: directoryText });
    void reload();
  }
  async function end(assignment: CustodianAssignment) {
    // Nothing is sent unless the question is confirmed.
    if (!(await confirmAction(endQuestion(assignment)))) return;
    const { id, user_name } = assignment;
    const failed = {
      title: 'Assignment update failed',
      fallback: 'The custodian assignment could not be ended.',
    };
    // The success message is returned after the request has resolved; if it is rejected, the
    // wording in failed applies.
    const isDone = await perform(failed, async () => {
      await endCustodian(id);
      const text = `${user_name}'s inventory custodian assignment is no longer active.`;
      return { type: 'success', title: 'Assignment ended', text };
    });
    // The ended assignment leaves the table only through this reload, as no local copy is changed.
    if (isDone) void reload();
  }

  // Must stay below the hooks, which React needs to run in the same order on each render. A failed
  // reload also leads here, even with earlier data at hand, and the panel then offers to try
  // again.
  if (!data || error) {
    return (
      <StatePanel
        type={error ? 'error' : 'loading'}
        wholePage
        title={error ? undefined : 'Loading inventory locations'}
        message={error}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  const { locations, custodians, figures, options } = data;
  // Null counts as an object for typeof, hence the optional access: it compares ids with undefined
  // and finds nothing. For the two words the result is false. If a reload no longer brings the
  // open location, the search fails and its dialog disappears.
  const opened = typeof dialog === 'object' && locations.find(({ id }) => id === dialog?.open);

  // Tabs and filter bar get the full list of locations, so their counts and types do not shrink
  // with the filters. The detail dialog is keyed by id, so another location starts with fresh
  // state. Without the right to manage, onEnd is undefined and the table shows no End buttons. The
  // record dialogs, the confirmation and the message must be rendered here, or the hooks behind
  // them would have nothing on the screen.
  return (
    <WorkPage
      eyebrow="Locations & Custodians"
      title="Inventory storage directory"
      about="Live item counts, room links, facilities, and custodian accountability from the shared Nimbra database."
      actions={
        <>
          <Button icon={RefreshCw} busy={loading} onClick={reload}>
            Refresh
          </Button>
          {canManageInventory && (
            <>
              <Button icon={UserPlus} onClick={() => setDialog('custodians')}>
                Assign custodian
              </Button>
              <Button icon={Plus} variant="primary" onClick={() => setDialog('location')}>
                Add location
              </Button>
            </>
          )}
        </>
      }
      views={<KindTabs locations={locations} type={filters.type} onChange={set} />}
      choices={<LocationFilterBar locations={locations} filters={filters} onChange={set} />}
    >
      {shown.total === 0 && (
        <StatePanel type="empty" compact title="No inventory locations match these filters." />
      )}
      <RecordCards>
        {shown.rows.map((location) => (
          <LocationCard
            key={location.id}
            location={location}
            onOpen={() => setDialog({ open: location.id })}
            onPerson={records.openPerson}
          />
        ))}
      </RecordCards>
      <PaginationBar {...shown} pageSize={pageSize} onChange={setPage} />
      <CustodianTable
        assignments={custodians}
        busy={busy}
        onPerson={records.openPerson}
        onOpen={(record) => records.openDetails(record, record.user_name, 'Location & custodian record')}
        onEnd={canManageInventory ? end : undefined}
      />
      <ChartGrid>
        <LiveStatsChart title="Items by location" items={figures.locations} />
        <LiveStatsChart title="Available stock by location" items={figures.locations} valueKey="available" />
        <LiveStatsChart title="Item categories" items={figures.categories} />
      </ChartGrid>
      {dialog === 'location' && (
        <NewLocationForm options={options} onClose={close} onSaved={() => saved('Location added')} />
      )}
      {dialog === 'custodians' && (
        <AssignCustodiansForm
          staff={options.staff}
          locations={locations}
          onClose={close}
          onSaved={() => saved('Custodian assigned')}
        />
      )}
      {opened && (
        <LocationDetailModal
          key={opened.id}
          location={opened}
          options={options}
          openItem={records.openItem}
          openPerson={records.openPerson}
          onClose={close}
          onChanged={reload}
        />
      )}
      {records.dialogs}
      {confirmationModal}
      {message}
    </WorkPage>
  );
}

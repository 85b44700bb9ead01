/*
 * Renders one page for two desks, which differ by the Desk object passed in. useDesk supplies the
 * filters, the list and the figures, and the view in the filters decides whether a table of
 * borrowers or one of single requests shows the list. Single actions from rows and dialogs go
 * through workflow.act; once one is sent, the record dialogs close and catchUp reads list, figures
 * and locations again. The page itself holds two pieces of state, the workflow stage and the day
 * whose dialogs are open.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { isNativeShell } from '@/app/config/config';
import { momentText } from '@/app/dates/clock';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { WorkPage } from '@/app/ui/WorkPage';
import { borrowerOf } from '../../borrower';
import { useRecordDialogs } from '../../inventory/records/useRecordDialogs';
import { PagedTable } from '../../PagedTable';
import { useActions } from '../../useActions';
import { listDesk } from '../api';
import { AllSlipsButton } from '../workflow/AllSlipsButton';
import type { WorkflowStage } from '../workflow/stages';
import { useWorkflow } from '../workflow/useWorkflow';
import { WorkflowStageModal } from '../workflow/WorkflowStageModal';
import { type Day, DaySlipsDialog } from './DaySlipsDialog';
import { DeskCharts } from './DeskCharts';
import { DeskFilters } from './DeskFilters';
import { type Desk, releaseDesk, returnDesk } from './desks';
import { groupColumns } from './groupColumns';
import { RequestList } from './RequestList';
import { useDesk } from './useDesk';
import { deskPageSize } from './useDeskList';

export const ItemReleasesPage = () => <DeskPage desk={releaseDesk} />;
export const ItemReturnsPage = () => <DeskPage desk={returnDesk} />;

type OpenStage = { stage: WorkflowStage; title: string; value?: number };

function DeskPage({ desk }: { desk: Desk }) {
  const { filters, scope, set, setPage, list, figures, locations, reload, catchUp } = useDesk(desk);
  // What remains in load is error, loading, isUnasked, reload and catchUp, which both tables get
  // beside their own data.
  const { groups, requests, cachedAt, loads, ...load } = list;
  const [stage, setStage] = useState<OpenStage | null>(null);
  const [day, setDay] = useState<Day | null>(null);

  const actions = useActions(catchUp);
  const workflow = useWorkflow({
    actions,
    // records is declared further down, which works as long as this callback runs after the
    // render: called while useWorkflow itself runs, it would throw because records isn't
    // initialised yet. The two hooks need each other, as records takes workflow.act.
    onSent: () => {
      records.closeAll();
      void catchUp();
    },
    // A queued action has yet to reach the server, so the dialogs close without a new read.
    onQueued: () => records.closeAll(),
  });
  const records = useRecordDialogs({ onAction: workflow.act });

  const { q, location_id } = scope;
  // Both the open and the done list are asked, by search and location but without the dates of
  // scope, so the PDF covers all dates. The page is spread last, so its fields win over the
  // others.
  const slipSources = [desk.lists.open, desk.lists.done].map(
    (name) => (page: object) => listDesk(name, { q, location_id, ...page }),
  );
  const summary = figures?.borrowing.summary;
  const table = {
    loading: desk.texts.loading,
    pageSize: deskPageSize,
    onPage: setPage,
    empty: { title: desk.texts.empty },
  };
  return (
    <WorkPage
      eyebrow={desk.eyebrow}
      title={desk.title}
      about={desk.about}
      actions={
        <>
          <AllSlipsButton
            {...desk.allSlips}
            actions={actions}
            disabled={list.loading}
            sources={slipSources}
          />
          <Button icon={RefreshCw} disabled={actions.busy || list.loading} onClick={reload}>
            Refresh
          </Button>
        </>
      }
      notices={
        cachedAt && (
          <Notice tone="warning" title={desk.offline.title}>
            Showing records cached {momentText(cachedAt)}.{' '}
            {isNativeShell ? desk.offline.text : 'Reconnect to record anything.'}
          </Notice>
        )
      }
      choices={<DeskFilters desk={desk} filters={filters} set={set} locations={locations} />}
      counts={
        <CountStrip
          label="Borrowing workflow"
          counts={desk.counts.map(({ label, stage: name, of }) => {
            // Stays undefined until the figures arrive, which shows as an ellipsis, whereas a
            // count of 0 shows as a number. In the borrowers view requests is undefined, so the
            // count rests on the figures alone.
            const value = summary && of(summary, requests?.summary);
            return {
              label,
              value: value === undefined ? '…' : grouped(value),
              onSelect: () => setStage({ stage: name, title: label, value }),
            };
          })}
        />
      }
    >
      {filters.view === 'borrowers' ? (
        <PagedTable
          {...table}
          list={{ ...load, data: groups ?? null, load: loads?.groups }}
          columns={groupColumns(desk)}
          keyOf={({ borrower_student_id, borrower_user_id }) =>
            borrower_student_id ? `student ${borrower_student_id}` : `user ${borrower_user_id}`
          }
          onOpen={(group) => records.openPerson(borrowerOf(group))}
        />
      ) : (
        <RequestList
          {...table}
          desk={desk}
          isDone={filters.status === desk.done}
          list={{ ...load, data: requests ?? null, load: loads?.requests }}
          busy={actions.busy}
          workflow={workflow}
          records={records}
        />
      )}
      <DeskCharts desk={desk} figures={figures} onDay={setDay} />
      {stage && (
        <WorkflowStageModal
          workflow={stage}
          filters={scope}
          onClose={() => setStage(null)}
          onOpenRecord={(request, mode) => {
            // The stage closes as the record opens, so the two dialogs don't lie on top of each
            // other.
            setStage(null);
            records.openBorrowing(request, mode);
          }}
          onPerson={(person) => {
            setStage(null);
            records.openPerson(person);
          }}
          onUpdated={catchUp}
        />
      )}
      {day && <DaySlipsDialog day={day} onClose={() => setDay(null)} />}
      {records.dialogs}
      {workflow.dialogs}
      {actions.message}
    </WorkPage>
  );
}

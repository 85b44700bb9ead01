/*
 * Shows the register of anecdotal records with filters, counts and pages, and leads from it into
 * the dialogs for reading and writing a record. The register and its options come from one hook,
 * and filtering happens here on the reports already loaded. The metric list, the opened record and
 * the form each have their own state, and null means closed. An attendance alert can open the form
 * too, but is told to wait while one of the three is open. After a save or a step on a record, the
 * register is loaded again.
 */
import { Eye, Plus, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { counted, grouped } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { RecordTable } from '@/app/ui/table/RecordTable';
import { WorkPage } from '@/app/ui/WorkPage';
import { AttendanceFollowUp } from './AttendanceFollowUp';
import { RecordDialog } from './detail/RecordDialog';
import { AnecdotalRecordFormDialog } from './form/AnecdotalRecordFormDialog';
import { noLists } from './form/pickLists';
import {
  editAnecdotalRecord,
  type FormStart,
  followUpAttendance,
  newAnecdotalRecord,
} from './form/recordForm';
import type { AnecdotalRecordView } from './records';
import { MetricDialog } from './register/MetricDialog';
import { RegisterFilterFields } from './register/RegisterFilterFields';
import { registerColumns } from './register/registerColumns';
import { inWords, type Metric, matchingRecords, metricsOf, noFilters } from './register/registerRules';
import { useRegister } from './register/useRegister';
import { useAttendanceAlert } from './useAttendanceAlert';
import './AnecdotalRecordsPage.css';

/**
 * The access check stands in a component of its own, so the hooks of the register, and the
 * requests they make, start only for someone who may see it.
 */
export function AnecdotalRecordsPage() {
  const { access } = useWorkspace();
  if (access.canViewAnecdotal) return <Register />;
  return (
    <StatePanel
      type="forbidden"
      wholePage
      message="Your account is not linked to an anecdotal record workflow."
    />
  );
}

/** The records that the server lets someone see, whoever they are. */
function Register() {
  const { mode, school_id, school_year_id, list: register, options, opening, reload } = useRegister();
  // The filters work on loaded reports, so changing one needs no request.
  const [filters, setFilters] = useState(noFilters);
  const [page, setPage] = useState(1);
  const [metric, setMetric] = useState<Metric | null>(null);
  // Holds the start of a new record, a correction or a follow-up alike; one form dialog serves all
  // three.
  const [form, setForm] = useState<FormStart | null>(null);
  // The id is required here, though a row may lack one, because the dialog fetches the full record
  // by it.
  const [opened, setOpened] = useState<(AnecdotalRecordView & { id: number }) | null>(null);
  // While this is true a follow-up must wait, or it would replace a form that someone is filling
  // in.
  const isBusy = Boolean(form || opened || metric);
  const followUp = useAttendanceAlert(options, isBusy, (alert) => setForm(followUpAttendance(alert)));

  // Empty until the register has arrived, so the filter fields can be drawn from the start.
  const reports = register.data?.reports ?? [];
  const matching = matchingRecords(reports, filters);

  // Takes only the filters that change and keeps the others. The page goes back to 1 because the
  // new list may be shorter: 25 matches fill three pages of ten, 4 matches only one, and page 3
  // would then be empty.
  function change(next: Partial<typeof noFilters>) {
    setFilters({ ...filters, ...next });
    setPage(1);
  }
  // Serves the table and the metric list. The metric list closes first, so the record doesn't open
  // on top of it.
  function open(record: AnecdotalRecordView) {
    setMetric(null);
    // Compares with undefined and not for truth, so only a row without an id is passed over.
    if (record.id !== undefined) setOpened({ ...record, id: record.id });
  }

  return (
    <WorkPage
      className="anecdotal-register"
      opening={opening}
      eyebrow="Connected learner support"
      title="Anecdotal Records"
      about="One secured record shared with the learner, family, reporter, adviser, and endorsed guidance personnel."
      actions={
        <>
          <Button icon={RefreshCw} onClick={() => void reload()}>
            Refresh
          </Button>
          {options?.can_create && (
            <Button icon={Plus} variant="primary" onClick={() => setForm(newAnecdotalRecord(school_year_id))}>
              Add record
            </Button>
          )}
        </>
      }
      notices={
        <>
          {followUp.alert && <AttendanceFollowUp alert={followUp.alert} />}
          {followUp.error && <Notice tone="danger">{followUp.error}</Notice>}
        </>
      }
      choices={<RegisterFilterFields records={reports} filters={filters} onChange={change} />}
      counts={
        register.data && (
          <CountStrip
            label="Open record list"
            counts={metricsOf(register.data).map((entry) => ({
              label: entry.label,
              value: grouped(entry.value),
              tone: entry.value > 0 ? entry.tone : undefined,
              title: 'Open record list',
              // Keeps the metric as it was when pressed; a later reading of the register doesn't
              // change the list that is open.
              onSelect: () => setMetric(entry),
            }))}
          />
        )
      }
      tools={
        register.data && (
          <p className="anecdotal-scope">
            {inWords(mode)} view · {counted(matching.length, 'matching record')}
          </p>
        )
      }
    >
      {register.data && !register.error ? (
        <RecordTable<AnecdotalRecordView>
          label="Scoped record register"
          columns={registerColumns}
          rows={matching}
          keyOf={({ id = '' }) => id}
          page={page}
          pageSize={10}
          onPage={setPage}
          onOpen={open}
          nameOpens
          actions={(record) => (
            <IconButton
              icon={Eye}
              size="sm"
              label={`View ${record.reference}`}
              onClick={() => open(record)}
            />
          )}
          empty={{
            title: 'No records in this view',
            message: 'No anecdotal records match the selected filters.',
          }}
        />
      ) : (
        <StatePanel
          compact
          type={register.error ? 'error' : 'loading'}
          message={register.error}
          onRetry={reload}
          retrying={register.loading}
        />
      )}
      {metric && (
        <MetricDialog
          metric={metric}
          onOpen={open}
          onApply={() => {
            // The filters of the metric are laid over the current ones, so a filter that the
            // metric doesn't mention stays in force.
            change(metric.filters);
            setMetric(null);
          }}
          onClose={() => setMetric(null)}
        />
      )}
      {opened && (
        <RecordDialog
          key={opened.id}
          record={opened}
          options={options}
          onEdit={(detail) => {
            // Closing takes effect with the next render, so opened still holds the record when the
            // form's start is built from it below.
            setOpened(null);
            setForm(editAnecdotalRecord(opened, detail, options, school_year_id));
          }}
          onChanged={reload}
          onClose={() => setOpened(null)}
        />
      )}
      {form && (
        <AnecdotalRecordFormDialog
          start={form}
          options={options ?? noLists}
          schoolId={school_id}
          onSaved={() => {
            // The form closes at once, without waiting for the register, which may show the old
            // rows until its reading is done.
            setForm(null);
            void reload();
          }}
          onClose={() => setForm(null)}
        />
      )}
    </WorkPage>
  );
}

/*
 * Shows the access decisions it is handed as a table, and one of them in a dialog once its row is
 * opened. Loading belongs to the caller: the component reads data, error and loading from the list
 * and gives its reload to the panel as the retry. Until there is data, that panel stands in for
 * the table.
 */
import { useState } from 'react';
import type { Loaded } from '@/app/http/useLoad';
import { Badge } from '@/app/ui/Badge';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { DecisionDialog } from './DecisionDialog';
import type { AuthorizationDecision } from './records';
import { auditActionLabel, formatAuditTime } from './texts';

/**
 * Kept outside the component, since no cell needs its props or state; the array is thus the same
 * one on every render.
 */
const columns: RecordColumn<AuthorizationDecision>[] = [
  {
    label: 'Decision',
    // Only the exact outcome "granted" gets the success tone; any other value is shown as danger.
    cell: ({ outcome, response_status }) => (
      <>
        <Badge tone={outcome === 'granted' ? 'success' : 'danger'}>{auditActionLabel(outcome)}</Badge>{' '}
        <small>{response_status}</small>
      </>
    ),
  },
  { label: 'Time', cell: ({ decided_at }) => formatAuditTime(decided_at) },
  {
    label: 'Request',
    cell: ({ http_method, route }) => (
      <>
        <strong>{http_method}</strong> <span className="access-decisions__route">{route}</span>
      </>
    ),
  },
  { label: 'Relationship explanation', cell: ({ reason }) => reason },
  {
    label: 'Scope',
    // The dash replaces a null or undefined id only, so an id of 0 would still be shown.
    cell: ({ school_id, school_year_id, section_id }) => (
      <>
        School {school_id ?? '—'}{' '}
        <small>
          SY {school_year_id ?? '—'} · Section {section_id ?? '—'}
        </small>
      </>
    ),
  },
];

/** Who was let to which records lately, and who was not. */
export function AccessDecisions({ list }: { list: Loaded<AuthorizationDecision[]> }) {
  // Holds the decision itself and not its id, so an open dialog doesn't need the row to be in the
  // list after a reload.
  const [open, setOpen] = useState<AuthorizationDecision | null>(null);
  const { data, error, loading, reload } = list;
  // Data is checked before the error, so rows that are already there stay in view when an error
  // comes with them.
  if (!data) {
    return (
      <StatePanel
        compact
        type={error ? 'error' : 'loading'}
        title={error ? undefined : 'Loading access decisions'}
        message={error || undefined}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  return (
    <>
      <p>
        Every protected request records the active role, school, school year, assignment relationships,
        effective date, and result. <strong>{data.length} recent decisions</strong>
      </p>
      <RecordTable
        label="Latest access decisions"
        columns={columns}
        rows={data}
        keyOf={({ id }) => id}
        onOpen={(decision) => setOpen(decision)}
        empty={{
          title: 'No access decisions recorded yet',
          message: 'Authorization decisions will appear as protected records are opened.',
        }}
      />
      {open && <DecisionDialog decision={open} onClose={() => setOpen(null)} />}
    </>
  );
}

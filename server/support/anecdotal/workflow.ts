/*
 * Moves an anecdotal record through acknowledgement, endorsement, follow-up or settlement, and
 * archiving. An action checks the viewer's right through requireStep, updates the row, adds a step
 * to the timeline and then notifies the people concerned. Settling also stores who signs, and
 * archiving sets a date without touching the status. For settling and archiving, a repeated
 * request is recognised by the last step before the right is checked.
 */
import { receiversFor } from '../../../src/support/anecdotal/receivers.ts';
import type { AnecdotalPermissions } from '../../../src/support/anecdotal/records.ts';
import { requireSeen } from '../../core/changes.ts';
import type { SqlValue } from '../../core/database.ts';
import { forbidden, invalid, overtaken } from '../../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { isSettled, permissionsOf } from './access.ts';
import { selectionOf } from './evidence.ts';
import { tell } from './notices.ts';
import { incidentOf, observationOf } from './register.ts';
import { guidanceStaff, signatoriesOf } from './signatories.ts';
import { addStep, type Step } from './steps.ts';
import { advisersToTell, idsOf, requireRecord, type StoredRecord, sectionOf } from './storedRecords.ts';

/** The record of the path, when the viewer may take this step with it now. */
function requireStep(
  call: Call,
  right: keyof AnecdotalPermissions,
  from?: StoredRecord['status'],
): StoredRecord {
  const record = requireRecord(call);
  // The permission alone admits the step; the expected status only selects the error below. If two
  // people acknowledge a pending record, the slower one finds it reviewed and is told that it has
  // moved on, not that it is forbidden.
  if (permissionsOf(call, record)[right]) {
    const evidence_selection = selectionOf(call, record);
    requireSeen(call, { ...incidentOf(record), ...observationOf(record), evidence_selection });
    return record;
  }
  // A colleague was faster, or the button was pressed on another device.
  if (from && record.status !== from) {
    throw overtaken('This record has moved on meanwhile. Open it again to see where it is.');
  }
  throw forbidden('You may not take this step with this record.');
}

/**
 * Keys go into the SQL as column names, so they must be written in the code and not come from a
 * request; the values are bound. At least one is needed, or the statement is invalid.
 */
function update({ db }: Call, { id }: StoredRecord, values: Record<string, SqlValue>): void {
  const changes = Object.keys(values).map((name) => `${name} = :${name}`);
  db.run(`UPDATE anecdotal_records SET ${changes.join(', ')} WHERE id = :id`, { ...values, id });
}

/** The reply to this very step was lost, and the button pressed again. */
const isTaken = ({ db, viewer }: Call, record: number, type: Step, notes: string | null): boolean =>
  db.get(
    `SELECT 1 FROM (SELECT * FROM anecdotal_steps WHERE record_id = ? ORDER BY id DESC LIMIT 1)
     WHERE type = ? AND user_id = ? AND notes IS ?`,
    [record, type, viewer.account.id, notes],
  ) !== undefined;

export function acknowledge(call: Call): null {
  const record = requireStep(call, 'can_acknowledge', 'pending');
  update(call, record, { status: 'reviewed', reviewed_at: call.now.toISOString() });
  addStep(call, record.id, 'acknowledged');
  tell(
    call,
    { users: [record.reported_by] },
    { title: 'Your anecdotal record was acknowledged', body: record.report_no },
  );
  return null;
}

export function endorse(call: Call): null {
  const record = requireStep(call, 'can_endorse', 'reviewed');
  const { guidance_user_id, notes } = readFields(call.body, {
    guidance_user_id: id,
    notes: optional(text(2_000)),
  });
  // Being on the guidance staff isn't enough: the account must also receive records of this
  // section.
  const receivers = receiversFor(guidanceStaff(call.db, record.school_id), record.section_id);
  if (!receivers.some((person) => person.id === guidance_user_id)) {
    throw invalid({
      guidance_user_id: ['Records are endorsed to the guidance personnel of the learner’s class.'],
    });
  }
  update(call, record, { status: 'for_guidance', endorsed_to: guidance_user_id });
  addStep(call, record.id, 'endorsed', { notes });
  tell(
    call,
    { learners: idsOf(record), users: [guidance_user_id, record.reported_by] },
    { title: 'An anecdotal record was endorsed to guidance', body: record.report_no },
  );
  return null;
}

export function setStatus(call: Call): null {
  const { status, summary } = readFields(call.body, {
    status: oneOf('monitoring', 'resolved', 'closed'),
    summary: optional(text(5_000)),
  });
  // Comes before requireStep because the first request may already have ended the right to this
  // step. Loading the record first means that whoever may not know of it gets not found.
  if (isTaken(call, requireRecord(call).id, status, summary)) return null;
  // Only a resolution needs a summary; monitoring and closing may go without.
  if (status === 'resolved' && !summary) throw invalid({ summary: ['Write what was agreed.'] });
  const record = requireStep(call, 'can_resolve', 'for_guidance');
  // While it still counts as open: if its counselor has left by now, another one signs.
  const settled = { ...record, ...(record.endorsed_to && { settled_by: call.viewer.account.id }) };
  // A missing summary leaves the earlier one standing, so closing without text keeps what was
  // written during monitoring. Signatories are stored only for a status that settles the record;
  // under monitoring they stay null and follow the staff.
  update(call, record, {
    status,
    resolution_summary: summary ?? record.resolution_summary,
    signatories: isSettled({ status })
      ? JSON.stringify(signatoriesOf(call.db, sectionOf(call, record), settled))
      : null,
  });
  addStep(call, record.id, status, { notes: summary });
  tell(
    call,
    {
      learners: idsOf(record),
      advisers: advisersToTell(record),
      users: [record.reported_by, record.endorsed_to],
    },
    {
      title: `An anecdotal record is ${status === 'monitoring' ? 'being followed up' : status}`,
      body: record.report_no,
    },
  );
  return null;
}

/** It leaves the register; the school keeps it, with the reason. */
export function archive(call: Call): null {
  const { reason } = readFields(call.body, { reason: text(1_000) });
  // The id is enough here, as a match requires the last step to be the viewer's own archiving with
  // the same reason.
  if (isTaken(call, pathId(call), 'archived', reason)) return null;
  const record = requireStep(call, 'can_archive');
  update(call, record, { archived_at: call.now.toISOString() });
  addStep(call, record.id, 'archived', { notes: reason });
  // Replaces the bare report number that requireRecord left in the audit event.
  call.event.details = `${record.report_no}: ${reason}`;
  // Whoever was asked to read an open one would look for it in vain.
  if (!isSettled(record)) {
    tell(
      call,
      {
        learners: idsOf(record),
        advisers: advisersToTell(record),
        users: [record.reported_by, record.endorsed_to],
      },
      { title: 'An anecdotal record was withdrawn', body: record.report_no },
    );
  }
  return null;
}

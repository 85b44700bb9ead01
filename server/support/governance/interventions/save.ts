/*
 * Records interventions and changes them later, telling the people concerned. Both ways go through
 * `read`, which checks the fields, the assignee and the finding, and adds the title, evidence and
 * section that the client doesn't decide. A change first looks up the stored row within what the
 * viewer may know, then settles whether the viewer owns it or was merely asked to act. Notices go
 * out after the row is written, and they compare the new values with the stored ones, so that
 * saving again without a change tells nobody.
 */
import { notify } from '../../../app/notify.ts';
import { upToDateBody } from '../../../core/changes.ts';
import { forbidden, invalid, notFound } from '../../../core/errors.ts';
import { date, id, oneOf, optional, readFields, text } from '../../../core/fields.ts';
import { type Call, pathId } from '../../../core/request.ts';
import { isWithinScope } from '../../../directory/reach.ts';
import { assignablePeople, knownInterventions, presentFindings, type StoredIntervention } from './report.ts';

/**
 * The evidence isn't among the fields, so whatever a client sends for it never reaches the
 * database.
 */
const fields = {
  finding_id: text(),
  action_taken: text(2_000),
  assigned_to: optional(id),
  target_date: date,
  supporting_notes: optional(text(2_000)),
  follow_up_result: optional(text(2_000)),
  status: optional(oneOf('open', 'in_progress', 'completed', 'cancelled'), 'open'),
};

export function addIntervention(call: Call): { id: number } {
  const { db, viewer, now } = call;
  const values = read(call, call.body);
  const { id: added } = db.run(
    `INSERT INTO interventions (school_id, school_year_id, section_id, finding_id, finding_title, evidence_used,
       action_taken, assigned_to, target_date, supporting_notes, follow_up_result, status, created_by, created_at)
     VALUES (:school, :year, :section_id, :finding_id, :finding_title, :evidence_used,
       :action_taken, :assigned_to, :target_date, :supporting_notes, :follow_up_result, :status, :user, :now)`,
    {
      ...values,
      school: viewer.school_id,
      year: viewer.school_year_id,
      user: viewer.account.id,
      now: now.toISOString(),
    },
  );
  noteSaved(call, added, values);
  return { id: added };
}

/**
 * These fields make up the request itself. An assignee who neither wrote the intervention nor
 * leads may send them back only as they are stored.
 */
const asked = ['finding_id', 'action_taken', 'assigned_to', 'target_date'] as const;

/** Whoever was asked to act may say what came of it; the rest is for its author and the school's heads. */
export function changeIntervention(call: Call): { id: number } {
  const { db, viewer } = call;
  // The viewer's own rules apply to the lookup, so an intervention that they may not know of looks
  // the same as one that doesn't exist.
  const [stored] = knownInterventions(call, pathId(call));
  if (!stored) throw notFound('This intervention was not found.');
  const leads = viewer.capabilities.has('governance.manage') && isWithinScope(db, viewer, stored.section_id);
  const owns = leads || stored.created_by === viewer.account.id;
  // Being able to read it isn't enough: the adviser of the learner's class finds the row but is
  // refused here, unless they wrote it, were asked to act or lead.
  if (!owns && stored.assigned_to !== viewer.account.id)
    throw forbidden('Only its author, the assigned person and the school’s heads may change it.');
  const values = read(call, upToDateBody(call, stored), stored);
  // The comparison is strict, so the read values must have the same types as the stored ones, or
  // an untouched field would count as changed.
  const changed = asked.filter((field) => values[field] !== stored[field]);
  if (!owns && changed.length > 0) {
    const refusal = ['Only its author and the school’s heads may change this.'];
    throw invalid(Object.fromEntries(changed.map((field) => [field, refusal])));
  }
  // The section is null when the finding stayed the same, and COALESCE then keeps the stored one.
  // Writing the null would hide the intervention from the class's adviser.
  db.run(
    `UPDATE interventions SET section_id = COALESCE(:section_id, section_id), finding_id = :finding_id,
       finding_title = :finding_title, evidence_used = :evidence_used, action_taken = :action_taken,
       assigned_to = :assigned_to, target_date = :target_date, supporting_notes = :supporting_notes,
       follow_up_result = :follow_up_result, status = :status WHERE id = :id`,
    { ...values, id: stored.id },
  );
  noteSaved(call, stored.id, values, stored);
  // Only a change of status counts: adding notes to an intervention that is completed already
  // sends nothing.
  if (values.status !== stored.status) tellAuthor(call, stored.created_by, values.status);
  return { id: stored.id };
}

/** Whoever relies on a colleague to act hears that it was done, or won't be. */
function tellAuthor(call: Call, author: number, status: string): void {
  // Nothing is sent for open or in progress, nor to authors who finished it themselves.
  if (!['completed', 'cancelled'].includes(status) || author === call.viewer.account.id) return;
  // An author who is no longer among the staff with an account gets no notice.
  if (!assignablePeople(call).some(({ id }) => id === author)) return;
  notify(
    call,
    { user: author },
    {
      title: `Your intervention is ${status}`,
      body: 'The decision and intervention log says what came of it.',
      path: '/interventions',
    },
  );
}

function read(call: Call, body: Record<string, unknown>, stored?: StoredIntervention) {
  const values = readFields(body, fields);
  const { assigned_to } = values;
  // An assignee who stays the same isn't checked again, so an intervention can still be finished
  // after that person has left the staff. Choosing someone else needs a present member.
  if (
    assigned_to &&
    assigned_to !== stored?.assigned_to &&
    !assignablePeople(call).some((person) => person.id === assigned_to)
  ) {
    throw invalid({ assigned_to: ['Choose a member of the staff.'] });
  }
  return { ...values, ...evidenceOf(call, values.finding_id, stored) };
}

/** The evidence is what the records said when the finding was chosen: once it is mended, its result is still to be noted. */
function evidenceOf(call: Call, findingId: string, stored?: StoredIntervention) {
  // The same finding keeps its stored title and evidence without a look at the present findings,
  // where it may be gone. Choosing another one takes the path below.
  if (stored?.finding_id === findingId) {
    const { finding_title, evidence_used } = stored;
    return { finding_title, evidence_used, section_id: null };
  }
  const finding = presentFindings(call).find((one) => one.id === findingId);
  if (!finding)
    throw invalid({ finding_id: ['This finding is no longer in your report. Choose another one.'] });
  return {
    finding_title: finding.title,
    evidence_used: JSON.stringify([finding.explanation || finding.title]),
    section_id: finding.section_id,
  };
}

type Saved = Pick<StoredIntervention, 'assigned_to' | 'action_taken' | 'status'>;

/**
 * `stored` is left out for a new intervention, so any assignee but the viewer is told. On a
 * change, the assignee hears of it only if they weren't the assignee before.
 */
function noteSaved(call: Call, id: number, { assigned_to, status }: Saved, stored?: Saved): void {
  call.event.subject_id = String(id);
  call.event.details = `Intervention ${status.replace('_', ' ')}`;
  if (!assigned_to || [stored?.assigned_to, call.viewer.account.id].includes(assigned_to)) return;
  notify(
    call,
    { user: assigned_to },
    {
      title: 'You were asked to act on a finding',
      body: 'The decision and intervention log says what is to be done.',
      path: '/interventions',
    },
  );
}

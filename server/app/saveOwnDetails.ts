/*
 * Narrows the sent record step by step: to the fields that the person has, then to those that
 * differ from what is stored. What is left must pass the refusals and the field checks before it
 * is written to each of the person's records that has such a column. A teacher's designations are
 * saved last, under rules of their own, and the reply is read from what is stored by then.
 */
import { digestOf } from '../../src/app/http/formerValues.ts';
import { appointedByOffice } from '../../src/directory/appointments.ts';
import type { PersonalDetails, TeacherDetails } from '../../src/home/my-profile/records.ts';
import { renamedText } from '../core/audit.ts';
import { changesOf, fieldWords } from '../core/changes.ts';
import type { Database } from '../core/database.ts';
import { invalid, RequestError } from '../core/errors.ts';
import {
  type Check,
  type Checks,
  date,
  emailAddress,
  listOf,
  optional,
  personName,
  readFields,
  text,
} from '../core/fields.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { designationKeyOf, heldDesignations, replaceDesignations } from '../directory/governance.ts';
import { teachersFor } from '../directory/records.ts';
import { keepFormerHeads } from '../directory/schoolHeads.ts';
import { isTeacherHere, nameParts, personalDetails, recordsOf, teacherDetails } from './ownDetails.ts';
import { waitsForParent } from './parentAccounts.ts';

const personalChecks: Checks = {
  firstname: personName(),
  middlename: optional(personName()),
  lastname: personName(),
  suffix: optional(personName(20)),
  email: optional(emailAddress),
  personal_email: optional(emailAddress),
  contact_number: optional(text(40)),
  birthdate: optional(date),
  occupation: optional(text(100)),
};

/**
 * Writes what the person has changed of the own details; the form sends its whole record, most of which isn't theirs.
 * Answers the details as they are stored, which is not always as they were typed.
 */
export function saveOwnDetails(call: Call): PersonalDetails & Partial<TeacherDetails> {
  const { db, viewer, body, formerValues } = call;
  const { account } = viewer;
  // Null unless isTeacherHere agrees; the personnel fields, their checks and the designations
  // below all depend on it.
  const teacher = isTeacherHere(viewer) ? account.teacher_id : null;
  const stored = { ...personalDetails(call), ...(teacher && teacherDetails(db, teacher)) };
  // A key that the stored details lack is passed over without an error.
  const known = Object.keys(stored).filter((name) => name in body);
  const sent = Object.fromEntries(known.map((name) => [name, body[name]]));
  const changes = changesOf({ body: sent, formerValues }, stored);
  // A value with the same digest as the stored one is no change. If it stayed, it could be refused
  // or logged as though the person had asked for it.
  for (const [name, value] of Object.entries(changes)) {
    if (digestOf(value) === digestOf(stored[name as keyof typeof stored])) delete changes[name];
  }
  const names = fieldWords(Object.keys(changes));
  call.event.details =
    [renamedText(stored, { ...stored, ...changes }), names].filter(Boolean).join(' · ') || null;
  // Comes before the field checks, so a learner who edits the first name is sent to the adviser
  // and not told about its format.
  refuseOthersBusiness(call, changes);
  const checks: Checks = { ...(teacher && teachersFor(call).fields), ...personalChecks };
  // Only changed fields are checked: an old value that would fail today doesn't block the saving
  // of another.
  const fields: Row = readFields(
    changes,
    Object.fromEntries(Object.entries(checks).filter(([name]) => name in changes)),
  );
  refuseTaken(db, account, fields);
  if ('position' in fields) {
    refuseAppointment(stored.position ?? '', fields.position);
    // Has to run before the UPDATE below, while the old position is still in the database.
    keepFormerHeads(db, account.school_id);
  }
  // A field can stand in several records, such as the number of a teacher who is also a parent:
  // each gets the same value.
  for (const { table, id, columns } of recordsOf(account)) {
    const written = columns.filter((name) => name in fields);
    if (!written.length) continue;
    const values = Object.fromEntries(written.map((name) => [name, fields[name] ?? null]));
    // Table and column names go into the statement as text, so they must come from recordsOf and
    // not from the body; the values are bound.
    db.run(`UPDATE ${table} SET ${written.map((name) => `${name} = :${name}`).join(', ')} WHERE id = :id`, {
      ...values,
      id,
    });
  }
  if (teacher && ('designation' in changes || 'auxiliary_designations' in changes)) {
    // Gets both fields even when one has changed, since the whole list is replaced.
    saveDesignations(db, teacher, { ...stored, ...changes });
  }
  // Read again and spread last, so that designations show in their stored order and not as typed.
  return { ...stored, ...fields, ...(teacher && teacherDetails(db, teacher)) };
}

function refuseOthersBusiness({ viewer }: Call, changes: Record<string, unknown>): void {
  const refuse = (names: string[], why: string) => {
    const refused = names.filter((name) => name in changes);
    if (refused.length) throw invalid(Object.fromEntries(refused.map((name) => [name, [why]])));
  };
  if (viewer.account.student_id) {
    refuse(
      [...nameParts, 'birthdate'],
      'This stands in your official record. Ask your adviser to correct it.',
    );
  }
  if (waitsForParent(viewer.account)) {
    refuse(
      [...nameParts, 'email'],
      'By this the school knows whose parent you are. Ask the school office to correct it.',
    );
  }
}

/**
 * Whoever holds an appointed position can't change it at all, not even to a lower one: from
 * "Principal I", "Teacher IV" is refused. Everyone else is refused only an appointed position.
 */
function refuseAppointment(held: string, position: unknown): void {
  if (appointedByOffice(held)) {
    const why = 'Only the school office can change your position.';
    // A form from before the appointment doesn't offer it: the conflict does.
    const conflicts = { position: { stored: held, sent: position } };
    throw new RequestError(422, why, { errors: { position: [why] }, conflicts });
  }
  if (appointedByOffice(String(position))) {
    throw invalid({ position: ['The school office records this position.'] });
  }
}

/** People sign in by their e-mail address, and the personnel file knows each employee by the number. */
function refuseTaken(db: Database, account: Account, { email, employee_id }: Row): void {
  // Both columns ignore case, so "PRINCIPAL" meets the username "principal".
  const others = 'SELECT 1 FROM users WHERE id <> :own AND (email = :email OR username = :email)';
  if (email && db.get(others, { own: account.id, email })) {
    throw invalid({ email: ['Another account uses this address.'] });
  }
  const colleagues = 'SELECT 1 FROM teachers WHERE id <> ? AND employee_id = ?';
  if (employee_id && db.get(colleagues, [account.teacher_id, employee_id])) {
    throw invalid({ employee_id: ['Another employee has this number.'] });
  }
}

/**
 * Wraps each name in a record for listOf and unwraps it afterwards. What isn't an array is handed
 * on as it is, for listOf to judge.
 */
const nameList: Check<string[]> = (value) => {
  const found = listOf(
    { name: optional(text(200)) },
    60,
  )(Array.isArray(value) ? value.map((name) => ({ name })) : value);
  return 'value' in found ? { value: found.value.flatMap(({ name }) => (name ? [name] : [])) } : found;
};

function saveDesignations(db: Database, teacher: number, details: Record<string, unknown>): void {
  const { designation, auxiliary_designations } = readFields(details, {
    designation: optional(text(200)),
    auxiliary_designations: nameList,
  });
  const chosen = [designation, ...auxiliary_designations].filter((name) => name !== null);
  const held = heldDesignations(db, teacher).map(({ name }) => name);
  // An office already held may be sent again; only a new one is refused.
  const added = chosen.find((name) => !held.includes(name) && appointedByOffice(name));
  if (added) {
    const field = added === designation ? 'designation' : 'auxiliary_designations';
    throw invalid({ [field]: [`Only the school office can appoint a ${added}.`] });
  }
  // The page has room for one designation: another choice there doesn't end an office.
  const names = [...new Set([...chosen, ...held.filter(appointedByOffice)])];
  // The first name becomes the main designation. Held ones that the office doesn't appoint end
  // unless they are chosen again.
  replaceDesignations(
    db,
    teacher,
    names.map((name) => ({ key: designationKeyOf(name), name })),
  );
}

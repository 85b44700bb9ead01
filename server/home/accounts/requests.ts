import { spokenName as nameOf } from '../../../src/app/personNames.ts';
import type { RegistrationRequest } from '../../../src/home/accounts/records.ts';
import { fitsFirstName, givenName } from '../../app/samePerson.ts';
import { notifyStaff } from '../../app/staffNotices.ts';
import { schoolsInReach } from '../../app/viewer.ts';
import type { Call, PublicCall } from '../../core/request.ts';
import type { Account, Standing } from '../../core/viewer.ts';
import { editableSections, managesAll } from '../../directory/learners.ts';
import { goesOnOrComes } from '../../directory/placement.ts';
import { idList, inPresentYear, officeAnswersFor } from '../../directory/reach.ts';
import { hasPhoto } from '../../directory/roster.ts';
import { pathOf, pathOfAll } from './requestNotices.ts';
import { managesAccounts, registrationReviewers } from './rights.ts';
import { asksToMove } from './schema.ts';

/** The fields of a registration, as `details` has them. */
export type Details = {
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  contact_number: string | null;
  email: string | null;
  lrn?: string;
  sex?: 'M' | 'F';
  birthdate?: string;
  registration_type?: 'continuing' | 'transferred' | 'new';
  note?: string | null;
  position?: string;
  designation?: string | null;
  google_email?: string;
  liveness?: RegistrationRequest['request_data']['liveness'];
};

export type Stored = {
  id: number;
  request_type: 'student' | 'teacher';
  identifier: string;
  school_id: number;
  section_id: number | null;
  details: string;
  password_hash: string | null;
  user_id: number | null;
  status: string;
  created_at: string;
  school_name: string;
  school_year_id: number | null;
  section_name: string | null;
  section_closed: number | null;
  student_id: number | null;
  teacher_id: number | null;
  /** The name on the learner's or personnel record, and the address on the latter. */
  record_name: string | null;
  record_firstname: string | null;
  record_email: string | null;
  present_section_id: number | null;
  present_section: string | null;
  has_left: number | null;
  comes_back: number | null;
  has_account: number;
  /** A learner asks for another section, not for an account. */
  asks_to_move: number;
  selfie_ready: number;
};

/** In SQL, of a learner's place `e`: they have left the school, and a new one brings them back. */
export const comesBack = `(e.has_left AND e.exit_type IS NOT 'removed' AND ${goesOnOrComes})`;

const select = `SELECT r.*, c.name AS school_name, s.school_year_id, g.name || ' ' || s.section_name AS section_name,
    s.is_active = 0 AS section_closed, l.id AS student_id, t.id AS teacher_id,
    COALESCE(l.spoken_name, t.spoken_name) AS record_name, COALESCE(l.firstname, t.firstname) AS record_firstname,
    t.email AS record_email, e.section_id AS present_section_id,
    pg.name || ' ' || p.section_name AS present_section, e.has_left, ${comesBack} AS comes_back,
    EXISTS (SELECT 1 FROM users u WHERE u.student_id = l.id) AS has_account, ${asksToMove} AS asks_to_move,
    ${hasPhoto('l.id')} AS selfie_ready
  FROM registration_requests r JOIN schools c ON c.id = r.school_id
  LEFT JOIN sections s ON s.id = r.section_id LEFT JOIN grade_levels g ON g.id = s.grade_level_id
  LEFT JOIN learners l ON r.request_type = 'student' AND l.lrn = r.identifier AND l.school_id = r.school_id
  LEFT JOIN teachers t ON r.request_type = 'teacher' AND t.employee_id = r.identifier
  LEFT JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = s.school_year_id
  LEFT JOIN sections p ON p.id = e.section_id LEFT JOIN grade_levels pg ON pg.id = p.grade_level_id`;

/** Tells of which classes the viewer keeps the list. Those of this year count, too, while the page shows another one. */
export function keeperOf(call: Call): (section: number | null) => boolean {
  const sections = () => [call, inPresentYear(call)].flatMap(editableSections);
  const own = managesAll(call.viewer) ? null : new Set(sections().map(({ id }) => id));
  return (section) => own === null || section === null || own.has(section);
}

/**
 * What the viewer may decide on: personnel is for those who manage accounts, learners also for the registrar, and for the
 * adviser of the class. Who would come from another class is for those who keep both lists, unless the learner asks for
 * it: then the present adviser lets go.
 */
export function pendingInScope(call: Call): Stored[] {
  const { db, viewer } = call;
  const schools = schoolsInReach(db, viewer.account, viewer).map(({ id }) => id);
  const pending = db.all<Stored>(
    `${select} WHERE r.status = 'pending' AND r.school_id IN (SELECT value FROM json_each(?)) ORDER BY r.id`,
    [idList(schools)],
  );
  const keeps = keeperOf(call);
  return pending.filter((request) => {
    const { request_type, section_id, present_section_id, asks_to_move, has_left } = request;
    if (request_type === 'teacher') return managesAccounts(viewer);
    if (!asks_to_move) return (staysInClass(request) || keeps(section_id)) && keeps(present_section_id);
    // Moved by hand, or gone since.
    return present_section_id !== section_id && !has_left && keeps(present_section_id);
  });
}

/** Whoever only wants an account stays where the office has put them since, or where they are when the other class was closed. */
export const staysInClass = (request: Stored): boolean =>
  !request.asks_to_move &&
  request.present_section_id !== null &&
  !request.has_left &&
  Boolean(request.has_account || request.section_closed);

/**
 * Anyone may know a colleague's number and last name: the first name and the address tell whose request this is. A learner's
 * record is named only when it seems to be a sister's: a twin has the same last name and birthdate, and nearly the same LRN.
 */
export function openedRecord(request: Stored): RegistrationRequest['opens'] {
  const { request_type, record_name, record_firstname, record_email } = request;
  if (record_name === null) return null;
  const { firstname, email } = detailsOf(request);
  if (request_type === 'student' && fitsFirstName(firstname, record_firstname ?? '')) return null;
  return {
    full_name: record_name,
    email: record_email,
    other_firstname: givenName(firstname) !== givenName(record_firstname ?? ''),
    other_email: Boolean(record_email) && record_email?.toLowerCase() !== email?.toLowerCase(),
  };
}

export const detailsOf = ({ details }: { details: string }) => JSON.parse(details) as Details;

/** Those who may decide on a new registration read of it. */
export function tellReviewers(call: PublicCall, id: number): void {
  const { db } = call;
  const request = db.get<Stored>(`${select} WHERE r.id = ?`, [id]);
  if (!request) return;
  const keepsClass = (section: number | null, teacher: number | null) =>
    section === null ||
    Boolean(db.get('SELECT 1 FROM sections WHERE id = ? AND adviser_id = ?', [section, teacher]));
  const { request_type, asks_to_move, section_id, present_section_id } = request;
  const reviews = (standing: Standing, { teacher_id }: Account) => {
    if (request_type === 'teacher') return managesAccounts(standing);
    const ofOffice = managesAccounts(standing) || standing.capabilities.has('tavrel.master_data.write');
    const keeps = (section: number | null) =>
      (ofOffice && officeAnswersFor(db, standing, section)) || keepsClass(section, teacher_id);
    return (
      registrationReviewers.include(standing) &&
      (asks_to_move === 1 || keeps(section_id)) &&
      keeps(present_section_id)
    );
  };
  const person = nameOf(detailsOf(request));
  const place = request.section_name ?? detailsOf(request).position ?? '';
  notifyStaff(call, request.school_id, reviews, {
    title: asks_to_move ? 'Section change' : 'New registration',
    body: asks_to_move ? `${person} asks to move to ${place}.` : `${person} asks for an account: ${place}.`,
    path: pathOf(id),
    tone: 'warning',
    together: asks_to_move
      ? undefined
      : {
          title: 'New registrations',
          body: `${person} and others ask for accounts.`,
          path: pathOfAll(request.school_id),
        },
  });
}

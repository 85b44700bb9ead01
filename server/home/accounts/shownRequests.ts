/*
 * Turns the pending requests in the viewer's scope into the records that the page shows. Each
 * stored request is reshaped by itself, then gets what takes a wider look: whether its sender
 * reads a note, which learners it may be about, and which colleagues share the name of an unknown
 * staff member.
 */
import { groupedBy } from '../../../src/app/groupedBy.ts';
import { spokenName as nameOf } from '../../../src/app/personNames.ts';
import type { RegistrationRequest } from '../../../src/home/accounts/records.ts';
import { givenName } from '../../app/samePerson.ts';
import type { Call } from '../../core/request.ts';
import { readsNote } from './decisionMail.ts';
import { shownLikelyLearners } from './likelyLearners.ts';
import { detailsOf, keeperOf, openedRecord, pendingInScope, type Stored, staysInClass } from './requests.ts';

/** The requests that the viewer may decide on, as the page shows them. */
export function requestsInScope(call: Call): RegistrationRequest[] {
  const keeps = keeperOf(call);
  const pending = pendingInScope(call);
  // The teachers are read only if some request needs them, and once for all of these.
  const colleagues = pending.some(isUnknownStaff) ? colleaguesByName(call) : new Map<string, Colleague[]>();
  return pending.map((request) => ({
    ...presented(request),
    reads_note: readsNote(call, request),
    likely_learners: shownLikelyLearners(call, request, keeps),
    namesakes: isUnknownStaff(request)
      ? (colleagues.get(nameAt(request.school_id, detailsOf(request))) ?? []).map(
          ({ full_name, employee_id }) => ({ full_name, employee_id }),
        )
      : [],
  }));
}

type Colleague = RegistrationRequest['namesakes'][number] & {
  school_id: number;
  firstname: string;
  lastname: string;
};

/** The employee ID may be mistyped, here or on the record of a colleague with the same name. */
const isUnknownStaff = ({ request_type, teacher_id }: Stored) => request_type === 'teacher' && !teacher_id;

/**
 * Requests and teachers both get their key here, so they meet only if the school and the given
 * form of the name agree. The same name at schools 3 and 4 makes two keys.
 */
const nameAt = (school: number, { firstname, lastname }: { firstname: string; lastname: string }) =>
  `${school} ${givenName(`${firstname} ${lastname}`)}`;

const colleaguesByName = ({ db }: Call) =>
  groupedBy(
    db.all<Colleague>(
      'SELECT school_id, firstname, lastname, spoken_name AS full_name, employee_id FROM teachers',
    ),
    (teacher) => nameAt(teacher.school_id, teacher),
  );

const kinds = {
  student: 'Learner registration',
  sectionChange: 'Section change',
  unknownLearner: 'New learner registration',
  teacher: 'School staff registration',
};

function presented(
  request: Stored,
): Omit<RegistrationRequest, 'reads_note' | 'likely_learners' | 'namesakes'> {
  // What isn't part of a name is taken out by hand, because all the rest goes to nameOf as the
  // person.
  const { google_email, liveness, email, note, position, designation, ...person } = detailsOf(request);
  // Where both sections are the same, no former section is shown and staysInClass isn't asked.
  const isMove = request.present_section_id !== request.section_id;
  return {
    id: request.id,
    request_type: request.request_type,
    display_type: kinds[kindOf(request)],
    student_id: request.student_id,
    selfie_ready: Boolean(request.selfie_ready),
    full_name: nameOf(person),
    username: request.identifier,
    section_name: request.section_closed ? `${request.section_name} (closed)` : request.section_name,
    from_section_name: isMove ? request.present_section : null,
    school_name: request.school_name,
    created_at: request.created_at,
    sso_provider: google_email ? 'google' : null,
    request_data: { email, google_email, liveness, position, designation },
    opens: openedRecord(request),
    enrolls_again: Boolean(request.comes_back),
    stays_in_class: isMove && staysInClass(request),
    applicant_note: note ?? null,
  };
}

function kindOf({ request_type, student_id, asks_to_move }: Stored): keyof typeof kinds {
  // Has to come first: a teacher's request without a student_id would otherwise pass for an
  // unknown learner.
  if (request_type === 'teacher') return 'teacher';
  if (!student_id) return 'unknownLearner';
  return asks_to_move ? 'sectionChange' : 'student';
}

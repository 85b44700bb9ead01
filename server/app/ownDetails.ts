/*
 * Gathers what people see of their own records and which columns of them they may write.
 * `recordsOf` ranks the records an account is tied to, and `personalDetails` fills its gaps from
 * the first of these. For teachers, `teacherDetails` adds the service record and the designations
 * held, and its result goes into `serviceOptions`, so that the lists contain what is already held.
 * The column lists at the top serve both reading and writing.
 */
import { appointedByOffice } from '../../src/directory/appointments.ts';
import { normalizeDegreeLevel } from '../../src/directory/credentials.ts';
import { directoryOptionLists } from '../../src/directory/entityFields.ts';
import type { PersonalDetails, TeacherDetails } from '../../src/home/my-profile/records.ts';
import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import type { Row } from '../core/records.ts';
import type { Call, Viewer } from '../core/request.ts';
import type { Account } from '../core/viewer.ts';
import { heldDesignations } from '../directory/governance.ts';
import { staffCatalogs } from '../directory/staffCatalogs.ts';

/**
 * Having a teacher's record is not enough: a teacher who is looking at the family pages doesn't
 * count as one there.
 */
export const isTeacherHere = ({ viewerMode, account }: Viewer) =>
  viewerMode === 'staff' && account.teacher_id !== null;

export const nameParts = ['firstname', 'middlename', 'lastname', 'suffix'];
/**
 * Used twice: as columns a teacher may write, and as the SELECT list of `teacherDetails`. A name
 * added here takes effect in both, and must be a column of `teachers`.
 */
const service = [
  'employee_id',
  'position',
  'highest_education',
  'education_credentials',
  'appointment_status',
  'vocational_training',
  'national_certificates',
  'license_number',
];

/**
 * What a person may write on each of their records, the one that counts first. A learner's name and birthdate are the
 * official ones, which the school's forms print.
 */
export const recordsOf = ({ id, student_id, teacher_id, parent_id }: Account) =>
  [
    { table: 'learners', id: student_id, columns: ['contact_number', 'email'] },
    {
      table: 'teachers',
      id: teacher_id,
      columns: [...nameParts, 'birthdate', 'contact_number', 'email', ...service],
    },
    { table: 'parents', id: parent_id, columns: [...nameParts, 'contact_number', 'email', 'occupation'] },
    {
      table: 'users',
      id,
      columns: [...nameParts, 'birthdate', 'contact_number', 'email', 'personal_email'],
    },
  ].filter((record) => record.id !== null);

/**
 * Widened to plain strings, so that `includes` accepts any name that is held.
 */
const designations: string[] = directoryOptionLists.designation.map(([name]) => name);

/**
 * The table name becomes part of the SQL text, so pass only fixed names, as `recordsOf` has them.
 * A null id or a missing row gives an empty object, whose fields read as undefined and let `??`
 * move on to the next source.
 */
const rowOf = (db: Database, table: string, id: number | null): Row =>
  (id && db.get<Row>(`SELECT * FROM ${table} WHERE id = ?`, [id])) || {};

export function personalDetails({ db, viewer: { account, viewerMode } }: Call): PersonalDetails {
  // For an account with both a teacher's and a parent's record, this is the teacher's. There is
  // always one, because the account itself comes last in the list.
  const [record] = recordsOf(account);
  const kept = rowOf(db, record?.table ?? 'users', record?.id ?? account.id);
  const { personal_email } = rowOf(db, 'users', account.id);
  // Teachers who are parents too: the families' directory shows the number of this record.
  const parent = viewerMode === 'family' ? rowOf(db, 'parents', account.parent_id) : {};
  // Names and the e-mail address come from the account, not from `kept`. For the contact number in
  // family mode, the parent's record goes first and `kept` steps in only if that is null; an empty
  // text would count as an answer. A record without a birthdate falls back to that of the account.
  return {
    firstname: account.firstname,
    middlename: account.middlename,
    lastname: account.lastname,
    suffix: account.suffix,
    email: account.email,
    personal_email: personal_email as string | null,
    contact_number: (parent.contact_number ?? kept.contact_number) as string | null,
    birthdate: (kept.birthdate ?? account.birthdate) as string | null,
    ...(viewerMode === 'family' && {
      occupation: (parent.occupation ?? null) as string | null,
    }),
  };
}

/**
 * As the table has it: credentials are JSON text, and designations are missing because they are
 * looked up separately.
 */
type StoredService = Omit<
  TeacherDetails,
  'designation' | 'auxiliary_designations' | 'education_credentials'
> & {
  education_credentials: string;
};

export function teacherDetails(db: Database, teacher: number): TeacherDetails {
  const row = db.get<StoredService>(`SELECT ${service.join(', ')} FROM teachers WHERE id = ?`, [teacher]);
  if (!row) throw notFound('Your staff record was not found.');
  const held = heldDesignations(db, teacher).map(({ name }) => name);
  // The first held name that is in the directory's list becomes the designation, all others are
  // auxiliary. With A, B and C held, and B and C in the list, B is the designation, and A and C
  // are auxiliary.
  const designation = held.find((name) => designations.includes(name)) ?? null;
  // The row is spread first, so the converted values below replace the stored ones. An empty
  // degree level becomes null, and credentials that aren't valid JSON would throw.
  return {
    ...row,
    highest_education: normalizeDegreeLevel(row.highest_education) || null,
    education_credentials: JSON.parse(row.education_credentials),
    designation,
    auxiliary_designations: held.filter((name) => name !== designation),
  };
}

/** What the form offers. Whom the office appoints keeps the post in the list; nobody appoints themselves. */
export function serviceOptions(
  call: Call,
  { position, designation, auxiliary_designations }: TeacherDetails,
) {
  const catalogs = staffCatalogs(call);
  // Names the office appoints are dropped, then those already held are added back, without null or
  // empty ones. If B is appointed by the office, A and B with B held give A and B; with null held,
  // just A. The Set keeps a held name from appearing twice.
  const offered = (names: string[], held: (string | null)[]) => [
    ...new Set([
      ...names.filter((name) => !appointedByOffice(name)),
      ...held.filter((name): name is string => Boolean(name)),
    ]),
  ];
  const named = (items: { name: string }[]) => items.map(({ name }) => name);
  return {
    position_options: offered(named(catalogs.positions), [position]),
    designation_options: offered(designations, [designation]),
    auxiliary_designation_options: offered(
      [...named(catalogs.coordinatorships), ...named(catalogs.committees)],
      auxiliary_designations,
    ),
  };
}

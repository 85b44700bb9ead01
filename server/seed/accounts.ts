/*
 * Turns a fixed list of demo logins into rows for users and one open request to register.
 * buildUsers walks the list, lets personOf find the teacher, learner or parent behind each
 * account, and merges that person's names and ids with the account's own roles and gate.
 * buildRegistrations runs after it, because it needs the users with their ids and looks the
 * applicant up by username. A learner or parent name that matches nobody stops the seeding with an
 * error instead of leaving an account without its person.
 */
import { hashAtStart } from '../app/passwords.ts';
import type { People } from './people.ts';
import { teacherNamed } from './staff.ts';

/**
 * Optional fields may be missing or null; buildUsers stores null in both cases.
 */
type Person = {
  firstname: string;
  middlename?: string | null;
  lastname: string;
  suffix?: string | null;
  birthdate?: string;
};
/**
 * The key inside person decides where personOf looks. A gate changes the access state, the code
 * hash or the first-login columns in buildUsers; without one the account is active at once.
 */
type Account = {
  username: string;
  role: string;
  label: string;
  note?: string;
  /** Whose records the account opens; an office account has only the name. */
  person: { teacher: string } | { learner: string } | { parent: string } | Person;
  /**
   * Roles beside the main one. The value 'parent' also makes personOf look for a parent record.
   */
  roles?: string[];
  workModes?: string[];
  gate?: 'code' | 'first-login' | 'approval';
};

/** What a new school has when nothing else is set. */
export const usualSecrets = { password: 'Nimbra-demo-2026', code: '246810' };
/** What the account with the multi-factor step is asked for. */
export const verificationCode = (process.env.DEMO_CODE ?? usualSecrets.code).replace(/\s/g, '');

// biome-ignore format: one account a line
const accounts: Account[] = [
  { username: 'superadmin', role: 'superadmin', label: 'Superadministrator', person: { firstname: 'Victoria', middlename: 'Lagman', lastname: 'Sumulong' } },
  { username: 'principal', role: 'principal', label: 'Principal', person: { teacher: 'Villanueva' } },
  { username: 'headteacher', role: 'head_teacher', label: 'Head teacher', person: { teacher: 'Dimaculangan' }, roles: ['subject_teacher'] },
  { username: 'registrar', role: 'registrar', label: 'Registrar', person: { firstname: 'Lorna', middlename: 'Capili', lastname: 'Baluyot' } },
  { username: 'adviser', role: 'class_adviser', label: 'Class adviser', note: 'of Grade 7 Sampaguita; also a parent, by a second work mode', person: { teacher: 'Reyes' }, roles: ['parent'], workModes: ['class_adviser', 'parent'] },
  { username: 'teacher', role: 'subject_teacher', label: 'Subject teacher', note: 'Science in all Junior High sections', person: { teacher: 'Santiago' } },
  { username: 'learner', role: 'student', label: 'Learner', note: 'in Grade 7 Sampaguita; the LRN 108221200001 works as well', person: { learner: 'Juan Carlos Dela Cruz' } },
  { username: 'beadle', role: 'student', label: 'Beadle', note: 'takes attendance in Grade 7 Sampaguita', person: { learner: 'Princess Mae Ocampo' } },
  { username: 'parent', role: 'parent', label: 'Parent', note: 'of three learners', person: { parent: 'Marites Dela Cruz' } },
  { username: 'nurse', role: 'nurse', label: 'School nurse', person: { firstname: 'Cherry', middlename: 'Dacanay', lastname: 'Gatchalian' } },
  { username: 'guidance', role: 'guidance_counselor', label: 'Guidance counselor', person: { firstname: 'Ramon', middlename: 'Espiritu', lastname: 'Katigbak' } },
  { username: 'librarian', role: 'librarian', label: 'Librarian and property custodian', person: { firstname: 'Emelita', middlename: 'Bondoc', lastname: 'Pagaduan' }, roles: ['property_custodian'] },
  { username: 'admin', role: 'admin', label: 'Administrator', note: 'is asked for a verification code', person: { firstname: 'Dennis', middlename: 'Quizon', lastname: 'Abella' }, gate: 'code' },
  { username: 'newteacher', role: 'subject_teacher', label: 'Teacher at the first login', note: 'accepts the privacy notice and sets a new password', person: { teacher: 'Magbanua' }, gate: 'first-login' },
  { username: 'applicant', role: 'student', label: 'Learner waiting for approval', person: { firstname: 'Jasmine', middlename: 'Rosales', lastname: 'Tiongson' }, gate: 'approval' },
  { username: 'treasurer', role: 'parent', label: 'GPTA treasurer', note: 'a parent who accepts what teachers have collected', person: { parent: 'Edwin Ocampo' } },
];

/**
 * Leaves out person, roles and gate; note stays undefined where an account has none.
 */
export const demoAccounts = accounts.map(({ username, role, label, note }) => ({
  username,
  role,
  label,
  note,
}));

/**
 * Ids are places in the list counted from 1, so an account put in the middle shifts the id of each
 * later one.
 */
export function buildUsers(people: People, now: Date, password: string) {
  // Both hashes are made once, before the loop, so the number of accounts doesn't multiply the
  // hashing; all rows share the same password hash.
  const password_hash = hashAtStart(password);
  const codeHash = hashAtStart(verificationCode);
  return accounts.map((account, index) => {
    // The defaults replace undefined, while a null from the person's row stays as it is. The
    // remaining fields gather in links, where just the three record ids are read; the row's own id
    // doesn't become the user's id.
    const {
      firstname,
      middlename = null,
      lastname,
      suffix = null,
      birthdate = null,
      ...links
    } = personOf(account, people);
    // For the adviser this gives roles '["parent"]', active_work_mode 'class_adviser', and both a
    // teacher_id and a parent_id. An account without work modes gets '[]' and null.
    return {
      id: index + 1,
      username: account.username,
      email: `${account.username}@school.example`,
      password_hash,
      firstname,
      middlename,
      lastname,
      suffix,
      birthdate,
      role: account.role,
      roles: JSON.stringify(account.roles ?? []),
      work_modes: JSON.stringify(account.workModes ?? []),
      active_work_mode: account.workModes?.[0] ?? null,
      school_id: 1,
      teacher_id: links.teacher_id ?? null,
      student_id: links.student_id ?? null,
      parent_id: links.parent_id ?? null,
      access_state: account.gate === 'approval' ? 'pending_approval' : 'active',
      mfa_code_hash: account.gate === 'code' ? codeHash : null,
      password_change_required: account.gate === 'first-login',
      privacy_accepted_at: account.gate === 'first-login' ? null : now.toISOString(),
    };
  });
}

/** What the demo applicant has asked for: a place in the class of the demo adviser. */
export function buildRegistrations(
  users: { id: number; username: string; email: string }[],
  sections: { id: number; school_year_id: number; section_name: string }[],
  now: Date,
) {
  const account = users.find(({ username }) => username === 'applicant');
  // The year is part of the match because a section name alone could also fit a class of another
  // year.
  const section = sections.find(
    ({ school_year_id, section_name }) => school_year_id === 2 && section_name === 'Sampaguita',
  );
  if (!account || !section) throw new Error('The demo applicant has nobody to ask.');
  const lrn = '108234209917';
  // The names repeat those of the applicant in the account list and have to change together with
  // them. The birth year follows the clock: in 2026 it is 2014, so the learner turns 12 in the
  // year of seeding.
  return [
    {
      request_type: 'student',
      identifier: lrn,
      school_id: 1,
      section_id: section.id,
      user_id: account.id,
      details: JSON.stringify({
        lrn,
        firstname: 'Jasmine',
        middlename: 'Rosales',
        lastname: 'Tiongson',
        suffix: null,
        sex: 'F',
        birthdate: `${now.getFullYear() - 12}-04-18`,
        contact_number: null,
        email: account.email,
        registration_type: 'transferred',
        note: 'We have moved to Maliwanag this month.',
        google_email: account.email,
        liveness: { liveness_score: 0.97, antispoof_score: 0.94 },
      }),
      created_at: new Date(now.getTime() - 5 * 3_600_000).toISOString(),
    },
  ];
}

type Links = { teacher_id?: number; student_id?: number; parent_id?: number };

/**
 * Spreads the found row first and then adds its id under the name of the matching link, so the
 * caller can tell a teacher's id from a learner's or a parent's.
 */
function personOf({ person, roles }: Account, people: People): Person & Links {
  if ('teacher' in person) {
    const teacher = teacherNamed(person.teacher);
    // Teacher and parent records are joined by first and last name, so the two have to be spelled
    // alike; otherwise named throws. Without the extra role parent_id stays undefined and is
    // stored as null.
    const asParent = roles?.includes('parent')
      ? named(people.parents, `${teacher.firstname} ${teacher.lastname}`)
      : null;
    return { ...teacher, teacher_id: teacher.id, parent_id: asParent?.id };
  }
  if ('learner' in person) {
    const learner = named(people.learners, person.learner);
    return { ...learner, student_id: learner.id };
  }
  if ('parent' in person) {
    const parent = named(people.parents, person.parent);
    return { ...parent, parent_id: parent.id };
  }
  // The names stand in the account itself, so there are no links and all three ids become null.
  return person;
}

/**
 * Compares first and last name exactly and ignores the middle name. Of two people with the same
 * name, the first in the list is taken.
 */
function named<Someone extends Person>(people: Someone[], name: string): Someone {
  const found = people.find(({ firstname, lastname }) => `${firstname} ${lastname}` === name);
  if (!found) throw new Error(`Nobody in the demo school is named ${name}.`);
  return found;
}

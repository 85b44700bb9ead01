import type { PersonName } from '../../../src/app/personNames.ts';
import type { AnecdotalEvidence, AnecdotalOptions } from '../../../src/support/anecdotal/records.ts';
import { roleOf } from '../../app/roles.ts';
import { worksHere } from '../../app/staffNotices.ts';
import type { Database } from '../../core/database.ts';
import { isInForce, isServing } from '../../directory/employment.ts';
import type { SectionRow } from '../../directory/reach.ts';
import { principalOf, teacherWhoSigns } from '../../directory/sectionDetails.ts';

type Signatory = AnecdotalEvidence['signatories'][number];

const nameParts = 'firstname, middlename, lastname, suffix';

const signed = (person: PersonName | null | undefined, position: string): Signatory => {
  const { firstname, middlename, lastname, suffix } = person ?? {};
  return { name: person ? { firstname, middlename, lastname, suffix } : '', position };
};

const designated = "(d.name LIKE '%Guidance%' OR d.name LIKE 'Grade % Coordinator')";

/** Teachers who sign for guidance or for a grade. */
export function signatoryOptions(db: Database, school: number): AnecdotalOptions['signatory_options'] {
  return db.all(
    `SELECT t.id AS teacher_id, t.spoken_name AS name, d.name AS position
     FROM teacher_designations d JOIN teachers t ON t.id = d.teacher_id
     WHERE t.school_id = ? AND ${isServing} AND ${isInForce} AND ${designated} GROUP BY t.id ORDER BY d.name, t.sort_name`,
    [school],
  );
}

/** Accounts to which a record can be endorsed, the one that receives it first. */
export function guidanceStaff(db: Database, school: number): AnecdotalOptions['guidance_staff'] {
  return db.all(
    `SELECT id, spoken_name AS name FROM users u
     WHERE school_id = ? AND ${worksHere}
       AND role IN ('guidance_counselor', 'disciplinarian', 'principal')
     ORDER BY CASE role WHEN 'guidance_counselor' THEN 1 WHEN 'disciplinarian' THEN 2 ELSE 3 END, id`,
    [school],
  );
}

/** The reporter, guidance in the middle, and the adviser, for whose own records the school head signs. */
export function signatoriesOf(
  db: Database,
  section: SectionRow,
  reporter: number,
  chosen: number | '',
): Signatory[] {
  const account = db.get<PersonName & { teacher_id: number | null; role: string }>(
    `SELECT ${nameParts}, teacher_id, role FROM users WHERE id = ?`,
    [reporter],
  );
  const isAdviser = account?.teacher_id != null && account.teacher_id === section.adviser_id;
  const adviser = isAdviser ? null : teacherWhoSigns(db, section.adviser_id);
  return [
    signed(account, isAdviser ? 'Class Adviser' : roleOf(account?.role ?? '').label),
    guidanceSignatory(db, section, chosen),
    adviser ? signed(adviser, 'Class Adviser') : signed(principalOf(db, section.school_id), 'School Head'),
  ];
}

function guidanceSignatory(
  db: Database,
  { school_id, grade_level }: SectionRow,
  chosen: number | '',
): Signatory {
  const options = signatoryOptions(db, school_id);
  const option =
    options.find(({ teacher_id }) => teacher_id === chosen) ??
    options.find(({ position }) => position.includes('Guidance'));
  if (option) return signed(teacherWhoSigns(db, option.teacher_id), option.position);
  const counselor = db.get<PersonName>(
    `SELECT ${nameParts} FROM users
     WHERE school_id = ? AND is_active = 1 AND role = 'guidance_counselor' ORDER BY id`,
    [school_id],
  );
  if (counselor) return signed(counselor, 'Guidance Counselor');
  const coordinator = options.find(({ position }) => position === `Grade ${grade_level} Coordinator`);
  if (coordinator) return signed(teacherWhoSigns(db, coordinator.teacher_id), coordinator.position);
  return signed(null, 'Guidance Designate');
}

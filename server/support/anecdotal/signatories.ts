import type { PersonName } from '../../../src/app/personNames.ts';
import { receiversFor } from '../../../src/support/anecdotal/receivers.ts';
import type { AnecdotalEvidence, AnecdotalOptions } from '../../../src/support/anecdotal/records.ts';
import { accountStanding } from '../../app/accounts.ts';
import { roleOf } from '../../app/roles.ts';
import { worksHere } from '../../app/staffNotices.ts';
import type { Database } from '../../core/database.ts';
import type { Account } from '../../core/viewer.ts';
import { isInForce, isServing } from '../../directory/employment.ts';
import { adviserOn, headOn } from '../../directory/inOffice.ts';
import { classesWithinScope, type SectionRow } from '../../directory/reach.ts';
import { teacherWhoSigns } from '../../directory/sectionDetails.ts';
import type { EvidenceRequest } from './evidence.ts';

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

/** In the order in which they receive records. */
const receiving = ['guidance_counselor', 'disciplinarian', 'principal'];

/** In SQL: the role in which the account receives records. A teacher may be the counselor beside the classes. */
export const receivingRole = (account: string) =>
  `(SELECT g.value FROM json_each('${JSON.stringify(receiving)}') g
    WHERE g.value = ${account}.role OR g.value IN (SELECT value FROM json_each(${account}.roles))
    ORDER BY g.key LIMIT 1)`;

/** Accounts to which a record can be endorsed, the one that receives it first. */
export function guidanceStaff(db: Database, school: number) {
  const staff = db.all<Account & { name: string; receives_as: string }>(
    `SELECT u.*, u.spoken_name AS name, ${receivingRole('u')} AS receives_as FROM users u
     WHERE u.school_id = ? AND ${worksHere} AND receives_as IS NOT NULL ORDER BY u.id`,
    [school],
  );
  return receiving.flatMap((role) =>
    staff
      .filter(({ receives_as }) => receives_as === role)
      .map((account) => {
        const classes = classesWithinScope(db, accountStanding(account, null));
        return { id: account.id, name: account.name, role, sections: classes && JSON.parse(classes) };
      }),
  );
}

/** The reporter, guidance in the middle, and the adviser of that day, for whose own records the school head signs. */
export function signatoriesOf(
  db: Database,
  section: SectionRow,
  { reporter, day, selection }: Pick<EvidenceRequest, 'reporter' | 'day' | 'selection'>,
): Signatory[] {
  const account = db.get<PersonName & { teacher_id: number | null; role: string }>(
    `SELECT ${nameParts}, teacher_id, role FROM users WHERE id = ?`,
    [reporter],
  );
  const advising = db.get<{ id: number | null }>(
    `SELECT ${adviserOn(':day')} AS id FROM sections s WHERE s.id = :section`,
    { day, section: section.id },
  );
  const isAdviser = account?.teacher_id != null && account.teacher_id === advising?.id;
  const adviser = isAdviser ? null : teacherWhoSigns(db, advising?.id ?? null);
  return [
    signed(account, isAdviser ? 'Class Adviser' : roleOf(account?.role ?? '').label),
    guidanceSignatory(db, section, selection.signatory_teacher_id),
    adviser
      ? signed(adviser, 'Class Adviser')
      : signed(teacherWhoSigns(db, headOn(db, section.school_id, day)), 'School Head'),
  ];
}

function guidanceSignatory(
  db: Database,
  { id, school_id, grade_level }: SectionRow,
  chosen: number | '',
): Signatory {
  const options = signatoryOptions(db, school_id);
  const option =
    options.find(({ teacher_id }) => teacher_id === chosen) ??
    options.find(({ position }) => position.includes('Guidance'));
  if (option) return signed(teacherWhoSigns(db, option.teacher_id), option.position);
  const counselor = receiversFor(guidanceStaff(db, school_id), id).find(
    ({ role }) => role === 'guidance_counselor',
  );
  if (counselor) {
    const name = db.get<PersonName>(`SELECT ${nameParts} FROM users WHERE id = ?`, [counselor.id]);
    return signed(name, 'Guidance Counselor');
  }
  const coordinator = options.find(({ position }) => position === `Grade ${grade_level} Coordinator`);
  if (coordinator) return signed(teacherWhoSigns(db, coordinator.teacher_id), coordinator.position);
  return signed(null, 'Guidance Designate');
}

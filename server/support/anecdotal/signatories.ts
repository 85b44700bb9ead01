import type { PersonName } from '../../../src/app/personNames.ts';
import { receiversFor } from '../../../src/support/anecdotal/receivers.ts';
import type {
  AnecdotalEvidence,
  AnecdotalOptions,
  EvidenceSelection,
} from '../../../src/support/anecdotal/records.ts';
import { accountStanding } from '../../app/accounts.ts';
import { everyRole, roleOf } from '../../app/roles.ts';
import { worksHere } from '../../app/staffNotices.ts';
import { manilaDate } from '../../core/clock.ts';
import type { Database } from '../../core/database.ts';
import type { Account } from '../../core/viewer.ts';
import { adviserOn } from '../../directory/advisers.ts';
import { isInForce, isServing } from '../../directory/employment.ts';
import { classesWithinScope, type SectionRow } from '../../directory/reach.ts';
import { headOn } from '../../directory/schoolHeads.ts';
import { teacherWhoSigns } from '../../directory/sectionDetails.ts';
import { isSettled } from './access.ts';
import type { StoredRecord } from './storedRecords.ts';

type Signatory = AnecdotalEvidence['signatories'][number];

/** What tells who signs a record. */
export type Reported = Pick<
  StoredRecord,
  'reported_by' | 'creator_context' | 'created_at' | 'endorsed_to' | 'status'
> & {
  evidence_selection: Partial<Pick<EvidenceSelection, 'signatory_teacher_id'>>;
  /** Who settles an endorsed record: they sign when its counselor has left. */
  settled_by?: number;
};

const nameParts = 'firstname, middlename, lastname, suffix';

const signed = (person: PersonName | null | undefined, position: string): Signatory => {
  const { firstname, middlename, lastname, suffix } = person ?? {};
  return { name: person ? { firstname, middlename, lastname, suffix } : '', position };
};

/** In SQL: teachers of the school and the office for which each signs, that for guidance before that for a grade. */
const selectDesignated = `SELECT t.id AS teacher_id, t.spoken_name AS name, MAX(d.name) AS position
  FROM teacher_designations d JOIN teachers t ON t.id = d.teacher_id
  WHERE t.school_id = :school AND (d.name LIKE '%Guidance%' OR d.name LIKE 'Grade % Coordinator')`;

/** Teachers who sign for guidance or for a grade. */
export function signatoryOptions(db: Database, school: number): AnecdotalOptions['signatory_options'] {
  return db.all(
    `${selectDesignated} AND ${isServing} AND ${isInForce} GROUP BY t.id ORDER BY position, t.sort_name`,
    { school },
  );
}

/** In the order in which they receive records. */
const receiving = ['guidance_counselor', 'disciplinarian', 'principal'];

/** In SQL: the role in which the account receives records. A teacher may be the counselor beside the classes. */
const receivingRole = (account: string) =>
  `(SELECT g.value FROM json_each('${JSON.stringify(receiving)}') g
    WHERE g.value = ${account}.role OR g.value IN (SELECT value FROM json_each(${account}.roles))
    ORDER BY g.key LIMIT 1)`;

/** In SQL: the role in which the account has received one, also when it has another by now. */
export const receivedAs = (account: string) => `COALESCE(${receivingRole(account)}, 'guidance_counselor')`;

/** Accounts to which a record can be endorsed, the one that receives it first: whoever is nothing else before others. */
export const guidanceStaff = (db: Database, school: number) =>
  db.remembered(`guidance staff of ${school}`, () => {
    const staff = db.all<Account & { name: string; receives_as: string }>(
      `SELECT u.*, u.spoken_name AS name, ${receivingRole('u')} AS receives_as FROM users u
       WHERE u.school_id = ? AND ${worksHere} AND receives_as IS NOT NULL ORDER BY u.role <> receives_as, u.id`,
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
  });

/**
 * The reporter, guidance in the middle, and the adviser of the day of the report, for whose own records the school head
 * signs.
 */
export function signatoriesOf(db: Database, section: SectionRow, report: Reported): Signatory[] {
  const day = manilaDate(new Date(report.created_at));
  const account = db.get<PersonName & { teacher_id: number | null; role: string }>(
    `SELECT ${nameParts}, teacher_id, role FROM users WHERE id = ?`,
    [report.reported_by],
  );
  const advising = db.get<{ id: number | null }>(
    `SELECT ${adviserOn(':day', ':day')} AS id FROM sections s WHERE s.id = :section`,
    { day, section: section.id },
  );
  const isAdviser = account?.teacher_id != null && account.teacher_id === advising?.id;
  const adviser = isAdviser ? null : teacherWhoSigns(db, advising?.id ?? null);
  return [
    signed(
      account,
      isAdviser ? 'Class Adviser' : roleOf(functionOf(report.creator_context, account?.role)).label,
    ),
    guidanceSignatory(db, section, report),
    adviser
      ? signed(adviser, 'Class Adviser')
      : signed(teacherWhoSigns(db, headOn(db, section.school_id, day)), 'School Head'),
  ];
}

/** Who advises another class has reported as a teacher of this one. Some records come from a list, not from a function. */
function functionOf(context: string, role = ''): string {
  if (!everyRole.includes(context)) return role;
  return roleOf(context).reach.includes('advisory') ? 'subject_teacher' : context;
}

function guidanceSignatory(db: Database, section: SectionRow, report: Reported): Signatory {
  const { id, school_id: school, grade_level } = section;
  const { signatory_teacher_id: teacher = '' } = report.evidence_selection;
  // Also after leaving.
  const chosen = db.get<Designated>(`${selectDesignated} AND t.id = :teacher GROUP BY t.id`, {
    school,
    teacher,
  });
  if (chosen) return signedByOffice(db, chosen);
  const staff = receiversFor(guidanceStaff(db, school), id);
  const { endorsed_to, settled_by } = report;
  const holder = isSettled(report)
    ? endorsed_to
    : [endorsed_to, settled_by].find((account) => staff.some((person) => person.id === account));
  const counselor = signedByCounselor(db, holder ?? null);
  if (counselor) return counselor;
  const options = signatoryOptions(db, school);
  const designate = options.find(({ position }) => position.includes('Guidance'));
  if (designate) return signedByOffice(db, designate);
  const next = staff.find(({ role }) => role === 'guidance_counselor');
  const coordinator = options.find(({ position }) => position === `Grade ${grade_level} Coordinator`);
  return (
    signedByCounselor(db, next?.id ?? null) ??
    (coordinator ? signedByOffice(db, coordinator) : signed(null, 'Guidance Designate'))
  );
}

type Designated = AnecdotalOptions['signatory_options'][number];

const signedByOffice = (db: Database, { teacher_id, position }: Designated): Signatory =>
  signed(teacherWhoSigns(db, teacher_id), position);

/** The principal, who receives records too, signs as the school head. */
function signedByCounselor(db: Database, account: number | null): Signatory | null {
  const counselor = db.get<PersonName & { role: string }>(
    `SELECT ${nameParts}, ${receivedAs('u')} AS role FROM users u WHERE id = ?`,
    [account],
  );
  return counselor && counselor.role !== 'principal' ? signed(counselor, roleOf(counselor.role).label) : null;
}

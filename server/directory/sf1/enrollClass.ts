import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import { plainText } from '../../../src/app/textSearch.ts';
import { createLearnerAccount } from '../../app/learnerAccounts.ts';
import type { Name } from '../../app/samePerson.ts';
import { manilaDate } from '../../core/clock.ts';
import { earliest, latest } from '../../core/dates.ts';
import { RequestError } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import { yearSpan } from '../../scheduling/yearLimits.ts';
import { insertLearner } from '../learners.ts';
import { remarkOnNamesake } from '../namesakes.ts';
import { enroll } from '../placement.ts';
import { learnerIdsInReach, reachesSchool, type SectionRow } from '../reach.ts';
import { placeOf } from '../stays.ts';
import { type Remarks, readDate, readLrn, readName, readRemarks, readSex } from './learnerRow.ts';
import type { RegisterRow } from './register.ts';

export type Remark = { row: number; name: string; reason: string };

export type ClassOutcome = {
  imported: number;
  /** Of those imported, who has an account since. */
  accounts: number;
  alreadyThere: number;
  errors: Remark[];
  skipped: Remark[];
  /** Enrolled, and still worth a look. */
  toCheck: Remark[];
};

type Outcome =
  | { kind: 'imported'; isNew: boolean; remark?: string | undefined }
  | { kind: 'alreadyThere' }
  | { kind: 'errors' | 'skipped'; reason: string };

const error = (reason: string): Outcome => ({ kind: 'errors', reason });
const skipped = (reason: string): Outcome => ({ kind: 'skipped', reason });

/** `claimed` has the LRNs that stand at two names in the workbook. */
export function enrollClass(
  call: Call,
  section: SectionRow,
  rows: RegisterRow[],
  claimed: ReadonlySet<string>,
): ClassOutcome {
  // Last year's learners are in no class yet: only an office for the whole school knows them.
  const ids = new Set(reachesSchool(call.viewer) ? [] : learnerIdsInReach(call.db, call.viewer));
  const isKnown = (learner: number) => reachesSchool(call.viewer) || ids.has(learner);
  const outcome: ClassOutcome = {
    imported: 0,
    accounts: 0,
    alreadyThere: 0,
    errors: [],
    skipped: [],
    toCheck: [],
  };
  for (const row of rows) {
    const result = enrollRow(call, section, row, { claimed, isKnown });
    const note = (reason: string): Remark => ({ row: row.row, name: row.name || 'No name', reason });
    if (result.kind === 'imported') {
      outcome.imported += 1;
      if (result.isNew) outcome.accounts += 1;
      if (result.remark) outcome.toCheck.push(note(result.remark));
    } else if (result.kind === 'alreadyThere') outcome.alreadyThere += 1;
    else outcome[result.kind].push(note(result.reason));
  }
  return outcome;
}

type Known = { claimed: ReadonlySet<string>; isKnown(learner: number): boolean };

function enrollRow(call: Call, section: SectionRow, row: RegisterRow, { claimed, isKnown }: Known): Outcome {
  const remarks = readRemarks(row.remarks);
  if (row.isHidden) return skipped('This row is hidden in the sheet. Show it and import the form again.');
  if (remarks.hasLeft) return skipped('Has left, as the form says under Remarks.');
  const lrn = readLrn(row.lrn);
  if (!lrn) return skipped('No LRN yet. Import the form again once it has one.');
  if (!/^\d{12}$/.test(lrn)) return error(`The LRN must have 12 digits, and reads “${lrn}”.`);
  if (claimed.has(lrn)) return error(`The form gives the LRN ${lrn} to another name, too.`);
  const name = readName(row.nameCells);
  if (!name) return error('The name must have a last name and a first name, with a comma between them.');
  const birthdate = readDate(row.birthdate);
  try {
    return call.db.attempt(() => {
      const learner = call.db.get<Stored>('SELECT * FROM learners WHERE lrn = ? AND school_id = ?', [
        lrn,
        call.viewer.school_id,
      ]);
      if (learner) {
        const found = { learner, name, birthdate, remarks, isKnown: isKnown(learner.id) };
        return enrollKnown(call, section, found);
      }
      const sex = readSex(row.sex);
      if (!birthdate)
        return error('The birth date can’t be read. Write it as month/day/year, such as 08/15/2013.');
      if (!sex) return error('The sex must be M or F.');
      const id = insertLearner({ ...call, body: { lrn, ...name, birthdate, sex } });
      place(call, section, id, remarks);
      createLearnerAccount(call.db, id);
      return { kind: 'imported', isNew: true, remark: remarkOnNamesake(call.db, id) };
    });
  } catch (refusal) {
    if (refusal instanceof RequestError) return error(refusal.message);
    throw refusal;
  }
}

type Stored = Name & { id: number; birthdate: string | null };
type Found = {
  learner: Stored;
  name: Name;
  birthdate: string | null;
  remarks: Remarks;
  /** Whether whoever imports the form may know the learner. */
  isKnown: boolean;
};

/** To enroll who is in another class would move them. */
function enrollKnown(call: Call, section: SectionRow, found: Found): Outcome {
  const { db, viewer } = call;
  const { learner, name, birthdate, remarks, isKnown } = found;
  if (!isSame(learner, name, birthdate)) {
    const whose = isKnown ? `${learner.firstname} ${learner.lastname}` : 'somebody else';
    return error(`This is the LRN of ${whose}. Compare it with the learner’s former report card.`);
  }
  const stay = placeOf(db, learner.id, viewer.school_year_id);
  const again = 'If they are back, use Search existing learners.';
  if (stay?.has_left) return skipped(`Left on ${dateLabel(stay.end)}. ${again}`);
  if (stay?.section_id === section.id) return { kind: 'alreadyThere' };
  if (stay) return skipped(`Is in ${isKnown ? stay.section_name : 'another class'}.`);
  const wasTakenOff = db.get('SELECT 1 FROM withdrawn_stays WHERE learner_id = ? AND section_id = ?', [
    learner.id,
    section.id,
  ]);
  if (wasTakenOff) return skipped(`Was taken off the class list. ${again}`);
  db.run(
    `UPDATE learners SET middlename = COALESCE(NULLIF(middlename, ''), :middlename),
       suffix = COALESCE(NULLIF(suffix, ''), :suffix) WHERE id = :id`,
    {
      // Else it may stand behind the first name already.
      middlename: given(learner.firstname) === given(name.firstname) ? name.middlename : null,
      suffix: name.suffix,
      id: learner.id,
    },
  );
  place(call, section, learner.id, remarks);
  return { kind: 'imported', isNew: false };
}

const given = (...names: (string | null)[]) =>
  plainText(names.filter(Boolean).join(' ')).replace(/^ma (?=.)/, 'maria ');

/** Some forms have no comma between the first name and the middle name. */
const hasSameFirstName = (learner: Stored, name: Name) =>
  given(learner.firstname) === given(name.firstname) ||
  given(learner.firstname, learner.middlename) === given(name.firstname, name.middlename);

/** Twins have one last name and one birth date, and their numbers get swapped. */
const isSame = (learner: Stored, name: Name, birthdate: string | null) =>
  hasSameFirstName(learner, name) &&
  (plainText(learner.lastname) === plainText(name.lastname) || learner.birthdate === birthdate);

/** The form comes in days after the classes have begun. Only who came later has another first day. */
function place(call: Call, section: SectionRow, learner: number, { entry }: Remarks): void {
  const { start, end } = yearSpan(call.db, call.viewer.school_year_id);
  const first = entry ? (entry.day ?? earliest(manilaDate(call.now), end)) : start;
  enroll(call, learner, {
    section_id: section.id,
    enrollment_status: entry?.isTransfer ? 'transferred_in' : 'enrolled',
    enrollment_date: latest(first, start),
  });
}

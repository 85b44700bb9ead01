/*
 * Enrolls the rows of one register in a section and sorts what became of them into counts and
 * remarks. enrollClass works out once who the viewer may know and which day counts without an
 * entry date, then hands the rows one by one to enrollRow. From there a learner found by LRN
 * passes to enrollKnown, and anybody else is inserted as new. Both ways can end in place, which
 * writes the enrollment. Refusals come back as an Outcome instead of being thrown, so one bad row
 * doesn't stop the next.
 */
import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import { createLearnerAccount } from '../../app/learnerAccounts.ts';
import { hasSameFirstName, type Name } from '../../app/samePerson.ts';
import { manilaDate } from '../../core/clock.ts';
import { earliest, latest } from '../../core/dates.ts';
import { RequestError } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import { yearSpan } from '../../scheduling/yearLimits.ts';
import { firstDayOnForm } from '../firstDay.ts';
import { insertLearner } from '../learners.ts';
import { enroll } from '../placement.ts';
import { learnerIdsInReach, reachesSchool, type SectionRow } from '../reach.ts';
import { placeOf } from '../stays.ts';
import { type Remarks, readDate, readLrn, readName, readRemarks, readSex } from './learnerRow.ts';
import type { RegisterRow } from './register.ts';
import { differencesOnRecord, isSame, type Namesake, namesakeOf, type Stored } from './sameLearner.ts';

export type Remark = { row: number; name: string; reason: string };

export type ClassOutcome = {
  imported: number;
  /** How many of those imported got an account. */
  accounts: number;
  alreadyThere: number;
  /** Those imported who count from today because the form gives no day. */
  fromToday: Remark[];
  /** Learners of the class whose record has another name, birth date or sex than the form. */
  differing: Remark[];
  errors: Remark[];
  skipped: Remark[];
  /** Some of those skipped are in another class. */
  hasOthers: boolean;
};

/**
 * What became of one row. The kinds 'errors' and 'skipped' are also the names of lists in
 * ClassOutcome, which lets enrollClass push a remark by kind.
 */
type Outcome =
  | { kind: 'imported'; isNew: boolean; isFromToday: boolean; differences?: string }
  | { kind: 'alreadyThere'; differences: string }
  | { kind: 'errors' | 'skipped'; reason: string; isElsewhere?: boolean };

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
  const year = yearSpan(call.db, call.viewer.school_year_id);
  // Taken before the loop, so that enrollments made for earlier rows can't shift the day for later
  // ones.
  const usualDay = firstDayOnForm(call, section.id, year, rows.length);
  const outcome: ClassOutcome = {
    imported: 0,
    accounts: 0,
    alreadyThere: 0,
    fromToday: [],
    differing: [],
    errors: [],
    skipped: [],
    hasOthers: false,
  };
  for (const row of rows) {
    const result = enrollRow(call, section, row, { claimed, isKnown, usualDay });
    const note = (reason: string): Remark => ({ row: row.row, name: row.name || 'No name', reason });
    // An empty text means that record and form agree. A row can be listed as differing and still
    // count as imported or already there.
    if ('differences' in result && result.differences) {
      const wayOut = 'If the form is right, correct it on the learner’s record.';
      outcome.differing.push(note(`The record has ${result.differences}. ${wayOut}`));
    }
    if (result.kind === 'imported') {
      outcome.imported += 1;
      if (result.isNew) outcome.accounts += 1;
      if (result.isFromToday) {
        outcome.fromToday.push(
          note('The form gives no first day. If they came earlier, correct it with “Attendance / dropout”.'),
        );
      }
    } else if (result.kind === 'alreadyThere') outcome.alreadyThere += 1;
    else {
      outcome[result.kind].push(note(result.reason));
      if (result.isElsewhere) outcome.hasOthers = true;
    }
  }
  return outcome;
}

type Known = {
  claimed: ReadonlySet<string>;
  /** Whether whoever imports the form may know the learner. */
  isKnown(learner: number): boolean;
  /** The first day of those for whom the form gives none. */
  usualDay: string;
};

/**
 * The first check that applies gives the reason reported, so their order matters: a hidden row,
 * for one, is never faulted for its LRN. Up to the lookup by LRN nothing is stored.
 */
function enrollRow(call: Call, section: SectionRow, row: RegisterRow, known: Known): Outcome {
  const { claimed, isKnown, usualDay } = known;
  const { start, end } = yearSpan(call.db, call.viewer.school_year_id);
  // Days in the remarks are read against the year up to today, or up to its end once that has
  // passed.
  const remarks = readRemarks(row.remarks, { start, end: earliest(manilaDate(call.now), end) });
  const lrn = readLrn(row.lrn);
  if (row.isHidden) return skipped('This row is hidden in the sheet. Show it and import the form again.');
  if (row.isBelowTotals) {
    return skipped('Stands below the totals. If the learner is in this class, move the row above them.');
  }
  if (remarks.hasLeft)
    return skipped(`Has left, as the form says under Remarks${stillListed(call, section, row)}.`);
  if (remarks.isUnclear) {
    return error(
      'The form says “Transferred” under Remarks. Write T/I for who came in, or T/O for who left.',
    );
  }
  // Without an LRN the row is an error if sex and birth date are missing, too; with either of them
  // it is only skipped, to wait for its number.
  if (!lrn && !readSex(row.sex) && !readDate(row.birthdate)) {
    return error('There is only a name yet. Enter the LRN, the sex and the birth date, too.');
  }
  if (!lrn) return skipped('No LRN yet. Import the form again once it has one.');
  if (!/^\d{12}$/.test(lrn)) return error(`The LRN must have 12 digits, and reads “${lrn}”.`);
  // Which of the names the number belongs to can't be told, so the rows of both are refused.
  if (claimed.has(lrn)) return error(`The form gives the LRN ${lrn} to another name, too.`);
  const name = readName(row.nameCells);
  if (!name) return error('The name must have a last name and a first name, with a comma between them.');
  const birthdate = readDate(row.birthdate);
  try {
    // Record, enrollment and account are made within one attempt. A RequestError from any of the
    // steps becomes the remark of this row; other failures are thrown on.
    return call.db.attempt(() => {
      const learner = learnerWith(call, lrn);
      const sex = readSex(row.sex);
      if (learner) return enrollKnown(call, section, { ...known, learner, name, birthdate, sex, remarks });
      if (!birthdate)
        return error('The birth date can’t be read. Write it as month/day/year, such as 08/15/2013.');
      if (!sex) return error('The sex must be M or F.');
      // An LRN that nobody has may be a mistyped one, so name and birth date are looked up before
      // a second record can arise.
      const namesake = namesakeOf(call, name, birthdate, lrn);
      if (namesake)
        return error(`${onRecord(namesake, isKnown)} If this is another child, use Manual enrollment.`);
      // insertLearner takes its fields from the body of a call, so the row is passed as one.
      const id = insertLearner({ ...call, body: { lrn, ...name, birthdate, sex } });
      const isFromToday = place(call, section, id, { remarks, usualDay });
      createLearnerAccount(call.db, id);
      return { kind: 'imported', isNew: true, isFromToday };
    });
  } catch (refusal) {
    if (refusal instanceof RequestError) return error(refusal.message);
    throw refusal;
  }
}

const learnerWith = ({ db, viewer }: Call, lrn: string) =>
  db.get<Stored>('SELECT * FROM learners WHERE lrn = ? AND school_id = ?', [lrn, viewer.school_id]);

/** What is still to be done here for a learner who has left, as the form says. */
function stillListed(call: Call, section: SectionRow, row: RegisterRow): string {
  const name = readName(row.nameCells);
  const birthdate = readDate(row.birthdate);
  if (!name) return '';
  const lrn = readLrn(row.lrn);
  const own = learnerWith(call, lrn);
  // The record with this LRN counts only if name and birth date fit it, as the number on the form
  // may be another child's.
  const learner = own && isSame(own, name, birthdate) ? own : namesakeOf(call, name, birthdate, lrn);
  const stay = placeOf(call.db, learner?.id ?? null, call.viewer.school_year_id);
  // The last day may be entered already, and still to come.
  if (stay?.section_id !== section.id || stay.end) return '';
  return ', and is still on the class list. Enter the last day there, with “Attendance / dropout”';
}

/** A second record would split what the school knows of the learner, and its LRN couldn't be given to the first. */
function onRecord({ id, lrn, section }: Namesake, isKnown: Known['isKnown']): string {
  if (!section) {
    return `Is on record with the LRN ${lrn}, and in no class now. If the form has the right one, use Search existing learners, and correct it on the learner’s record.`;
  }
  // Section and LRN of a learner whom the viewer may not know stay out of the message.
  if (!isKnown(id))
    return 'Is in another class already, with another LRN. Compare it with the learner’s former report card.';
  return `Is in ${section} already, with the LRN ${lrn}. If the form has the right one, correct it on the learner’s record.`;
}

type Found = Known & {
  learner: Stored;
  name: Name;
  birthdate: string | null;
  sex: string | null;
  remarks: Remarks;
};

/** A learner who is in another class is left there: the form doesn't move anybody. */
function enrollKnown(call: Call, section: SectionRow, found: Found): Outcome {
  const { db, viewer } = call;
  const { learner, name, birthdate } = found;
  const isKnown = found.isKnown(learner.id);
  if (!isSame(learner, name, birthdate)) {
    const whose = isKnown ? `${learner.firstname} ${learner.lastname}` : 'somebody else';
    return error(`This is the LRN of ${whose}. Compare it with the learner’s former report card.`);
  }
  const stay = placeOf(db, learner.id, viewer.school_year_id);
  const again = 'If they are back, use Search existing learners.';
  // For a learner whom the viewer may not know this is passed over, and the message further down
  // speaks of another class without telling that they left.
  if (stay?.has_left && isKnown) return skipped(`Left on ${dateLabel(stay.end)}. ${again}`);
  const differences = differencesOnRecord(learner, name, found);
  if (stay?.section_id === section.id) return { kind: 'alreadyThere', differences };
  if (stay) {
    const reason = `Is in ${isKnown ? stay.section_name : 'another class'}.`;
    return { kind: 'skipped', reason, isElsewhere: true };
  }
  // A learner removed from this very list isn't put back by importing the form again. Removal from
  // some other class doesn't count here.
  const wasTakenOff = db.get('SELECT 1 FROM withdrawn_stays WHERE learner_id = ? AND section_id = ?', [
    learner.id,
    section.id,
  ]);
  if (wasTakenOff) return skipped(`Was taken off the class list. ${again}`);
  // The birth date on record is used, as the form may give none or another one for a learner found
  // by LRN.
  const namesake = namesakeOf(call, name, learner.birthdate, learner.lrn);
  if (namesake?.section) {
    const where = found.isKnown(namesake.id)
      ? `${namesake.section} already, by a record with the LRN ${namesake.lrn}`
      : 'another class already, by another record';
    return error(
      `Is in ${where}. If that record is wrong, have it removed from that class list and import the form again. If this is another child, use Search existing learners.`,
    );
  }
  // Fills only what is null or empty on the record; a middle name or suffix already there stays,
  // even where the form has another.
  db.run(
    `UPDATE learners SET middlename = COALESCE(NULLIF(middlename, ''), :middlename),
       suffix = COALESCE(NULLIF(suffix, ''), :suffix) WHERE id = :id`,
    {
      // With another first name on record, the middle name may be part of that already.
      middlename: hasSameFirstName(learner, name) ? name.middlename : null,
      suffix: name.suffix,
      id: learner.id,
    },
  );
  return {
    kind: 'imported',
    isNew: false,
    isFromToday: place(call, section, learner.id, found),
    differences,
  };
}

/** Answers whether the learner counts from today for want of a day on the form. */
function place(
  call: Call,
  section: SectionRow,
  learner: number,
  { remarks: { entry }, usualDay }: Pick<Found, 'remarks' | 'usualDay'>,
): boolean {
  const year = yearSpan(call.db, call.viewer.school_year_id);
  // A dated entry counts from its day, an undated one from today or the year's last day, and a row
  // without an entry from the usual day.
  const first = entry ? (entry.day ?? earliest(manilaDate(call.now), year.end)) : usualDay;
  enroll(call, learner, {
    section_id: section.id,
    enrollment_status: entry?.isTransfer ? 'transferred_in' : 'enrolled',
    enrollment_date: latest(first, year.start),
  });
  // With a year that starts on 2026-06-01, an undated entry on 2026-10-06 gives true. A usual day
  // of 2026-06-01 gives false, since it isn't later than the start.
  return !entry?.day && first > year.start;
}

/*
 * Computes everything the attendance views need from a meeting's sheet, without requests or
 * changes to its input. The sheet has one row for each learner and parent, so learnersOf gathers
 * these rows by learner and attendanceRoster arranges the learners by section and sex. Entries
 * made since the sheet was read are laid over it by withEntries, which also counts the summary
 * anew. In the other direction, attendeeEntries turns the choice of one parent into an entry for
 * each family member, with a null status for those not chosen.
 */
import { groupedBy } from '@/app/groupedBy';
import type { AttendanceEntry, PtaAttendanceSheet, PtaParticipant, WalkInAttendee } from './records';

export type RosterLearner = Pick<
  PtaParticipant,
  'student_id' | 'learner' | 'spoken_name' | 'lrn' | 'section_id' | 'section_name' | 'student_sex'
> & {
  /** The parents and guardians on record. */
  family: PtaParticipant[];
  /** Who came for the learner. */
  attendee: { name: string; relationship: string } | null;
};

const byLearner = ({ student_id }: { student_id: number }) => student_id;

/** The learners of the sheet, each with whoever came for them. */
export function learnersOf({ participants, manual_attendees }: Attended): RosterLearner[] {
  // Grouped once up front, so finding a learner's walk-ins is a lookup and not a search through
  // the list for each learner.
  const walkIns = groupedBy(manual_attendees, byLearner);
  return [...groupedBy(participants, byLearner).values()].map((own) => {
    // A group exists only because a row fell into it, so there is a first one. The learner's own
    // details are taken from it, as the rows of a group share the learner.
    const [first] = own as [PtaParticipant];
    // A parent marked present takes precedence over a walk-in. If several are present, the first
    // row names the attendee.
    const present = own.find(({ attendance_status }) => attendance_status === 'present');
    const [walkIn] = walkIns.get(first.student_id) ?? [];
    return {
      ...first,
      family: own.filter(({ parent_id }) => parent_id !== null),
      attendee: present
        ? { name: present.parent ?? '', relationship: present.relationship ?? '' }
        : walkIn
          ? { name: walkIn.attendee_name, relationship: `${walkIn.relationship ?? 'Attendee'} · Other` }
          : null,
    };
  });
}

type Attended = { participants: readonly PtaParticipant[]; manual_attendees: readonly WalkInAttendee[] };

const sexGroups = ['Male students', 'Female students', 'Sex not recorded'] as const;

function sexGroupOf({ student_sex }: RosterLearner): (typeof sexGroups)[number] {
  // Accepts the letter or the whole word in any case and with spaces around it, so " f " and
  // "Female" land in the same group. A missing or different value counts as not recorded.
  const sex = student_sex?.trim().toUpperCase();
  if (sex === 'M' || sex === 'MALE') return 'Male students';
  return sex === 'F' || sex === 'FEMALE' ? 'Female students' : 'Sex not recorded';
}

/** By section, and there the boys first, as every list of the school has them. */
export function attendanceRoster(learners: readonly RosterLearner[]) {
  // The id decides, then the name, then a shared key for learners with neither. Two sections with
  // the same name but different ids stay apart.
  const sections = groupedBy(learners, (one) => String(one.section_id ?? one.section_name ?? 'unassigned'));
  return [...sections].map(([key, own]) => {
    const bySex = groupedBy(own, sexGroupOf);
    return {
      key,
      name: own[0]?.section_name || 'Unassigned subsection',
      count: own.length,
      groups: sexGroups.flatMap((label) => {
        // Walking through sexGroups fixes the order whatever order the learners come in, and a
        // group without learners is left out instead of shown empty.
        const members = bySex.get(label);
        return members ? [{ label, learners: members }] : [];
      }),
    };
  });
}

/** How many learners someone came for. */
export function attendanceSummary(sheet: Attended): PtaAttendanceSheet['summary'] {
  // Sets count learners, not rows. With three learners, both parents of the first present, a
  // walk-in for the second and one for somebody not on the sheet, 2 attended and 1 is not
  // recorded. The filter on walk-ins keeps the second figure from falling below zero.
  const learners = new Set(sheet.participants.map(byLearner));
  const attended = new Set([
    ...sheet.participants.filter(({ attendance_status }) => attendance_status === 'present').map(byLearner),
    ...sheet.manual_attendees.map(byLearner).filter((id) => learners.has(id)),
  ]);
  return { Attended: attended.size, 'Not recorded': learners.size - attended.size };
}

const isOf = (entry: AttendanceEntry) => (one: PtaParticipant) =>
  one.student_id === entry.student_id && one.parent_id === entry.parent_id;

/** An entry where its sheet isn't at hand: “Reyes, Ana · Maria Reyes: present”. */
export function entryInWords(participants: readonly PtaParticipant[], entry: AttendanceEntry): string {
  // The entry may match no row; then both names are undefined and the text starts with the colon.
  const { learner, parent } = participants.find(isOf(entry)) ?? {};
  return `${[learner, parent].filter(Boolean).join(' · ')}: ${entry.status ?? 'not recorded'}`;
}

/** The sheet with what was entered since it was read. */
export function withEntries(
  sheet: PtaAttendanceSheet,
  entries: readonly AttendanceEntry[],
): PtaAttendanceSheet {
  if (entries.length === 0) return sheet;
  const cellOf = ({ student_id, parent_id }: Pick<PtaParticipant, 'student_id' | 'parent_id'>) =>
    `${student_id}:${parent_id}`;
  // If two entries name the same cell, the later one wins, as Map keeps the last value set for a
  // key.
  const entered = new Map(entries.map((entry) => [cellOf(entry), entry.status]));
  const participants = sheet.participants.map((one) => {
    // Undefined means that nothing was entered for this row, while null is an entry that takes a
    // mark back. The test below must therefore compare with undefined and not just check for a
    // falsy value. Rows that do not change keep their object.
    const status = entered.get(cellOf(one));
    return status === undefined || status === one.attendance_status
      ? one
      : { ...one, attendance_status: status };
  });
  return { ...sheet, participants, summary: attendanceSummary({ ...sheet, participants }) };
}

/** Whoever is chosen came, the others of the family did not; nobody chosen takes all of it back. */
export const attendeeEntries = (
  { family }: Pick<RosterLearner, 'family'>,
  parent: number | null,
): AttendanceEntry[] =>
  family.map(({ parent_id, student_id }) => ({
    parent_id: Number(parent_id),
    student_id: Number(student_id),
    status: Number(parent_id) === parent ? 'present' : null,
  }));

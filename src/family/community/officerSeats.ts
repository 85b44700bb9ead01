/*
 * Lists the seats that officers can hold and finds who holds one. The general association has a
 * fixed board, while each section adds one seat for the president of its own association. A seat's
 * key tells it apart from the others; its position is the office and can be shared, as the six
 * board members show.
 */
import type { CommunitySection, PtaOfficer } from './records';

type Seat = { key: string; label: string; position: string; kind: 'parent' | 'teacher' };

const parentSeat = (key: string, label: string): Seat => ({ key, label, position: key, kind: 'parent' });
/**
 * Teachers' seats are spelled "faculty" in the key and label: teacher number 2 gets
 * board_member_faculty_2, with kind still teacher.
 */
const boardSeat = (kind: Seat['kind'], number: number): Seat => ({
  key: `board_member_${kind === 'parent' ? 'parent' : 'faculty'}_${number}`,
  label: `${kind === 'parent' ? 'Parent' : 'Faculty'} Board Member ${number}`,
  position: 'board_member',
  kind,
});

/** The seats of the general association, in the order of its board. */
export const ptaOfficerPositions: readonly Seat[] = [
  parentSeat('president', 'President'),
  parentSeat('vice_president', 'Vice President'),
  parentSeat('secretary', 'Secretary'),
  { key: 'treasurer', label: 'GPTA Treasurer Designate', position: 'treasurer', kind: 'teacher' },
  parentSeat('auditor', 'Auditor'),
  parentSeat('public_information_officer', 'Public Information Officer'),
  ...[1, 2, 3].map((number) => boardSeat('parent', number)),
  ...[1, 2, 3].map((number) => boardSeat('teacher', number)),
];

export type OfficerSeat = Seat & { type: 'gpta' | 'hrpta'; section_id: number | null };

/** Those of the whole school, and the president of each section's own association. */
export function officerSeats(sections: readonly CommunitySection[]): OfficerSeat[] {
  return [
    ...ptaOfficerPositions.map((seat) => ({ ...seat, type: 'gpta' as const, section_id: null })),
    ...sections.map(({ id, name, grade_level }) => ({
      key: `hrpta:${id}`,
      label: `Grade ${grade_level} · ${name} HRPTA President`,
      position: 'president',
      kind: 'parent' as const,
      type: 'hrpta' as const,
      section_id: id,
    })),
  ];
}

/**
 * An officer without a seat_key is matched by position, which works where key and position are the
 * same word. Board members need the seat_key, as no seat has the plain key board_member. The first
 * match wins.
 */
export const holderOf = (seat: OfficerSeat, officers: readonly PtaOfficer[]): PtaOfficer | undefined =>
  officers.find(({ type, position, seat_key, section_id }) =>
    seat.type === 'gpta'
      ? type === 'gpta' && (seat_key || position) === seat.key
      : type === 'hrpta' && position === 'president' && Number(section_id) === seat.section_id,
  );

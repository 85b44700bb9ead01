/*
 * Checks the rules behind self-borrowing without a page or a server: status labels, refusal
 * reasons, the location verdict and the changes to the request form. Most records are small
 * partial objects, spread from a shared base with the fields under test overridden.
 */
import { describe, expect, it, test } from 'vitest';
import { selfBorrowFormDefaults } from '../../inventory/formDefaults';
import type { BorrowingRequest, SelfBorrowItem, SelfBorrowSchedule } from '../records';
import { canRequestReturn, refusalOf, selfBorrowStatusLabel } from './loanStatus';
import { locationVerdict } from './schoolLocation';
import { selectSchedule, selectSelfBorrowItem, settledSchedule, signatories } from './selfBorrowForm';

const approved = { approval_status: 'approved' } as const;
/**
 * Released and not yet back, so isOut holds until a row overrides return_status.
 */
const out = { ...approved, release_status: 'released', return_status: 'active' } as const;

// Label and returnability are tested as a pair, since one invites what the other allows. The
// "Return needs correction" row is overdue as well, which shows that the rejection wins over the
// overdue label and still leaves the return open.
test.each<[string, boolean, Partial<BorrowingRequest>]>([
  ['Awaiting approval', false, { approval_status: 'pending' }],
  ['Approved · awaiting release', false, { ...approved, release_status: 'pending' }],
  ['Not released', false, { ...approved, release_status: 'discarded' }],
  ['Borrowed · click to return', true, out],
  ['Return awaiting approval', false, { ...out, return_request_status: 'pending' }],
  ['Return needs correction', true, { ...out, return_status: 'overdue', return_request_status: 'rejected' }],
  ['Returned', false, { ...out, return_status: 'returned' }],
  ['Recorded as lost', false, { ...out, return_status: 'lost' }],
])('“%s”, and whether it can be brought back: %s', (text, returnable, request) => {
  expect(selfBorrowStatusLabel(request).text).toBe(text);
  expect(canRequestReturn(request)).toBe(returnable);
});

it('tells a learner why something was turned down, for as long as it matters', () => {
  const sentBack = { ...out, id: 4, return_request_status: 'rejected', return_remarks: 'No cable' } as const;
  expect(refusalOf(sentBack)).toBe('No cable');
  // The remarks still say "No cable" here and in the next check; a new pending return or a
  // finished one silences them.
  expect(refusalOf({ ...sentBack, return_request_status: 'pending' })).toBe('');
  expect(refusalOf({ ...sentBack, return_status: 'returned' })).toBe('');
  expect(refusalOf({ id: 5, release_status: 'discarded', release_remarks: 'Broken' })).toBe('Broken');
});

const school = {
  enabled: true,
  latitude: 14.27,
  longitude: 121.41,
  radius_meters: 300,
  max_accuracy_meters: 100,
  school_name: 'Maliwanag National High School',
};

// A thousandth of a degree of latitude is about 111 m, so 14.271 lies within the 300 m radius,
// while 14.28 is about 1.1 km away. The third row is both outside and too coarse, and the accuracy
// message must win.
test.each([
  ['ready', 14.271, 12, 'You are approximately 111 m from the school point with 12 m GPS accuracy.'],
  ['error', 14.28, 12, 'you must be within 300 m of Maliwanag'],
  ['error', 14.28, 400, 'Current GPS accuracy is 400 m; 100 m or better is required.'],
])('the location is %s at latitude %d, %d m exact', (status, latitude, accuracy_meters, detail) => {
  const fix = { latitude, longitude: 121.41, accuracy_meters, captured_at: '' };
  // Only part of the detail is matched, as the message for a device outside begins with a distance
  // that the row leaves out.
  expect(locationVerdict(fix, school)).toMatchObject({ status, detail: expect.stringContaining(detail) });
});

describe('the request form', () => {
  // Without a property number, the equipment number has to come from the code, "L-1".
  const laptop = {
    id: 4,
    option_label: 'Laptop · L-1',
    property_number: null,
    code: 'L-1',
    serial_number: 'S9',
    description: null,
    custodian_user_id: 7,
    custodian_name: 'Ana Cruz',
  } satisfies SelfBorrowItem;
  const schedule = (key: string, teacher_user_id: number | null, can_request = true): SelfBorrowSchedule => ({
    ...{ key, label: key, can_request, is_current: false, teacher_user_id },
    teacher_name: 'Jose Santos',
  });

  it('keeps what was typed of a unit when the text names no item, but not the item', () => {
    const chosen = selectSelfBorrowItem(selfBorrowFormDefaults, 'Laptop · L-1', [laptop]);
    expect(chosen).toMatchObject({ item_id: 4, equipment_number: 'L-1', serial_number: 'S9' });
    // Labels are compared whole, so "Laptop" doesn't match "Laptop · L-1".
    const typed = selectSelfBorrowItem(chosen, 'Laptop', [laptop]);
    expect(typed).toMatchObject({ item_id: null, custodian_user_id: null, equipment_number: 'L-1' });
  });

  it('offers the custodian only beside another teacher, and asks anew for another class', () => {
    const form = selectSelfBorrowItem(selfBorrowFormDefaults, 'Laptop · L-1', [laptop]);
    // The laptop's custodian is user 7: teacher 7 is the same person and leaves one choice, while
    // teacher 8 makes three.
    const offered = (teacher: number) =>
      signatories(form, schedule('a', teacher)).choices.map(({ label }) => label);
    expect(offered(7)).toEqual(['Jose Santos · suggested']);
    expect(offered(8)).toEqual(['Jose Santos · suggested', 'Ana Cruz only', 'Subject teacher + Ana Cruz']);
    const both = { ...form, schedule_key: 'a', signatory_choice: 'both' } as const;
    // A new key resets the signatory; the same key below returns the form untouched.
    expect(selectSchedule(both, 'b').signatory_choice).toBe('subject_teacher');
    expect(selectSchedule(both, 'a').signatory_choice).toBe('both');
  });

  it('begins with the next class to come, and keeps a chosen one until its day is over', () => {
    const today = [schedule('1', 1, false), schedule('2', 1), schedule('3', 1)];
    // No key equals '', so class 2 is taken as the first that can be requested, past class 1.
    // Class 3 is kept although class 2 comes sooner, and an empty day gives ''.
    expect([settledSchedule(today, ''), settledSchedule(today, '3'), settledSchedule([], '3')]).toEqual([
      '2',
      '3',
      '',
    ]);
  });
});

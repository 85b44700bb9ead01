/*
 * Derives meetings, a finished campaign, payment categories and payments from the people, sections
 * and calendar already built. Dates hang on either the opening of the school year or today, so
 * that something always lies ahead and something is overdue. Who has paid is chosen by remainders
 * of the learner id, which gives the same payers for the same input. Payments through the adviser
 * are picked first, because their families must not pay again.
 */
import { addDays, earliest, mondayOf, weekday } from '../core/dates.ts';
import { covers } from '../scheduling/calendar.ts';
import type { buildCalendarRows } from './calendarEvents.ts';
import type { People } from './people.ts';
import type { Section } from './sections.ts';
import type { SchoolYear } from './years.ts';

const scope = { school_id: 1, school_year_id: 2 };

/** Meetings of the parents' association, and contributions: one that is due soon, and one overdue for some. */
export function buildCommunity(
  { learners, enrollments, familyLinks }: People,
  sections: Section[],
  years: SchoolYear[],
  calendar: ReturnType<typeof buildCalendarRows>,
  today: string,
) {
  // The second year in the list must be the one with id 2, which the rows refer to.
  const opening = years[1]?.start_date ?? today;
  // Thirty-two days after the first of a month always fall in the next one: 2026-08-01 leads to
  // 2026-09-02, cut to 2026-09-01.
  const nextMonth = `${addDays(`${today.slice(0, 7)}-01`, 32).slice(0, 7)}-01`;
  // Free means a day without classes: a weekend or a day covered by an event with no session.
  const isFree = (date: string) =>
    weekday(date) > 5 || calendar.some((event) => event.class_session === 'none' && covers(event, date));
  // A Friday, or the end of the month when that comes first; the next school day where that is a holiday.
  let soon = earliest(addDays(mondayOf(today), 11), addDays(nextMonth, -1));
  // From Monday 2026-09-14 the search starts on Friday the 25th. From Wednesday the 23rd it starts
  // on the 30th, as that comes before Friday, October 2. Stepping on may lead into the next month.
  while (isFree(soon)) soon = addDays(soon, 1);
  // The first is nine days ahead, the second five days past. Learners whose id leaves 1 when
  // divided by 5, such as 11, get no payment for the second and so are overdue.
  const due = { family: addDays(today, 9), learner: addDays(today, -5) };
  const here = new Set(learners.filter(({ school_id }) => school_id === 1).map(({ id }) => id));
  const enrolled = enrollments
    .filter(
      ({ school_year_id, exit_type, learner_id }) =>
        school_year_id === 2 && !exit_type && here.has(learner_id),
    )
    .map(({ learner_id }) => learner_id);
  const sampaguita = sections.find(
    ({ section_name, school_id, school_year_id }) =>
      section_name === 'Sampaguita' && school_id === 1 && school_year_id === 2,
  )?.id;
  // At most three learners, the last that match. Their remainder of 1 keeps them apart from the
  // learners with remainder 0 chosen below.
  const ofAdviser = enrollments
    .filter(
      ({ section_id, learner_id, exit_type }) =>
        section_id === sampaguita && !exit_type && learner_id % 3 === 1,
    )
    .slice(-3)
    .map(({ learner_id }) => learner_id);
  // What a family pays once is paid with one of its children.
  const familyOf = new Map(familyLinks.map(({ learner_id, parent_id }) => [learner_id, parent_id]));
  // Starts with the families that have paid through the adviser, so a sibling elsewhere is not
  // charged again.
  const families = new Set(ofAdviser.map((learner_id) => familyOf.get(learner_id)));
  // The filter also records each family it accepts, so the order counts: if learners 6 and 9 are
  // siblings and 6 comes first, 9 is passed over.
  const ofFamilies = enrolled.filter((learner_id) => {
    const family = familyOf.get(learner_id);
    if (learner_id % 3 !== 0 || families.has(family)) return false;
    families.add(family);
    return true;
  });
  // Returns a function of the learner, ready for mapping. Payment dates lie 6 to 14 days back,
  // before either due date. Learner 12 in category 1 gets a receipt ending in 10000012, so a
  // category and learner give one number; cash held by the adviser has an H in place of the
  // category.
  const payment = (category_id: number, amount: number) => (learner_id: number) => ({
    category_id,
    learner_id,
    amount,
    paid_on: addDays(today, -6 - (learner_id % 9)),
    receipt: `PAY-${today.slice(0, 4)}-${category_id}${String(learner_id).padStart(7, '0')}`,
    collected_by: 2,
    status: 'official_paid',
    custody: null as string | null,
  });
  const approved = {
    status: 'approved',
    created_by: 2,
    created_at: `${opening}T08:00:00.000Z`,
    approved_by: 2,
    approved_at: `${opening}T08:00:00.000Z`,
  };
  // Twelve days after a Monday is the Saturday of the following week, so both general meetings
  // fall on a Saturday. The amounts in the categories are repeated in the payments and must be
  // changed in both places.
  return {
    pta_meetings: [
      {
        ...scope,
        date: addDays(mondayOf(opening), 12),
        time: '08:00',
        title: 'General assembly and election of officers',
        type: 'gpta',
        section_id: null,
        description: 'All parents and guardians elect who speaks for them this school year.',
        agenda: 'Report of the outgoing officers\nElection of officers\nOther matters',
        venue: 'Covered court',
      },
      {
        ...scope,
        date: soon,
        time: '14:00',
        title: 'Homeroom meeting on the term’s report cards',
        type: 'hrpta',
        venue: 'Classrooms of the advisers',
      },
      {
        ...scope,
        date: addDays(mondayOf(nextMonth), 12),
        time: '09:00',
        title: 'Planning of the year-end program',
        type: 'gpta',
        venue: null,
      },
    ],
    brigada_campaigns: [
      {
        ...scope,
        title: 'Brigada Eskwela: rooms ready for the first day',
        notes: 'Repainting of the Grade 7 rooms and repair of chairs.',
        start_date: addDays(opening, -14),
        end_date: addDays(opening, -8),
        coordinator: null,
        status: 'completed',
        donations: 34,
        volunteers: 126,
        activities: 9,
      },
    ],
    payment_categories: [
      {
        id: 1,
        ...scope,
        title: 'PTA contribution',
        description: 'For the repair of the covered court and the school guard.',
        category_type: 'gpta',
        amount: 250_00,
        due_date: due.family,
        is_per_parent: true,
        ...approved,
      },
      {
        id: 2,
        ...scope,
        title: 'School ID and lanyard',
        description: null,
        category_type: 'classroom_project',
        amount: 120_00,
        due_date: due.learner,
        is_per_parent: false,
        ...approved,
      },
    ],
    payment_category_sections: sections
      .filter(({ school_id, school_year_id }) => school_id === 1 && school_year_id === 2)
      .map(({ id }) => ({ category_id: 2, section_id: id })),
    payments: [
      // Cash that the adviser of Sampaguita has yet to hand on.
      ...ofAdviser.map((learner_id) => ({
        ...payment(1, 250_00)(learner_id),
        receipt: `PAY-${today.slice(0, 4)}-H${String(learner_id).padStart(7, '0')}`,
        status: 'pending_remittance',
        custody: 'teacher_held',
        collected_by: 5,
      })),
      ...ofFamilies.map(payment(1, 250_00)),
      ...enrolled.filter((id) => id % 5 !== 1).map(payment(2, 120_00)),
    ],
  };
}

/*
 * Fills the lending of equipment: requests by learners with one item each, and loans and a repair
 * without a request. seedBorrowing plans the requests as a stage and a number of class days ago,
 * picks an item and a lesson for each, and rowsOf spreads the stage over the columns of both
 * tables. During this the item objects keep a running stock, so that pieces in use at once get
 * different numbers. The stock in the database is counted anew at the end, once requests and
 * direct loans are stored.
 */
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, earliest, latest, weekday } from '../core/dates.ts';
import { newSlipToken } from '../resources/slipToken.ts';
import { minutesAfter, stampOf } from '../resources/times.ts';
import { schoolDays, weekdayNames } from '../scheduling/schoolDays.ts';
import { insertRows } from './insertRows.ts';
import type { Random } from './random.ts';
import type { Term } from './years.ts';

/**
 * One word for what the tables keep in several columns. For example, 'return_rejected' means
 * approved, released, still active, and with a rejected return request.
 */
type Stage =
  | 'pending'
  | 'rejected'
  | 'approved'
  | 'discarded'
  | 'active'
  | 'return_pending'
  | 'return_rejected'
  | 'returned'
  | 'lost';

/** What the demo learner has asked for, by how many class days ago. */
// biome-ignore format: one a line
const ownStories: [ago: number, stage: Stage, item: string, purpose: string][] = [
  [0, 'pending', 'Projector', 'Group report'],
  [0, 'approved', 'Wall map of the Philippines', 'Group report'],
  [0, 'active', 'Scientific calculator', 'Seatwork'],
  [1, 'return_pending', 'Portable speaker', 'Role play'],
  [2, 'active', 'Globe', 'Group report'],
  [3, 'return_rejected', 'Digital balance', 'Science experiment'],
  [5, 'returned', 'Laptop', 'Research'],
  [6, 'rejected', 'Sound system', 'Class party'],
  [8, 'returned', 'Compound microscope', 'Science experiment'],
  [9, 'discarded', 'Projector', 'Group report'],
  [10, 'lost', 'HDMI cable', 'Group report'],
];

const purposes = ['Group report', 'Science experiment', 'Research', 'Seatwork', 'Practice', 'Role play'];
/**
 * Taken in turn, so even a small school shows several of the open stages for the latest class day.
 */
const todays: Stage[] = ['pending', 'approved', 'active', 'pending', 'return_pending', 'active'];
/**
 * Of 21 entries 16 are 'returned', about three in four; each other stage comes up about once in 21
 * draws.
 */
const earlier: Stage[] = [
  ...Array<Stage>(16).fill('returned'),
  'active',
  'rejected',
  'discarded',
  'return_pending',
  'lost',
];

type Borrower = { learner_id: number; section_id: number };
/**
 * A timetable entry: day is the name of a weekday, and the times get their date in rowsOf.
 */
type Lesson = {
  id: number;
  section_id: number;
  subject_id: number;
  teacher_id: number | null;
  day: string;
  time_start: string;
  time_end: string;
};
/**
 * available_qty is changed while requests are planned, so the order of the requests matters.
 */
type Item = { id: number; name: string; location_id: number; available_qty: number };
/**
 * ago is an index into the list of class days, not a number of calendar days. Without an item, one
 * is drawn at random.
 */
type Request = { ago: number; stage: Stage; borrower: Borrower; item?: string; purpose: string };
type School = { now: Date; term: Term; users: { id: number; username: string; student_id: number | null }[] };

/** Requests for equipment in every stage, on class days of this term, and what was handed out without one. */
export function seedBorrowing(db: Database, { now, term, users }: School, random: Random): void {
  const today = manilaDate(now);
  const librarian = users.find(({ username }) => username === 'librarian')?.id ?? 1;
  const learner = users.find(({ username }) => username === 'learner')?.student_id;
  const borrowers = db.all<Borrower>(
    `SELECT e.learner_id, e.section_id FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE e.is_active = 1 AND e.exit_type IS NULL AND s.school_id = 1 AND s.school_year_id = 2 ORDER BY e.learner_id`,
  );
  const own = borrowers.find(({ learner_id }) => learner_id === learner);
  // Without a current enrollment for the demo learner there is no class to take the days from, and
  // nothing is written.
  if (!own) return;
  // The class days of the demo learner's section serve for all borrowers.
  const section = { id: own.section_id, school_id: 1, school_year_id: 2 };
  const from = latest(addDays(today, -45), term.start_date);
  // Newest first after the reverse, so that index 0 is the latest class day up to today and a
  // higher index lies further back.
  const days = schoolDays(db, section, from, earliest(term.end_date, today))
    .filter(({ is_class_day }) => is_class_day)
    .map(({ date }) => date)
    .reverse();
  // The lessons are read once for the whole school and narrowed down to section and weekday for
  // each request.
  const lessons = db.all<Lesson>(
    `SELECT e.id, e.section_id, e.subject_id, e.teacher_id, e.day, e.time_start, e.time_end FROM schedule_entries e
     JOIN sections s ON s.id = e.section_id WHERE s.school_id = 1 AND e.term = ? AND e.is_async = 0`,
    [term.term],
  );
  const items = db.all<Item>(
    `SELECT id, name, location_id, available_qty FROM inventory_items
     WHERE is_consumable = 0 AND quantity BETWEEN 1 AND 60 AND name NOT IN ('Armchair', 'Electric fan')`,
  );
  // One request for every eight borrowers: 400 learners give 50. Each sixth goes to the latest
  // class day, which makes nine of the 50 (0, 6, up to 48).
  const others = Array.from({ length: Math.round(borrowers.length / 8) }, (_, index): Request => {
    const ago = index % 6 === 0 ? 0 : 1 + random.below(days.length - 1);
    // For those sixths index / 6 is a whole number, 0, 1, 2 and so on, and walks through todays
    // from the start again after the sixth.
    const stage = ago === 0 ? todays[(index / 6) % todays.length] : random.pick(earlier);
    return {
      ago,
      stage: stage ?? 'pending',
      borrower: random.pick(borrowers),
      purpose: random.pick(purposes),
    };
  });
  // Oldest first, so that ids rise with the date. The sort is stable, so the demo learner's own
  // requests follow the others of the same day.
  const requests = [
    ...others,
    ...ownStories.map(([ago, stage, item, purpose]) => ({ ago, stage, item, purpose, borrower: own })),
  ].sort((one, other) => other.ago - one.ago);

  const rows = requests.flatMap((request) => {
    // Undefined when the term is younger than the request, which is then dropped below.
    const date = days[request.ago];
    // A named item is taken whatever its stock. A random one needs more than one piece left, so
    // lending it doesn't use up the last.
    const item = request.item
      ? items.find(({ name }) => name === request.item)
      : random.pick(items.filter(({ available_qty }) => available_qty > 1));
    const day = date && weekdayNames[weekday(date) - 1];
    // A request belongs to a lesson of the borrower's own section on that weekday; without one it
    // is dropped.
    const classes = lessons.filter(
      (entry) => entry.section_id === request.borrower.section_id && entry.day === day,
    );
    if (!date || !item || classes.length === 0) return [];
    // Must come before rowsOf, which adds the 1 back for the piece number: with 5 available the
    // count falls to 4 and the piece is #5, and the next one out is #4.
    if (isOut(request.stage)) item.available_qty -= 1;
    return [rowsOf(request, { date, item, lesson: random.pick(classes), librarian, now, term })];
  });
  // Numbered after the dropped requests are gone, so the ids have no gaps and each line points to
  // its own request.
  const numbered = rows.map(({ request, line }, index) => ({
    request: { id: index + 1, ...request },
    line: { request_id: index + 1, ...line },
  }));
  insertRows(
    db,
    'borrowing_requests',
    numbered.map(({ request }) => request),
  );
  insertRows(
    db,
    'borrowing_request_items',
    numbered.map(({ line }) => line),
  );
  insertRows(db, 'inventory_transactions', handedOut(items, users, now));
  // Whoever is late by now knows it.
  db.run('UPDATE inventory_transactions SET reminded = 2 WHERE due_time < ?', [stampOf(now)]);
  // Looks at the due date alone, so requests that are already closed are marked too. The stamps
  // are compared as text and need the same form and offset on both sides.
  db.run('UPDATE borrowing_requests SET reminded = 2 WHERE return_due_date < ?', [stampOf(now)]);
  // Counts from the stored rows, because handedOut doesn't touch the running stock. With a
  // quantity of 10, two active requests and one active loan, 7 are available. COALESCE is needed
  // as the sum of no rows is null, which would make the whole result null.
  db.run(`UPDATE inventory_items SET available_qty = quantity
    - (SELECT COALESCE(SUM(q.quantity), 0) FROM borrowing_request_items q JOIN borrowing_requests r ON r.id = q.request_id
       WHERE q.item_id = inventory_items.id AND r.return_status = 'active')
    - (SELECT COALESCE(SUM(x.quantity), 0) FROM inventory_transactions x
       WHERE x.item_id = inventory_items.id AND x.status = 'active')`);
}

/**
 * These are the stages that rowsOf stores with return_status 'active', the value the final stock
 * count subtracts; the two have to stay in step.
 */
const isOut = (stage: Stage) => ['active', 'return_pending', 'return_rejected'].includes(stage);

type Place = { date: string; item: Item; lesson: Lesson; librarian: number; now: Date; term: Term };

/**
 * Derives each status column from the stage, and leaves null what the request hasn't reached. The
 * item's stock must already be lowered if the piece is out.
 */
function rowsOf({ stage, borrower, purpose }: Request, { date, item, lesson, librarian, now, term }: Place) {
  const at = (time: string) => `${date}T${time}:00+08:00`;
  const present = stampOf(now);
  // A lesson later today would put the release in the future, so it is held at the present. At
  // 09:00 with a lesson at 13:00 the release is 09:00 and the request was made at 08:35.
  const start = earliest(at(lesson.time_start), present);
  const wasReleased = isOut(stage) || stage === 'returned' || stage === 'lost';
  const isDecided = stage !== 'pending';
  const isClosed = stage === 'returned' || stage === 'lost';
  // Stages without a return request aren't in the table and become null.
  const returnRequest = { return_pending: 'pending', return_rejected: 'rejected' }[stage as string] ?? null;
  // Nobody has the piece that another has.
  const piece = isOut(stage)
    ? item.available_qty + 1
    : 1 + (borrower.learner_id % Math.max(1, item.available_qty));
  // A piece that isn't out gets a number within the remaining stock: learner 37 with 5 available
  // gives 1 + 37 % 5, or #3. The lower limit of 1 keeps an empty stock from making the remainder
  // NaN.
  const equipment_number = `${item.name} #${piece}`;
  // The usage times keep the full lesson even if it lies ahead, while the return is held at the
  // present like the release. A return request reports the item lost where the learner's id is
  // divisible by 5.
  return {
    request: {
      school_id: 1,
      school_year_id: 2,
      term: term.term,
      borrower_learner_id: borrower.learner_id,
      section_id: borrower.section_id,
      schedule_entry_id: lesson.id,
      subject_id: lesson.subject_id,
      supervising_teacher_id: lesson.teacher_id,
      custodian_user_id: librarian,
      signatory_choice: 'subject_teacher',
      location_id: item.location_id,
      purpose,
      slip_token: newSlipToken('INV'),
      created_at: minutesAfter(start, -25),
      borrow_date: date,
      usage_start_at: at(lesson.time_start),
      usage_end_at: at(lesson.time_end),
      return_due_date: at(lesson.time_end),
      approval_status: !isDecided ? 'pending' : stage === 'rejected' ? 'rejected' : 'approved',
      reviewed_by: isDecided ? librarian : null,
      release_status: wasReleased
        ? 'released'
        : ({ approved: 'pending', discarded: 'discarded' }[stage as string] ?? null),
      released_at: wasReleased ? start : null,
      released_by: wasReleased ? librarian : null,
      release_remarks: stage === 'discarded' ? 'The item was not fetched.' : null,
      return_status: wasReleased ? (isClosed ? stage : 'active') : null,
      return_request_status: returnRequest,
      return_request_condition: returnRequest ? (borrower.learner_id % 5 === 0 ? 'lost' : 'good') : null,
      return_request_remarks: null,
      returned_at: stage === 'returned' ? earliest(at(lesson.time_end), present) : null,
      returned_by: isClosed ? librarian : null,
      return_remarks: returnRequest === 'rejected' ? 'The charger is missing. Please bring it too.' : null,
    },
    line: {
      item_id: item.id,
      quantity: 1,
      equipment_number,
      serial_number: null,
      release_condition: wasReleased ? 'good' : null,
      return_condition: stage === 'returned' ? 'good' : stage === 'lost' ? 'lost' : null,
    },
  };
}

/** To teachers and the demo learner, without a request. */
function handedOut(items: Item[], users: School['users'], now: Date) {
  const present = stampOf(now);
  const hoursAgo = (hours: number) => minutesAfter(present, -60 * hours);
  // Fills one of the two borrower columns and sets the other to null: learners go by their learner
  // id, others by their user id. A username without an account falls back to user 1.
  const person = (username: string) => {
    const user = users.find((entry) => entry.username === username);
    return user?.student_id
      ? { borrower_learner_id: user.student_id, borrower_user_id: null }
      : { borrower_learner_id: null, borrower_user_id: user?.id ?? 1 };
  };
  const librarian = users.find(({ username }) => username === 'librarian')?.id ?? 1;
  // biome-ignore format: one a line
  const stories: [who: string, item: string, type: string, from: number, hours: number, status: string][] = [
    ['teacher', 'Laptop', 'borrow', 2, 8, 'active'],
    ['adviser', 'Projector', 'borrow', 50, 24, 'active'],
    ['principal', 'Sound system', 'borrow', 170, 30, 'returned'],
    ['learner', 'Scientific calculator', 'borrow', 144, 336, 'active'],
    ['teacher', 'Compound microscope', 'borrow', 400, 48, 'returned'],
    ['headteacher', 'Multimeter', 'borrow', 700, 24, 'lost'],
    ['librarian', 'Printer', 'repair', 260, 600, 'active'],
  ];
  // The two numbers are hours since the start and hours of the loan. The teacher's laptop, 2 and
  // 8, is due in 6 hours; the adviser's projector, 50 and 24, is 26 hours late.
  return stories.flatMap(([who, name, transaction_type, from, hours, status]) => {
    const item = items.find((entry) => entry.name === name);
    // The list holds just the items that passed the query in seedBorrowing, so a name outside it
    // is skipped.
    if (!item) return [];
    const borrow_time = hoursAgo(from);
    // Times are counted in minutes. A returned item came back after 45 of each 60, three quarters
    // of the loan: 30 hours give 22.5.
    return [
      {
        school_id: 1,
        item_id: item.id,
        transaction_type,
        status,
        quantity: 1,
        ...person(who),
        lender_user_id: librarian,
        purpose: transaction_type === 'repair' ? 'Paper jam' : 'Lesson',
        release_condition: 'good',
        borrow_time,
        due_time: minutesAfter(borrow_time, 60 * hours),
        returned_at: status === 'returned' ? minutesAfter(borrow_time, 45 * hours) : null,
        processed_by: librarian,
      },
    ];
  });
}

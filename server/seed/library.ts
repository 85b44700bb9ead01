/*
 * Derives the library's stock and its loans from the learners who are enrolled now. Textbooks are
 * numbered first and handed out by grade level, then the copies in use are counted to set how many
 * the school owns. The general titles are numbered after the textbooks, and the loans rely on that
 * same offset to find their book. What happens to each book follows from remainders of the
 * learner's id, so the mix of cases is the same for the same enrollments; the slip tokens are
 * requested anew for each assignment.
 */
import { addDays, earliest } from '../core/dates.ts';
import { newSlipToken } from '../resources/slipToken.ts';
import type { People } from './people.ts';
import type { School } from './school.ts';
import { subjects } from './subjects.ts';
import type { SchoolYear } from './years.ts';

// biome-ignore format: one title a line
const titles = [
  ['Noli Me Tángere, pinaikling salin', 'J. Rizal, salin ni R. Dimalanta', 'Filipino', '899.211'],
  ['Stories from the Cordillera', 'Teresa Banaag', 'Literature', '398.2'],
  ['A Field Guide to Philippine Birds', 'Ernesto Lumibao', 'Science', '598.09'],
  ['Mga Kuwentong Bayan ng Silangan', 'Lorna Capili', 'Filipino', '398.21'],
  ['Everyday Statistics', 'Paolo Yambao', 'Mathematics', '519.5'],
  ['How Volcanoes Work', 'Imelda Sarmiento', 'Science', '551.21'],
  ['Writing for the School Paper', 'Cecilia Tayag', 'English', '070.44'],
  ['Karapatan ng Kabataan', 'Nestor Galang', 'Araling Panlipunan', '323.35'],
  ['The Backyard Gardener', 'Rosario Cuevas', 'TLE', '635'],
  ['Basic Electronics, Step by Step', 'Danilo Ebreo', 'TLE', '621.381'],
  ['Palarong Pinoy', 'Marites Umali', 'MAPEH', '796'],
  ['An Atlas of the Archipelago', 'Victor Madrigal', 'Araling Panlipunan', '912.599'],
] as const;

/**
 * Also the number of the one copy that is never out: open loans stop at 29, and loans already
 * returned all carry C30.
 */
const copiesOfTitle = 30;

/** The textbooks that every class holds, and the other books with who has borrowed them. */
export function buildLibrary(
  { sections }: School,
  { enrollments }: People,
  users: { id: number; username: string }[],
  years: SchoolYear[],
  today: string,
) {
  // Without such a user the rows are still built, with null as the person who issued or processed
  // them.
  const librarian = users.find(({ username }) => username === 'librarian')?.id ?? null;
  // The digit after the prefix is required, so a code that merely begins with these letters is
  // left out. Ids are given after the filter and therefore have no gaps, which the numbering of
  // the other titles needs.
  const textbooks = subjects
    .filter(({ code, school_id }) => school_id === 1 && /^(ENG|MATH|SCI|FIL)\d/.test(code))
    .map((subject, index) => ({ id: index + 1, title: `${subject.name}: Learner’s Material`, subject }));
  const year = years[1];
  // Books go out a week after classes open, but in the first week of a year that date would lie in
  // the future, so today is the limit.
  const opening = earliest(addDays(year?.start_date ?? today, 7), today);
  const sectionOf = new Map(sections.map((section) => [section.id, section]));
  // Learners who have left are dropped here, so a transfer must be entered in the enrollments
  // before the library is built.
  const present = enrollments.filter(
    ({ school_year_id, exit_type, section_id }) =>
      school_year_id === 2 && !exit_type && sectionOf.get(section_id)?.school_id === 1,
  );

  // One row for each textbook of the section's grade level. The story is a number from 0 to 60,
  // and a few of its values pick the special cases: learner 46 with the first book gives 322 % 61
  // = 17, so that book is lost.
  const library_assignments = present.flatMap(({ learner_id, section_id }) => {
    const section = sectionOf.get(section_id);
    return textbooks
      .filter(({ subject }) => subject.grade_level_id === section?.grade_level_id)
      .map(({ id, subject }, place) => {
        // Some still wait for the library, some learners have yet to confirm, and a few books are gone.
        const story = (learner_id * 7 + place * 3) % 61;
        // A pending book keeps the status 'assigned', so it has no approver and no time of receipt
        // but still counts as a copy in use.
        const isPending = story === 5;
        const status = story === 17 ? 'lost' : story === 29 ? 'returned' : 'assigned';
        return {
          book_id: id,
          book_number: `${subject.code}-${String(learner_id).padStart(4, '0')}`,
          learner_id,
          section_id,
          school_year_id: 2,
          issuing_teacher_id: section?.adviser_id ?? null,
          subject_id: subject.id,
          assigned_date: opening,
          return_due_date: year?.end_date ?? null,
          status,
          approval_status: isPending ? 'pending' : 'approved',
          issued_by: librarian,
          approved_by: isPending ? null : librarian,
          received_at: isPending || story === 11 ? null : `${opening}T02:00:00.000Z`,
          returned_date: status === 'returned' ? earliest(addDays(opening, 30), today) : null,
          return_status: story === 41 ? 'pending' : null,
          release_condition: learner_id % 3 === 0 ? 'new' : 'good',
          return_condition: status === 'assigned' ? null : status === 'lost' ? 'lost' : 'good',
          remarks: status === 'lost' ? 'LLTR' : null,
          slip_token: newSlipToken('LIB'),
        };
      });
  });

  // Copies in use by book, without the lost and the returned ones. The total is this count plus
  // 12, so there are spare copies however many learners a grade has.
  const issued = new Map<number, number>();
  for (const { book_id, status } of library_assignments) {
    if (status === 'assigned') issued.set(book_id, (issued.get(book_id) ?? 0) + 1);
  }
  return {
    library_books: [
      ...textbooks.map(({ id, title, subject }) => ({
        id,
        school_id: 1,
        title,
        author: 'Schools Division writers',
        subject_area: subject.name.replace(/ \d+$/, ''),
        grade_level_id: subject.grade_level_id,
        location: 'Textbook room',
        accession_number: `TX-${String(id).padStart(4, '0')}`,
        call_number: null,
        total_copies: (issued.get(id) ?? 0) + 12,
      })),
      ...titles.map(([title, author, subject_area, call_number], index) => ({
        id: textbooks.length + index + 1,
        school_id: 1,
        title,
        author,
        subject_area,
        grade_level_id: null,
        location: `Shelf ${String.fromCharCode(65 + (index % 6))}`,
        accession_number: `GC-${String(index + 1).padStart(4, '0')}`,
        call_number,
        total_copies: copiesOfTitle,
      })),
    ],
    library_assignments,
    library_borrowings: buildLoans(present, textbooks.length, librarian, today),
  };
}

/** Of the last three weeks: most are back, some are late, and a few still wait for the library. */
function buildLoans(
  present: People['enrollments'],
  textbooks: number,
  librarian: number | null,
  today: string,
) {
  // Open loans by book so far. Learners are served in the order of the enrollments, so the earlier
  // ones get the copies.
  const lent = new Map<number, number>();
  return present.flatMap(({ learner_id, section_id }) => {
    // One learner in six borrows. Ids 1, 7 and 13 become the running numbers 0, 1 and 2, which go
    // round the titles and the stories without a gap.
    if (learner_id % 6 !== 1) return [];
    const title = (learner_id / 6) | 0;
    const book_id = textbooks + 1 + (title % titles.length);
    // From 20 to 7 days ago. With ten days to read, some loans are overdue and others are not:
    // learner 7 borrowed 13 days ago and is three days late, while learner 13 borrowed 7 days ago
    // and has three days left.
    const borrow_date = addDays(today, -20 + (learner_id % 14));
    const copy = (lent.get(book_id) ?? 0) + 1;
    const story = title % 9;
    // A large school has more readers than books: the later ones have brought theirs back.
    const isOut = story < 3 && copy < copiesOfTitle;
    // A learner whose story is below 3 but who finds no copy left falls through to 'returned', as
    // story 3 alone makes a request.
    const status = isOut
      ? (['borrowed', 'borrowed', 'return_requested'] as const)[story]
      : story === 3
        ? 'requested'
        : 'returned';
    // Counted for open loans alone, so that requests and returned books use up no copy number.
    if (isOut) lent.set(book_id, copy);
    const isRequest = status === 'requested';
    // A request has not been handed out yet, so its ten days count from today and it can't be
    // overdue.
    const due_date = addDays(isRequest ? today : borrow_date, 10);
    // A paid fine always has an amount, because a multiple of 22 is also one of 11: number 22 owes
    // 5 and has paid, number 33 owes 5 and has not.
    return [
      {
        book_id,
        book_number: isRequest ? null : isOut ? `C${copy}` : `C${copiesOfTitle}`,
        learner_id,
        section_id,
        school_year_id: 2,
        borrow_date: isRequest ? today : borrow_date,
        due_date,
        reminded: due_date < today ? 2 : 0,
        return_date: status === 'returned' ? earliest(addDays(borrow_date, 5), today) : null,
        status: status ?? 'returned',
        received_at: isRequest ? null : `${borrow_date}T04:00:00.000Z`,
        processed_by: isRequest ? null : librarian,
        release_condition: 'good',
        fine_amount: status === 'returned' && title % 11 === 0 ? 5 : 0,
        fine_paid: status === 'returned' && title % 22 === 0,
      },
    ];
  });
}

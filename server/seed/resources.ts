/*
 * Derives library and equipment rows from subjects, sections and current enrollments. Textbooks
 * take the first ids and the other titles continue after them; assignments and loans point back to
 * those ids. Remainders of the learner id decide who borrows and who returns, so the same
 * enrollments give the same loans. Loan dates move with today, while textbook dates follow the
 * school year.
 */
import { addDays, earliest } from '../core/dates.ts';
import type { People } from './people.ts';
import type { School } from './school.ts';
import { subjects } from './subjects.ts';
import type { SchoolYear } from './years.ts';

const titles = [
  'Noli Me Tángere, pinaikling salin',
  'Stories from the Cordillera',
  'A Field Guide to Philippine Birds',
];

/** The textbooks that every class holds, books on loan, and equipment that the demo learners have borrowed. */
export function buildResources(
  { sections }: School,
  { enrollments }: People,
  users: { id: number; username: string; student_id: number | null }[],
  years: SchoolYear[],
  today: string,
) {
  // The digit right after the letters keeps this to grades 7 to 10, since senior high codes start
  // with SSHS or K12. That makes eight textbooks with ids 1 to 8, and the titles above become 9 to
  // 11.
  const textbooks = subjects
    .filter(({ code, school_id }) => school_id === 1 && /^(ENG|MATH)\d/.test(code))
    .map((subject, index) => ({ id: index + 1, title: `${subject.name}: Learner’s Material`, subject }));
  const year = years[1];
  const opening = addDays(year?.start_date ?? today, 7);
  const sectionOf = new Map(sections.map((section) => [section.id, section]));
  // Year 2 is fixed here and in the rows below, while its dates come from the second entry of
  // `years`, so both have to mean the same year.
  const present = enrollments.filter(({ school_year_id, exit_type }) => school_year_id === 2 && !exit_type);
  const loans = present.filter(({ learner_id }) => learner_id % 6 === 1);
  const learner = users.find(({ username }) => username === 'learner');
  const recently = addDays(today, -6);
  return {
    library_books: [
      ...textbooks.map(({ id, title }) => ({ id, school_id: 1, title })),
      ...titles.map((title, index) => ({ id: textbooks.length + index + 1, school_id: 1, title })),
    ],
    library_assignments: present.flatMap(({ learner_id, section_id }) => {
      const section = sectionOf.get(section_id);
      // A section that is not in the map ends here too, as its school is undefined.
      if (section?.school_id !== 1) return [];
      return textbooks
        .filter(({ subject }) => subject.grade_level_id === section.grade_level_id)
        .map(({ id, subject }) => ({
          book_id: id,
          book_number: `${subject.code}-${String(learner_id).padStart(4, '0')}`,
          learner_id,
          school_year_id: 2,
          issuing_teacher_id: section.adviser_id,
          subject_id: subject.id,
          assigned_date: earliest(opening, today),
          return_due_date: year?.end_date ?? null,
          status: 'assigned',
        }));
    }),
    library_borrowings: loans.map(({ learner_id }) => {
      // Learner 1 borrowed 19 days ago and still has the book, now 5 days overdue; learner 7
      // borrowed 13 days ago and returned it 5 days later.
      const borrowed = addDays(today, -20 + (learner_id % 14));
      const isBack = learner_id % 4 !== 1;
      return {
        book_id: textbooks.length + 1 + (learner_id % titles.length),
        learner_id,
        school_year_id: 2,
        borrow_date: borrowed,
        due_date: addDays(borrowed, 14),
        return_date: isBack ? earliest(addDays(borrowed, 5), today) : null,
        status: isBack ? 'returned' : 'released',
      };
    }),
    inventory_transactions: [
      {
        school_id: 1,
        holder_user_id: learner?.id ?? 1,
        item_name: 'Scientific calculator',
        location_id: 1,
        created_at: `${recently}T08:10:00+08:00`,
        due_time: `${addDays(today, 8)}T16:00:00+08:00`,
        status: 'released',
      },
    ],
  };
}

/**
 * Names the library's views and gives each one its title and introduction; through the Record
 * type, a view added to the union without its texts fails to compile.
 */
export type LibraryView = 'catalog' | 'assignments' | 'borrowing';

export const libraryViews: Record<LibraryView, { title: string; about: string }> = {
  catalog: {
    title: 'Library Inventory',
    about: 'Nimbra titles, copy availability, and accountable release activity in one live catalog.',
  },
  assignments: {
    title: 'Textbook Assignments',
    about: 'Issue textbooks, review releases, confirm learner receipt, and process end-of-term returns.',
  },
  borrowing: {
    title: 'Borrowing & Returns',
    about: 'Release and return short-term library loans with due dates, condition, and fine records.',
  },
};

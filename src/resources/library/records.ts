import type { Signatory } from '@/papers/signatoryName';
import type { Condition, ReturnCondition, StoredChecklist } from '../conditions';

type Text = string | null;

export type LibraryBook = {
  id: number;
  title: string;
  author: Text;
  isbn: Text;
  publisher: Text;
  category_id: number | null;
  category_name: Text;
  accession_number: Text;
  call_number: Text;
  subject_area: Text;
  grade_level_id: number | null;
  /** The grade's number. */
  grade_level: number | null;
  location: Text;
  condition_status: Condition;
  total_copies: number;
  available_copies: number;
  /** Copies with learners: textbooks for the year, and short loans. */
  assigned_copies: number;
  borrowed_copies: number;
  status: string;
};

export type LibrarySection = { id: number; name: string; grade_level: number };

export type LibraryLearner = { id: number; name: string; lrn: string; section_id: number };

export type TeacherLoad = {
  section_id: number;
  teacher_id: number;
  teacher_name: string;
  is_adviser: boolean;
  /** None for an adviser who teaches the section nothing. */
  subject_id: number | null;
  subject_code: Text;
  subject_name: Text;
};

export type LibrarySummary = {
  titles: number;
  copies: number;
  available: number;
  assigned: number;
  borrowed: number;
};

export type LibraryPermissions = {
  /** Titles, and loans. */
  can_manage: boolean;
  can_assign: boolean;
  can_request: boolean;
};

export type LibraryWorkspace = {
  books: LibraryBook[];
  sections: LibrarySection[];
  /** Whom the user may give a book; of a learner the own record alone. */
  students: LibraryLearner[];
  teacher_loads: TeacherLoad[];
  conditions: Condition[];
  summary: LibrarySummary;
  permissions: LibraryPermissions;
};

/** A book in a learner's hands. */
type BookOut = {
  id: number;
  book_id?: number;
  book_title: string;
  book_number?: Text;
  isbn?: Text;
  student_id: number;
  student_name?: Text;
  lrn?: Text;
  profile_photo_ready?: boolean;
  section_id?: number | null;
  section_name?: Text;
  grade_level?: number | null;
  subject_id?: number | null;
  subject_name?: Text;
  /** In which term it was given out. */
  subject_term?: number | null;
  received_at?: Text;
  release_condition?: Text;
  release_condition_checklist?: StoredChecklist | null;
  return_condition?: Text;
  return_condition_checklist?: StoredChecklist | null;
  remarks?: Text;
  can_review?: boolean;
  can_receive?: boolean;
  can_request_return?: boolean;
  can_close?: boolean;
};

/** A textbook that a learner answers for. */
export type LibraryAssignment = BookOut & {
  /** What its printed slip is known by. */
  slip_token?: Text;
  issuing_teacher_name?: Text;
  librarian_name?: Text;
  issued_by?: Text;
  approved_by?: Text;
  closed_by?: Text;
  approval_status?: 'pending' | 'approved';
  assigned_date: string;
  return_due_date?: Text;
  returned_date?: Text;
  /** `assigned`, `returned`, `lost` or `damaged`. */
  status: string;
  /** `pending` while a return waits to be confirmed. */
  return_status?: Text;
  condition?: Text;
  release_remarks?: Text;
  /** As the learner reports it. */
  student_return_condition?: Text;
  student_return_remarks?: Text;
};

/** A library book on loan for a while. */
export type LibraryBorrowing = BookOut & {
  released_to_teacher_name?: Text;
  borrow_date?: Text;
  due_date?: Text;
  return_date?: Text;
  released_by?: Text;
  processed_by?: Text;
  fine_amount?: number | null;
  fine_paid?: boolean;
  /** `requested`, `borrowed`, `overdue`, `return_requested`, `returned`, `lost`, `rejected` or `cancelled`. */
  status: string;
  approval_status?: 'pending' | 'approved' | 'rejected';
  can_cancel?: boolean;
  /** A fine is still owed. */
  can_settle?: boolean;
};

/** With `student_id` or `ids` the server sends all that fits, else a page: a school has tens of thousands. */
export type LibraryListFilters = {
  student_id?: number;
  /** Joined by commas: what a slip's link or a selection names. */
  ids?: string;
  q?: string;
  term?: string;
  grade_level?: string;
  /** The section's name without its subsection. */
  section?: string;
  subsection?: string;
  /** A `status` or an `approval_status`. */
  status?: string;
  /** Only what learners still have. */
  out?: 1;
  page?: number;
  per_page?: number;
};

export type LibraryHistory = { assignments: LibraryAssignment[]; borrowings: LibraryBorrowing[] };

export type BookBody = {
  title: string;
  author: string;
  isbn: string;
  publisher: string;
  category_id: number | string | null;
  accession_number: string;
  call_number: string;
  subject_area: string;
  grade_level_id: number | string | null;
  location: string;
  condition_status: Condition;
  total_copies: number | string;
};

export type AssignmentBody = {
  book_id: string;
  book_number: string;
  student_id: string;
  section_id: string;
  issuing_teacher_id: string;
  subject_id: string;
  assigned_date: string;
  return_due_date: string;
  release_condition: Condition;
  release_condition_checklist: StoredChecklist;
  release_remarks: string;
};

export type LibraryAction = 'release' | 'request_return' | 'returned' | 'lost' | 'damaged';

export type LibraryActionBody = {
  action: LibraryAction;
  condition: ReturnCondition;
  condition_checklist: StoredChecklist;
  remarks: string;
  fine_amount: number | string;
  fine_paid: boolean;
  book_number: string;
  due_date: string;
};

export type LoanBody = {
  book_id: string;
  /** Empty in a request: the library chooses the copy. */
  book_number: string;
  student_id: string;
  section_id: string;
  released_to_teacher_id: string;
  subject_id: string;
  borrow_date: string;
  due_date: string;
  release_condition: Condition;
  remarks: string;
};

export type Sf3Book = { subject: string; title: string; issued: Text; returned: Text; remarks: Text };

export type Sf3Learner = { id: number; name: string; sex: Text; books: Sf3Book[] };

export type Sf3Report = {
  school: { school_name: string; school_id: string; district_name?: Text };
  school_year: string;
  term: number;
  section: { grade: number; track: Text; strand: Text; name: string; adviser: Signatory };
  /** Who heads the school at the end of the term. */
  principal?: Signatory;
  /** Each is the subject, " — " and the title of a book. */
  subject_titles: string[];
  students: Sf3Learner[];
  references: string[];
};

export type Sf3Params = {
  section_id: number | string;
  term: number | string;
  school_year_id?: number | null;
};

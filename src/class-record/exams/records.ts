import type { PersonName } from '@/app/personNames';

/** An examination as the list shows it. */
export type ExamListEntry = {
  id: number;
  term: number;
  /** The learning system that holds the examination; `quillet` when absent. */
  provider?: 'quillet' | 'quorlan' | null;
  subject_id: number;
  subject_name?: string | null;
  subject_code?: string | null;
  title?: string | null;
  /** The learner's own section, or the only one that takes the examination. */
  section_name?: string | null;
  question_count?: number | null;
  available_until?: string | null;
  requires_school_location?: boolean;
  location_radius_meters?: number | null;
  /** The user may set where the examination is taken and who takes it. */
  can_manage?: boolean;
  /** The learner has begun and not submitted it: taking it goes on where it stopped. */
  in_progress?: boolean;
  school_location?: { school_name?: string | null; enabled?: boolean; radius_meters?: number | null } | null;
  max_grade?: number | null;
};

/** The rule of an examination holds while the school's boundary is on. */
export const isTakenAtSchool = ({ requires_school_location, school_location }: ExamListEntry): boolean =>
  Boolean(requires_school_location && school_location?.enabled !== false);

/** The answer to a launch: the learner may open this examination now. */
export type LaunchedExam = { exam_id: number };

export type ExamQuestion = {
  /** Its number inside the attempt, from 1. */
  slot: number;
  /** As the learning system renders it; to be cleaned before it is shown. */
  html: string;
};

export type ExamPage = { questions: ExamQuestion[] };

export type ExamNavigation = {
  /** `sequential` goes from page to page and not back; with anything else all pages come at once. */
  method: string;
  /** Questions before the shown page; sequential only. */
  question_offset?: number;
  /** Questions of the whole attempt. */
  question_count?: number;
  /** From 0. */
  current_page?: number;
  has_next_page?: boolean;
};

export type ExamSession = {
  exam: { id: number; title: string; available_until?: string | null };
  /** With the answers that the school has of it already. */
  attempt: { id: number; answers?: ExamResponses };
  pages: ExamPage[];
  navigation?: ExamNavigation;
};

/** Answers by the names of their form fields, and `slots`, the questions that they belong to. */
export type ExamResponses = Record<string, string>;

/** Null when the learner pressed the button. */
export type IntegrityReason = 'screen_switch' | 'screenshot' | null;

export type ExamSubmitPayload = {
  exam_id: number;
  attempt_id: number;
  responses: ExamResponses;
  answered_count: number;
  question_count: number;
  integrity_reason: IntegrityReason;
};

/** Only with all three flags and a receipt is the submission recorded. */
export type SubmissionReceipt = {
  finished: boolean;
  synchronized: boolean;
  recorded: boolean;
  receipt_id?: number | null;
  score?: number | null;
  max_score?: number | null;
};

type Outcome = { taken: number; recorded: number; passed: number; failed: number; flagged: number };

export type ExamReportEntry = {
  exam_id: number;
  /** The user may enroll its learners. */
  can_manage?: boolean;
  subject_name?: string | null;
  title?: string | null;
  summary: Partial<Outcome & { not_taken: number }>;
  sections: ({ section_id: number; section_name: string; total: number } & Partial<Outcome>)[];
  /** Only in the report of a single examination. */
  learners: ExamTaker[];
};

export type ExamTaker = {
  student_id: number;
  name: string;
  /** `taken` or anything else. */
  status: string;
  result?: string | null;
  percent?: number | null;
  /** `verified` with a receipt; `quillet_only` when only the learning system has the result. */
  recording_status?: string | null;
  receipt_id?: number | null;
  integrity_flag?: string | null;
};

export type QuilletCourse = {
  id: number;
  fullname?: string | null;
  shortname?: string | null;
  /** The user may enroll learners in it. */
  can_enroll?: boolean;
};

/** Who can be enrolled in a course, or in the course behind an examination. */
export type RosterOptions = {
  course_id?: number;
  exam_id?: number;
  sections: { id: number; section_name: string }[];
  learners: (PersonName & {
    id: number;
    lrn: string;
    section_id: number;
    quillet_enrolled?: boolean;
  })[];
  /** Eligible learners who can't sign in yet. */
  missing_accounts: PersonName[];
  already_enrolled?: number;
  eligible?: number;
};

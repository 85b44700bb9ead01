/** How recent and how verified the school's evidence is, as the server reports it. */

export type FreshnessState =
  | 'current'
  | 'approaching_expiration'
  | 'stale'
  | 'previous_term'
  | 'previous_school_year'
  | 'awaiting_verification';

export type FreshnessSourceRecord = {
  id: number;
  status?: string | null;
  recorded_at?: string | null;
  /** What the record is about, where its number alone says nothing. */
  name?: string | null;
  // Of learner profiles
  student_id?: number;
  completion_percent?: number;
  missing?: string[];
  // Of the library's loans
  book_number?: string | null;
  due_date?: string | null;
  release_condition?: string | null;
  remarks?: string | null;
};

export type FreshnessSource = {
  key: string;
  label: string;
  status: FreshnessState;
  verdict: string;
  records: number;
  coverage_percent: number;
  latest_at: string | null;
  age_days: number | null;
  freshness_days: number;
  unverified_records: number;
  message: string;
  details: FreshnessSourceRecord[];
};

export type FreshnessReport = {
  verdict?: { status: string; score: number; label: string; message: string };
  generated_at?: string;
  scope?: { learners: number; sections: number };
  sources?: FreshnessSource[];
  counts?: Partial<Record<string, number>>;
  rules?: Partial<Record<string, string>>;
};

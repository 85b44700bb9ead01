import type { ReactNode } from 'react';
import type { AccessFlags } from '@/app/access/types';
import type { Refusals } from '@/app/saving/useEdits';
import type { SectionFilter } from '@/directory/sectionFilter';
import type { AttendanceOptions, AttendanceRange } from '../api';
import type { DailyRoster, RosterLearner } from '../dailyRoster';
import type { AttendanceMark, DayPattern } from '../marks';
import type { Saving } from './saveStatus';
import type { Selection } from './selection';
import type { HistoryLearner, LearnerHistory } from './useLearnerHistory';
import type { Learners } from './useRoster';
import type { RosterList } from './useRosterList';

/** Whom an action is for: all learners of the roster, or those that are ticked. */
export type Target = 'all' | 'selected';

type Loading<T> = { data: T | null; loading: boolean; error: string; reload: () => Promise<void> };

/** What a learner's row may do; the functions stay the same as long as the page lives. */
export type RowActions = {
  toggleMark: (learner: RosterLearner, mark: AttendanceMark) => void;
  setTimeIn: (learner: RosterLearner, time: string) => void;
  setRemarks: (learner: RosterLearner, remarks: string) => void;
  openHistory: (learner: HistoryLearner, date?: string) => void;
};

/**
 * The daily attendance page: what it shows and everything that can be done on it. Its views read and call this alone.
 * Every operation that leaves the roster, reads it anew or writes what depends on it first sends the marks that wait.
 */
export type DailyAttendance = {
  access: AccessFlags;
  /** Beadles and staff: they choose among sections and search the roster. */
  isStaffView: boolean;
  options: Loading<AttendanceOptions> & { failure: unknown };
  selection: Selection;
  /** A link has named a class that the user doesn't have; this one is shown in its place. */
  isStray: boolean;
  /** Moves to another section, date, term, period or view. A change of section, date or term lets the period go. */
  choose: (change: Partial<Selection>) => Promise<void>;
  sectionFilter: SectionFilter;
  /** Narrows the sections on offer and opens the first of them. */
  filterSections: (filter: SectionFilter) => Promise<void>;
  /** Reads the marks of the present view anew. */
  refresh: () => Promise<void>;

  /** What is known beside the marks. */
  roster: Loading<Omit<DailyRoster, 'students'>>;
  /**
   * The learners with their marks, and which of them are listed. Each row looks up its own: a mark, a tick or a letter
   * of the search doesn't draw the page anew.
   */
  learners: Learners | null;
  list: RosterList;
  refusals: Refusals;
  isOfflineCopy: boolean;
  /** False while the device has lost its clock: no marks are made then. */
  isDayKnown: boolean;
  canEdit: boolean;
  rows: RowActions;
  /** Gives a mark to many at once, or takes it back when all have it; asks before a mark is lost. */
  markAll: (mark: AttendanceMark, target: Target) => void;
  /** None for those who may not set a whole day. */
  applyDayPattern: ((pattern: DayPattern, target: Target) => Promise<void>) | null;
  saveNow: () => Promise<void>;
  saving: Saving;
  print: () => void;

  range: Loading<AttendanceRange>;
  /** Whose own calendar takes the place of the section's. */
  calendarLearner: HistoryLearner | null;
  /** The learner who sees the own record in place of the roster, with its history. */
  own: { learner: RosterLearner; history: Pick<LearnerHistory, 'data' | 'loading' | 'error'> } | null;
  history: LearnerHistory | null;
  /** The dialog for the school's boundary; none for those who may not set it. */
  geofence: { isOpen: boolean; show: (open: boolean) => void; onSaved: () => void } | null;
  /** The school and year of the page, for pieces that load by themselves. */
  scope: { school_id?: number; school_year_id?: number };
  /** The questions that the page asks; it renders them. */
  questions: ReactNode;
};

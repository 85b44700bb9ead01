import type { LearnerIdentity } from '@/papers/learnerOrder';
import type { Signatory } from '@/papers/signatoryName';
import type { AttendanceMark } from './marks';
import type { PeriodIds } from './periodKey';
import type { RecorderInfo } from './recorderRoleIcon';
import type { TimeWindows } from './timeWindows';

/** A learner of the roster, with the mark of the period that the roster shows. */
export type RosterLearner = LearnerIdentity & {
  id: number;
  name: string;
  lrn?: string | null;
  status: AttendanceMark | null;
  /** HH:MM */
  time_in?: string | null;
  /** Null also where the user isn't shown what someone else wrote. */
  remarks?: string | null;
  /** False on a date before or after the learner's time in the section. */
  in_attendance_scope?: boolean;
  attendance_scope_start?: string | null;
  approved_by?: RecorderInfo | null;
  recorded_by?: RecorderInfo | null;
  /** The user may record the class, but not change this learner's mark. */
  locked?: boolean;
  profile_photo_ready?: boolean | null;
};

/** Who has left the class, or comes later, counts on that day only with a mark. */
export const countsOnDay = ({ in_attendance_scope, status }: RosterLearner): boolean =>
  in_attendance_scope !== false || status !== null;

/** A period of the date, as the class program has it. */
export type RosterPeriod = PeriodIds & {
  subject_name?: string | null;
  time_start?: string | null;
  time_end?: string | null;
  term?: number | null;
  day?: string | null;
  teacher?: string | null;
  teacher_id?: number | null;
  /** The teacher, as whoever signs for the period. */
  signatory?: Signatory;
  room?: string | null;
  /** The school calendar closes it on a half-day. */
  closed?: boolean;
  /** The user may record it once it has opened. */
  can_record?: boolean;
};

/** The roster of one section, date and period. */
export type DailyRoster = {
  date?: string;
  term?: number | null;
  section?: {
    section_name?: string | null;
    grade_name?: string | null;
    adviser_name?: Signatory;
    school_name?: string | null;
  } | null;
  school?: { school_name?: string | null } | null;
  students: readonly RosterLearner[];
  schedules: RosterPeriod[];
  selected_schedule?: RosterPeriod | null;
  can_edit?: boolean;
  /** Not in the present function of the user, but in another one. */
  taken_in_other_function?: boolean;
  time_windows?: TimeWindows | null;
  geofence?: {
    required?: boolean;
    radius_meters?: number | null;
    max_accuracy_meters?: number | null;
    school_name?: string | null;
  } | null;
  is_class_day?: boolean;
  school_day?: { event_title?: string | null; class_session?: string | null } | null;
  future_date?: boolean;
  /** When the period can be recorded, of today or a coming day, if that is all that the user waits for. */
  recording_opens_at?: string | null;
  beadle_verification_required?: boolean;
  /** When the server read the marks, by its own clock. */
  read_at?: string;
};

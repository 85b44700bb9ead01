import type { Choice } from '@/app/ui/ChoiceField';
import { sf2AbsenceReasons, sf2ReasonCode } from '@/forms/sf2Reasons';
import type { Learner, Section } from '../records';
import type { LearnerMovement } from '../rosterRecords';

/** A learner with the movement that is on record, if any is. */
export type MovingLearner = Learner & { [Field in keyof LearnerMovement]?: LearnerMovement[Field] | null };

/** The form's fields; what is empty counts as not given. */
export type MovementDraft = { [Field in keyof LearnerMovement]: string };

export function gradeOf(learner: MovingLearner, section?: Partial<Section> | null): number {
  return Number(learner.grade_level ?? section?.grade_level ?? 0);
}

/** School Form 1 knows who moves in with Grade 7 and who transfers in later. */
export const entryChoices = (grade: number): Choice[] => [
  { value: 'regular', label: 'New / continuing learner' },
  grade === 7
    ? { value: 'moved_in', label: 'Moved in' }
    : { value: 'transferred_in', label: 'Transferred in' },
];

export const exitChoices = (grade: number): Choice[] => [
  { value: 'transferred_out', label: 'Transferred out' },
  ...(grade === 10 ? [{ value: 'moved_out', label: 'Moved out' }] : []),
  { value: 'dropped_out', label: 'Dropped out' },
];

/** Both sound like leaving the school, and like a change of class. */
const exitHints: Record<string, string> = {
  transferred_out: 'For a learner who goes to another school. School Form 4 counts it.',
  moved_out: 'For a learner who has finished Grade 10 here. School Form 4 doesn’t count it.',
};

/** Whoever gives a last day alone may take the learner for counted as gone. */
export const exitHint = ({
  exit_type,
  attendance_end_date,
}: Pick<MovementDraft, 'exit_type' | 'attendance_end_date'>): string | undefined =>
  exit_type || !attendance_end_date
    ? exitHints[exit_type]
    : 'With a last date alone, School Form 4 counts neither a transfer nor a dropout.';

/** The last day goes with an exit that is taken back: it alone would still end the stay. */
export const exitFields = (exit_type: string): Partial<MovementDraft> =>
  exit_type ? { exit_type } : { exit_type, attendance_end_date: '' };

export const dropoutReasons: Choice[] = sf2AbsenceReasons.map((reason) => {
  const code = sf2ReasonCode(reason);
  return { value: code, label: `${code} ${reason.replace(/^\S+ /, '')}` };
});

/** Until someone has chosen how a learner came, it follows from the enrollment. */
export function shownEntry(
  grade: number,
  { entry_type, enrollment_status }: Pick<MovingLearner, 'entry_type' | 'enrollment_status'>,
): string {
  const offered = entryChoices(grade).map(({ value }) => value);
  const [regular = '', other = ''] = offered;
  // Grade 7 has another word for who transferred in.
  const hasTransferred = (entry_type ?? enrollment_status) === 'transferred_in';
  const entry = hasTransferred ? other : (entry_type ?? regular);
  return offered.includes(entry) ? entry : regular;
}

export function draftOf(learner: MovingLearner, section?: Partial<Section> | null): MovementDraft {
  return {
    attendance_start_date: learner.attendance_start_date ?? learner.enrollment_date ?? '',
    entry_type: shownEntry(gradeOf(learner, section), learner),
    attendance_end_date: learner.attendance_end_date ?? '',
    exit_type: learner.exit_type ?? '',
    exit_reason_code: learner.exit_reason_code ?? '',
    exit_reason_note: learner.exit_reason_note ?? '',
  };
}

/** What is sent: a way out needs its date, and reasons belong to a dropout. */
export function movementOf(draft: MovementDraft): LearnerMovement {
  const hasDroppedOut = draft.exit_type === 'dropped_out';
  return {
    attendance_start_date: draft.attendance_start_date,
    entry_type: draft.entry_type as LearnerMovement['entry_type'],
    attendance_end_date: draft.attendance_end_date || null,
    exit_type: (draft.attendance_end_date && (draft.exit_type as LearnerMovement['exit_type'])) || null,
    exit_reason_code: (hasDroppedOut && draft.exit_reason_code) || null,
    exit_reason_note: (hasDroppedOut && draft.exit_reason_note.trim()) || null,
  };
}

import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import type { AttendanceHistory } from './api';
import { DayPatternButtons } from './learner-day/DayPatternButtons';
import { DayPeriods } from './learner-day/DayPeriods';
import type { LearnerDay } from './learner-day/learnerDay';
import { useLearnerDay } from './learner-day/useLearnerDay';

type Saved = (history: AttendanceHistory) => void;

function DayEditor({ day: given, name, onSaved }: { day: LearnerDay; name: string; onSaved?: Saved }) {
  const day = useLearnerDay(given, onSaved);
  if (!day.data) {
    if (!day.loadError) return <StatePanel title="Loading subject periods" />;
    return <StatePanel type="error" message={day.loadError} onRetry={() => void day.reload()} />;
  }
  return (
    <>
      {day.progress.error && <Notice tone="warning">{day.progress.error}</Notice>}
      <p>
        Select the authoritative P, A, L, or C mark for each subject. Each click saves automatically and
        recalculates this day immediately; click the selected mark again to clear it.
      </p>
      {day.periods.some((period) => period.calendar_closed) && (
        <Notice>
          The school calendar closes the shaded periods on this half-day. They cannot be edited and do not
          count in attendance totals.
        </Notice>
      )}
      <DayPatternButtons day={day} name={name} date={given.date} />
      <DayPeriods day={day} />
    </>
  );
}

type Props = {
  open: boolean;
  student?: { id: number | string; name?: string | null } | null;
  /** The learner's section; without it there is nothing to load. */
  sectionId?: number | string | null;
  schoolId?: number | null;
  schoolYearId?: number | null;
  /** YYYY-MM-DD */
  date?: string | null;
  onClose: () => void;
  /** Called when the day was read again after a write. */
  onSaved?: Saved;
};

/** One learner's day: the mark of every scheduled period, each click saved at once. */
export function LearnerDayAttendanceDialog(props: Props) {
  const { open, student, sectionId, schoolId, schoolYearId, date, onClose, onSaved } = props;
  const name = student?.name ?? '';
  return (
    <ModalDialog
      open={open}
      size="xl"
      eyebrow="SF2 daily period reconciliation"
      title={name && date ? `${name} · ${date}` : 'Daily attendance'}
      onClose={onClose}
    >
      {student?.id && sectionId && date && (
        <DayEditor
          key={[student.id, sectionId, schoolId, schoolYearId, date].join()}
          day={{
            studentId: Number(student.id),
            sectionId: Number(sectionId),
            date,
            scope: { school_id: schoolId, school_year_id: schoolYearId },
          }}
          name={name}
          onSaved={onSaved}
        />
      )}
    </ModalDialog>
  );
}

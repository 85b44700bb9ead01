import { type ComponentProps, useRef } from 'react';
import { discardQuestion } from '@/app/saving/unsavedWork';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import type { AttendanceHistory } from './api';
import { DayPatternButtons } from './learner-day/DayPatternButtons';
import { DayPeriods } from './learner-day/DayPeriods';
import type { LearnerDay } from './learner-day/learnerDay';
import { useLearnerDay } from './learner-day/useLearnerDay';

type Saved = (history: AttendanceHistory) => void;

type FrameProps = Pick<ComponentProps<typeof ModalDialog>, 'title' | 'onClose' | 'children'>;

const Frame = (props: FrameProps) => (
  <ModalDialog {...props} open size="xl" eyebrow="SF2 daily period reconciliation" />
);

type EditorProps = { day: LearnerDay; name: string; onClose: () => void; onSaved?: Saved };

function DayEditor({ day: given, name, onClose, onSaved }: EditorProps) {
  const day = useLearnerDay(given, onSaved);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Learner attendance' });
  const closing = useRef(false);

  /** Waits for the last changes; who can't wait and closes again is asked at once. */
  async function close() {
    if (!closing.current) {
      closing.current = true;
      const arrived = await day.settle();
      closing.current = false;
      if (arrived) return onClose();
    }
    if (!(await confirmAction(discardQuestion))) return;
    day.giveUp();
    onClose();
  }

  return (
    <Frame title={name ? `${name} · ${given.date}` : 'Daily attendance'} onClose={() => void close()}>
      <DayContent day={day} name={name} date={given.date} />
      {confirmationModal}
    </Frame>
  );
}

type ContentProps = { day: ReturnType<typeof useLearnerDay>; name: string; date: string };

function DayContent({ day, name, date }: ContentProps) {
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
      <DayPatternButtons day={day} name={name} date={date} />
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
  if (!open) return null;
  if (!student?.id || !sectionId || !date) return <Frame title="Daily attendance" onClose={onClose} />;
  return (
    <DayEditor
      key={[student.id, sectionId, schoolId, schoolYearId, date].join()}
      day={{
        studentId: Number(student.id),
        sectionId: Number(sectionId),
        date,
        scope: { school_id: schoolId, school_year_id: schoolYearId },
      }}
      name={student.name ?? ''}
      onClose={onClose}
      onSaved={onSaved}
    />
  );
}

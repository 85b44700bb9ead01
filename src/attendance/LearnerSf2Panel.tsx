/*
 * Loads one learner's month report and shows it as a calendar, from which a day opens in the
 * attendance dialog. Changes reach the month in two ways, through the dialog's onSaved and through
 * onAttendanceChanged for marks made elsewhere. Both end in the same reload, but just the first
 * one also tells the parent through onChanged.
 */
import { useEffect, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import { getSf2Report } from '@/forms/api';
import { onAttendanceChanged } from '@/forms/attendanceChanged';
import { Sf2MonthCalendar } from '@/forms/Sf2MonthCalendar';
import { LearnerDayAttendanceDialog } from './LearnerDayAttendanceDialog';

type Props = {
  studentId?: number | string | null;
  sectionId?: number | string | null;
  schoolId?: number | null;
  schoolYearId?: number | null;
  /** YYYY-MM */
  month: string;
  onMonth: (month: string) => void;
  /** The learner's marks were changed from here. */
  onChanged?: () => void;
};

/** One learner's month; a day opens with its periods. */
export function LearnerSf2Panel(props: Props) {
  const { studentId, sectionId, schoolId, schoolYearId, month, onMonth, onChanged } = props;
  // The opened day as YYYY-MM-DD; null keeps the dialog closed.
  const [day, setDay] = useState<string | null>(null);
  // Until both ids are there nothing is requested and the loading panel stays, because Number()
  // would turn a missing id into NaN or 0.
  const ready = Boolean(studentId && sectionId);
  const scope = { school_id: schoolId, school_year_id: schoolYearId };
  const { data, loading, error, reload } = useLoad(
    (signal) =>
      getSf2Report(
        { section_id: Number(sectionId), month, cumulative: 0, student_id: Number(studentId) },
        { scope, signal },
      ),
    [studentId, sectionId, schoolId, schoolYearId, month],
    { enabled: ready },
  );
  useEffect(() => {
    // What onAttendanceChanged returns goes to React as the effect's cleanup, so a new reload
    // replaces the old listener and doesn't join it.
    if (ready) return onAttendanceChanged(() => void reload());
  }, [ready, reload]);

  const refresh = () => void reload();
  function onSaved() {
    refresh();
    onChanged?.();
  }
  if (!data) {
    if (!error) return <StatePanel title="Loading learner SF2 calendar" />;
    return <StatePanel type="error" message={error} onRetry={refresh} />;
  }
  // While data is there, an error takes the place of the calendar alone. The dialog stays mounted
  // beside it, so an opened day survives a failed reload. The learner is looked up by number,
  // since the prop may be '31' where the report has 31.
  return (
    <>
      {error ? (
        <StatePanel type="error" message={error} onRetry={refresh} />
      ) : (
        <Sf2MonthCalendar
          data={data}
          studentId={studentId}
          month={month}
          eyebrow="Learner SF2 attendance"
          onMonth={onMonth}
          onRefresh={refresh}
          refreshing={loading}
          onSelectDay={setDay}
        />
      )}
      <LearnerDayAttendanceDialog
        open={day !== null}
        student={data.students.find(({ id }) => Number(id) === Number(studentId))}
        sectionId={sectionId}
        schoolId={schoolId}
        schoolYearId={schoolYearId}
        date={day}
        onClose={() => setDay(null)}
        onSaved={onSaved}
      />
    </>
  );
}

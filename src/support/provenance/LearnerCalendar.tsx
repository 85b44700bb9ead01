/*
 * Shows one month of a learner as a grid of day buttons, with a legend and a choice of months. The
 * month is owned by the parent: it comes in as a prop, and a new choice goes out through onMonth.
 * Local state holds just the day whose dialog is open, and that dialog gets onSaved so that the
 * parent can load the days anew.
 */
import { useState } from 'react';
import {
  currentManilaMonth,
  isMonth,
  isWeekend,
  monthTitle,
  weekdayName,
  weekdays,
} from '@/app/dates/calendarDates';
import { directoryPersonName } from '@/app/personNames';
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { LearnerDayAttendanceDialog } from '@/attendance/LearnerDayAttendanceDialog';
import type { AttendanceProvenance, DayEvidence } from './api';
import { attendanceStatusLetter, attendanceStatusName, calendarMonths, calendarOf } from './texts';

type Props = {
  provenance: AttendanceProvenance;
  /**
   * May span several months: the choices are drawn from them, and the grid picks out the dates of
   * the month shown.
   */
  days: DayEvidence[];
  /** Of the address; empty for the newest with records. */
  month: string;
  onMonth: (month: string) => void;
  /** Where the evidence of a day stands. */
  dayAddress: (date: string) => string;
  onSaved: () => Promise<void>;
};

/**
 * The empty status stands for a day without a record. Legend and grid both turn it into "none" for
 * data-status, so that they share one style. A half day has no letter and is told by its shade.
 */
const legend = [
  ['present', 'Present'],
  ['absent', 'Absent'],
  ['late', 'Late'],
  ['cutting_class', 'Cutting class'],
  ['half_day', 'Half-day shade'],
  ['', 'Weekend / no record'],
] as const;

export function LearnerCalendar({ provenance, days, month, onMonth, dayAddress, onSaved }: Props) {
  const { nimbraContext } = useWorkspace();
  const { selection, selected_learner } = provenance;
  // The date of the open dialog; an empty string means closed, so one value holds both facts.
  const [opened, setOpened] = useState('');
  // A month that isMonth refuses is passed on as empty, so a mistyped address falls back to the
  // newest month with records, and without records to the present month in Manila.
  const { shown, choices } = calendarMonths(days, isMonth(month) ? month : '', currentManilaMonth());
  // The learner may be missing or null in the reply; an empty name then gives way to the stock
  // one.
  const name = directoryPersonName(selected_learner ?? {}) || 'Selected learner';
  // Null cells become empty spans, which keep the dates under their weekday. "Weekend" replaces
  // the status name just where no status is recorded, so a mark made on a Saturday still shows its
  // own name.
  return (
    <section className="provenance-calendar">
      <header>
        <div>
          <p className="eyebrow">Learner attendance calendar</p>
          <h2>{name}</h2>
          <p>{monthTitle(shown)} · select an eligible day to review or edit subject-period records.</p>
        </div>
        <ChoiceField label="Month" choices={choices} value={shown} onChange={onMonth} />
      </header>
      <ul className="provenance-calendar__legend">
        {legend.map(([status, label]) => (
          <li key={label}>
            <span data-status={status || 'none'}>{attendanceStatusLetter(status)}</span> {label}
          </li>
        ))}
      </ul>
      <div className="provenance-calendar__grid">
        {weekdays.map((day) => (
          <b key={day}>{day}</b>
        ))}
        {calendarOf(shown, days).map((day, index) =>
          day ? (
            <button
              key={day.date}
              type="button"
              data-status={day.status || 'none'}
              onClick={() => setOpened(day.date)}
            >
              <small>{weekdayName(day.date).slice(0, 3)}</small>
              <span>{Number(day.date.slice(8))}</span>
              <strong>{attendanceStatusLetter(day.status)}</strong>
              <small>
                {!day.status && isWeekend(day.date) ? 'Weekend' : attendanceStatusName(day.status)}
              </small>
            </button>
          ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: an empty place has nothing but its place
            <span key={index} />
          ),
        )}
      </div>
      <LearnerDayAttendanceDialog
        open={opened !== ''}
        student={selection.studentId ? { id: selection.studentId, name } : null}
        sectionId={selection.sectionId}
        schoolId={nimbraContext.school?.id}
        schoolYearId={nimbraContext.school_year?.id}
        date={opened}
        evidence={dayAddress(opened)}
        onClose={() => setOpened('')}
        onSaved={onSaved}
      />
    </section>
  );
}

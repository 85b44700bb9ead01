/*
 * Shows one learner's attendance as a week, a month list or a wall calendar. Each view first
 * indexes the learner's records by date, then walks its dates and looks each one up, so a date
 * without a record still gets a button. Clicking a day passes its date to the caller.
 */
import { monthDayLabel, shortMonthLabel, weekdayName, weekdayOf, weekdays } from '@/app/dates/calendarDates';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import type { AttendanceRange, RangeLearner, RangeRecord } from '../api';
import { CalendarCellMarks } from './CalendarCellMarks';
import { DayButton } from './DayButton';
import { MonthTable } from './MonthTable';
import './FamilyViews.css';

type Props = { data: AttendanceRange; learner: RangeLearner; onSelectDate: (date: string) => void };

/**
 * If two records share a date, the later one in the list wins.
 */
const recordsByDate = ({ records }: RangeLearner): Map<string, RangeRecord> =>
  new Map(records.map((record) => [record.date, record]));

export function FamilyWeek({ data, learner, onSelectDate }: Props) {
  const records = recordsByDate(learner);
  return (
    <Card
      eyebrow="Weekly attendance"
      title={learner.name}
      aside={
        <p>
          {data.start} – {data.end}
        </p>
      }
    >
      <div className="family-week">
        {data.dates.map((date) => {
          const record = records.get(date);
          return (
            <DayButton key={date} onClick={() => onSelectDate(date)}>
              <strong>{weekdayName(date)}</strong>
              <span>{monthDayLabel(date)}</span>
              {record ? <CalendarCellMarks record={record} /> : <small>No recorded period</small>}
            </DayButton>
          );
        })}
      </div>
    </Card>
  );
}

/**
 * Unlike the week, this lists the dates of the range with the day number first, and states the
 * number of periods even when there is no record.
 */
export function FamilyMonth({ data, learner, onSelectDate }: Props) {
  const records = recordsByDate(learner);
  return (
    <Card eyebrow="Monthly attendance" title={learner.name}>
      <p>Select a recorded day to open the daily view.</p>
      <div className="family-month">
        {data.dates.map((date) => {
          const record = records.get(date);
          // Characters from index 8 on are the day, and Number drops the leading zero:
          // "2026-10-05" gives "05", shown as 5. A record without a period list counts 0 here,
          // though the marks above it say 1 period.
          return (
            <DayButton key={date} onClick={() => onSelectDate(date)}>
              <span>
                <strong>{Number(date.slice(8))}</strong> {weekdays[weekdayOf(date)]}, {shortMonthLabel(date)}
              </span>
              {record ? <CalendarCellMarks record={record} /> : <small>No record</small>}
              <small>{counted(record?.periods?.length ?? 0, 'scheduled period')}</small>
            </DayButton>
          );
        })}
      </div>
    </Card>
  );
}

export function FamilyCalendar({ data, learner, onSelectDate }: Props) {
  const records = recordsByDate(learner);
  // The month is taken from the start of the range, so "2026-10-05" gives "2026-10".
  const month = data.start.slice(0, 7);
  return (
    <MonthTable
      month={month}
      eyebrow="Calendar attendance"
      title={learner.name}
      note="PALC marks show every recorded scheduled period."
      filename={`attendance-${learner.name}-${month}`}
      onSelectDate={onSelectDate}
    >
      {({ date }) => {
        // The table asks for each date of its grid, including days of neighbouring months, and
        // those without a record show a dash.
        const record = records.get(date);
        return record ? <CalendarCellMarks record={record} /> : <span>—</span>;
      }}
    </MonthTable>
  );
}

/*
 * Fills a month table with section totals: how many learners were away on each day and how many
 * marks are missing. The date scope decides which days are closed and supplies the event title as
 * a hint.
 */
import { monthTitle } from '@/app/dates/calendarDates';
import type { AttendanceRange } from '../api';
import { palcCountsOn } from '../marks';
import { MonthTable } from './MonthTable';
import { missingText } from './markTexts';
import { concernsOn } from './rangeCounts';
import './SectionCalendar.css';

type Props = { data: AttendanceRange; onSelectDate: (date: string) => void };

/** A month of a section: on each day the number of learners to look after. */
export function SectionCalendar({ data, onSelectDate }: Props) {
  const month = data.start.slice(0, 7);
  const name = data.section?.section_name;
  // Dates without a scope yield undefined, so they stay open: only an explicit false for the class
  // day closes one.
  const scopeOf = (date: string) => data.date_scope?.[date];
  return (
    <MonthTable
      month={month}
      eyebrow="Monthly attendance"
      title={`${name || 'Section calendar'} · ${monthTitle(month)}`}
      filename={`attendance-${name || 'section'}-${month}`}
      onSelectDate={onSelectDate}
      isClosed={(date) => scopeOf(date)?.is_class_day === false}
      hintOf={(date) => scopeOf(date)?.event_title ?? undefined}
    >
      {({ date }) => {
        const { present, absent, late, cutting_class } = palcCountsOn(data, date);
        const { away, unmarked } = concernsOn(data, date);
        // The dash means that nothing was marked and nothing is missing. With 1 present and 3
        // unmarked the sum is 4, so the cell reads "0 needs attention" and adds the missing marks.
        if (present + absent + late + cutting_class + unmarked === 0) return <span>—</span>;
        return (
          <span className="section-calendar__away" data-none={away === 0 || undefined}>
            <strong>{away}</strong> <small>needs attention</small>
            {unmarked > 0 && <small className="section-calendar__unmarked"> · {missingText(unmarked)}</small>}
          </span>
        );
      }}
    </MonthTable>
  );
}

/*
 * Lays out a week of classes as a CSS grid with a column for each active day and a row for each
 * time slot. The entries are turned into days, slots and groups once per list, row heights are
 * worked out from these, and headings, lines, institutional blocks and stacks of cards are then
 * placed by row and column number. All days are always rendered; the one that a narrow screen
 * shows is only marked, from the pressed day or else today. The component is memoized, so a parent
 * that passes a new list or new callbacks on each render loses that benefit.
 */
import { Fragment, memo, useMemo, useState } from 'react';
import { weekdayName } from '@/app/dates/calendarDates';
import { useToday } from '@/app/dates/useToday';
import { StatePanel } from '@/app/ui/StatePanel';
import { ColorKey } from './grid/ColorKey';
import { sectionColorKeys } from './grid/cardColors';
import { GridBlocks } from './grid/GridBlocks';
import type { ProgramActions } from './grid/ProgramCard';
import { ProgramStack } from './grid/ProgramStack';
import { programRowHeights } from './grid/rowHeights';
import { formatProgramMinutes } from './programClock';
import type { ScheduleEntry } from './programEntries';
import { buildProgramGrid } from './programGrid';
import './WeeklyProgramGrid.css';

/**
 * The actions are collected from the remaining props and go to the cards as one object, so a new
 * action needs no change here.
 */
type Props = ProgramActions & {
  entries: readonly ScheduleEntry[];
  /** A teacher's program: its cards are coloured by section and name no teacher. */
  teacherView?: boolean;
};

/** The weekly timetable of a class or teacher. Narrow screens show one day at a time. */
export const WeeklyProgramGrid = memo(function WeeklyProgramGrid({
  entries,
  teacherView = false,
  ...actions
}: Props) {
  const [today] = useToday();
  const present = weekdayName(today);
  // Null means that the page follows today. Clearing the choice during render is sound because the
  // condition no longer holds on the repeat that React then runs.
  const [pressedDay, pressDay] = useState<string | null>(null);
  // A pressed day that has come is today, and the page goes on to the next one by itself.
  if (pressedDay === present) pressDay(null);
  const [compact, setCompact] = useState(true);
  // Worked out before the check for an empty list, since hooks must run in the same order on each
  // render.
  const grid = useMemo(() => buildProgramGrid(entries), [entries]);
  const sections = useMemo(() => (teacherView ? sectionColorKeys(entries) : null), [entries, teacherView]);

  if (entries.length === 0) {
    return (
      <StatePanel
        type="empty"
        compact
        title="No schedule entries"
        message="No active schedule matches the selected filters."
      />
    );
  }

  const { activeDays: days, slots, groups } = grid;
  const chosenDay = pressedDay ?? present;
  // A choice can name a day that the entries don't have: with Saturday pressed and classes from
  // Monday to Friday, Monday is shown. The choice itself stays and counts again once Saturday is
  // back.
  const shownDay = days.includes(chosenDay) ? chosenDay : days[0];
  // One height for each slot, in the order of the slots. The style divides by 16 to get rem, so 48
  // becomes 3rem and follows the reader's font size.
  const heights = programRowHeights(grid, { teacherView, compact });

  return (
    <div className="program-grid">
      <div className="program-grid__tools">
        <fieldset className="program-grid__layout" aria-label="Schedule layout" data-print="hide">
          <button type="button" aria-pressed={compact} onClick={() => setCompact(true)}>
            Compact
          </button>
          <button type="button" aria-pressed={!compact} onClick={() => setCompact(false)}>
            Time grid
          </button>
        </fieldset>
        <ColorKey teacherView={teacherView} />
      </div>
      <fieldset className="program-grid__days" aria-label="Schedule day" data-print="hide">
        {days.map((day) => (
          <button
            key={day}
            type="button"
            aria-label={day}
            aria-pressed={day === shownDay}
            onClick={() => pressDay(day)}
          >
            {day.slice(0, 3)}
          </button>
        ))}
      </fieldset>
      <div className="program-grid__frame">
        <div
          className="program-grid__table"
          style={{
            '--day-count': days.length,
            // Rows grow with the text in them.
            gridTemplateRows: `2.5rem ${heights.map((height) => `calc(${height / 16}rem * var(--row-stretch, 1))`).join(' ')}`,
          }}
        >
          <div className="program-grid__head program-grid__time-head">Time</div>
          {days.map((day, index) => {
            // Column 1 holds the times, so the first day stands in column 2. Rows are shifted
            // likewise, because row 1 is the heading. The stacks below add the same 2, and all of
            // them must change together.
            const inColumn = { 'data-day-shown': day === shownDay, style: { '--day-column': index + 2 } };
            return (
              <Fragment key={day}>
                <div className="program-grid__column" {...inColumn} />
                <div className="program-grid__head" {...inColumn}>
                  {day}
                </div>
              </Fragment>
            );
          })}
          {slots.map(({ start, end, institutional }, index) => (
            <Fragment key={start}>
              <div className="program-grid__line" style={{ gridRow: index + 2 }} />
              <div className="program-grid__time" style={{ gridRow: index + 2 }}>
                <strong>{formatProgramMinutes(start)}</strong>
                <span>{formatProgramMinutes(end)}</span>
              </div>
              {institutional && (
                <GridBlocks block={institutional} row={index + 2} days={days} shownDay={shownDay} />
              )}
            </Fragment>
          ))}
          {groups.map((group) => (
            <ProgramStack
              key={group.key}
              group={group}
              sections={sections}
              column={days.indexOf(group.day) + 2}
              shown={group.day === shownDay}
              actions={actions}
            />
          ))}
        </div>
      </div>
    </div>
  );
});

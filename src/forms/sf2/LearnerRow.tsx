/*
 * Draws one learner's row of the month grid: the day cells, the totals and the remarks. The row
 * hands the learner and `open` on to its day cells, and a press passes back what to open: a day,
 * the learner or the remarks. No state is kept here, so what is drawn follows from the props.
 */
import { MessageSquareText } from 'lucide-react';
import { memo } from 'react';
import { dateLabel, longDateLabel } from '@/app/dates/calendarDates';
import type { Sf2Date, Sf2Learner } from '../api';
import { shortenSf2Remarks } from '../sf2Reasons';
import {
  gridDayText,
  isExcludedDate,
  isIncompleteDay,
  isOpenDate,
  sf2GridLetter,
  takesRemark,
} from './dayStatus';
import { LearnerTagIcons } from './LearnerTagIcons';
import type { Open } from './sheetActions';

type DayProps = { learner: Sf2Learner; day: Sf2Date; open: Open };

function DayCell({ learner, day, open }: DayProps) {
  const { date } = day;
  const label = longDateLabel(date);
  const title = `${label} — ${gridDayText(learner, day)}`;
  // This comes before the button is built: a day without class, or one excluded for this learner,
  // can't be opened from here and shows no letter.
  if (!day.is_class_day || isExcludedDate(learner, date)) {
    return <td className="sf2-grid__closed" data-date={date} title={title} />;
  }
  const status = learner.days?.[date];
  // An incomplete day marked absent gets data-status "incomplete" but keeps data-result "absent",
  // so styles can tell the two apart. `|| undefined` leaves the attribute out; React would write
  // data-open="false", which a bare [data-open] selector matches too.
  return (
    <td
      data-date={date}
      data-half={day.class_session || undefined}
      data-status={isIncompleteDay(learner, date) ? 'incomplete' : status}
      data-open={isOpenDate(learner, date) || undefined}
      data-result={status}
      title={title}
    >
      <button
        type="button"
        tabIndex={-1}
        data-cell={date}
        aria-label={`Open ${learner.name} attendance for ${dateLabel(date)}`}
        onClick={() => open({ what: 'day', learner, date })}
      >
        {sf2GridLetter(status)}
      </button>
    </td>
  );
}

type Props = {
  learner: Sf2Learner;
  number: number;
  days: readonly Sf2Date[];
  canManageRemarks: boolean;
  open: Open;
};

/**
 * memo compares the props shallowly, so a row skips rendering only while `learner`, `days` and
 * `open` stay the same objects. An `open` made anew on each render would redraw the whole grid.
 */
export const LearnerRow = memo(function LearnerRow({ learner, number, days, canManageRemarks, open }: Props) {
  const { name, absent = 0, present = 0, late = 0, remarks, remark_override } = learner;
  const absences = [
    `Full-day X: ${learner.full_day_absent ?? 0}`,
    `half-day equivalents: ${learner.equivalent_absences?.half_day_absences ?? 0}`,
    'daily conversions already included in full-day X',
  ];
  // The title of the remarks cell holds the full text, while the cell itself shortens it unless an
  // override is set.
  return (
    <tr data-listed>
      <td>{number}</td>
      <th scope="row" className="sf2-grid__name">
        <button type="button" data-cell="name" onClick={() => open({ what: 'learner', learner })}>
          {name}
        </button>{' '}
        <LearnerTagIcons tags={learner.learner_tags} />
      </th>
      {days.map((day) => (
        <DayCell key={day.date} learner={learner} day={day} open={open} />
      ))}
      <td title={absences.join('; ')}>{absent}</td>
      <td>{present + late}</td>
      <td className="sf2-grid__remarks" title={remarks || 'No remark'}>
        {remark_override ? remarks : shortenSf2Remarks(remarks)}
        {canManageRemarks && takesRemark(learner) && (
          <button
            type="button"
            className="sf2-grid__edit"
            data-print="hide"
            title={`Edit SF2 remarks for ${name}`}
            aria-label={`Edit SF2 remarks for ${name}`}
            onClick={() => open({ what: 'remarks', learner })}
          >
            <MessageSquareText size={13} aria-hidden />
          </button>
        )}
      </td>
    </tr>
  );
});

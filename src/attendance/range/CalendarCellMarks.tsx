/*
 * Shows one letter for each period of a record, with an icon for the recorder's role when a
 * recorder is known, followed by the period count.
 */
import { counted } from '@/app/ui/counted';
import type { RangeRecord } from '../api';
import { recorderRoleIcon } from '../recorderRoleIcon';
import { letterOf, periodTitle } from './markTexts';
import '../marks.css';
import './CalendarCellMarks.css';

/** A learner's marks of one day, and how many periods they stand for. */
export function CalendarCellMarks({ record }: { record: RangeRecord }) {
  // A record without periods shows the letter of its day status and counts as 1 period; with two
  // periods it shows two letters and "2 periods".
  const { periods = [], status } = record;
  return (
    <span className="cell-marks">
      <span className="cell-marks__letters">
        {periods.length === 0 && <strong data-mark={status}>{letterOf(status)}</strong>}
        {periods.map((period) => {
          const { recorded_by } = period;
          const Icon = recorded_by && recorderRoleIcon(recorded_by.role);
          return (
            <strong key={period.id} data-mark={period.status} title={periodTitle(period, recorded_by?.name)}>
              {letterOf(period.status)}
              {Icon && <Icon size={11} aria-hidden />}
            </strong>
          );
        })}
      </span>
      <small>{counted(periods.length || 1, 'period')}</small>
    </span>
  );
}

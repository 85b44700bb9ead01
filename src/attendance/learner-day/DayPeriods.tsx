/*
 * Shows a learner's day as a table with a row per period: the mark, the remarks and the state of
 * saving. The rows keep no state of their own; they read from the day object and hand each change
 * back to it. A mark is passed on at once, whereas typed remarks are saved when the focus leaves
 * the row. With forSf2 the official absence reasons are offered as well.
 */
import { formatTimeRange } from '@/app/dates/clockText';
import { Select } from '@/app/ui/Select';
import { TextInput } from '@/app/ui/TextInput';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { sf2AbsenceReasons } from '@/forms/sf2Reasons';
import type { LearnerPeriod } from '../api';
import { longestRemark } from '../marks';
import { PalcButtons } from '../PalcButtons';
import type { useLearnerDay } from './useLearnerDay';
import './DayPeriods.css';

type Day = ReturnType<typeof useLearnerDay>;

/**
 * Parts that don't apply are false and drop out before joining, so an open period with a current
 * schedule shows just its time and term.
 */
function describePeriod(
  { time_start, time_end, term, calendar_closed, stale_schedule }: LearnerPeriod,
  forSf2: boolean,
): string {
  const parts = [
    formatTimeRange(time_start, time_end),
    `Term ${term}`,
    calendar_closed && `Closed by school calendar · Excluded from ${forSf2 ? 'SF2' : 'totals'}`,
    stale_schedule && 'older schedule record',
  ];
  return parts.filter(Boolean).join(' · ');
}

type RowProps = { day: Day; period: LearnerPeriod; forSf2: boolean };

function Remarks({ day, period, forSf2 }: RowProps) {
  const { subject_name, status, can_edit } = period;
  // Remarks belong to a mark other than present. Undefined remarks also give a dash, while null
  // goes on as an empty field that can be filled.
  if (!status || status === 'present' || period.remarks === undefined) return '—';
  const remarks = period.remarks ?? '';
  // The list and the text field show the same remarks. A text that is no official reason leaves
  // the list at its empty option but stays readable in the field, so "fever since Monday" isn't
  // lost. While locked, the field is read-only and not disabled, which lets it keep the focus.
  const { locked } = day.stateOf(period);
  return (
    <>
      {forSf2 && (
        <Select
          aria-label={`Official SF2 reason for ${subject_name}`}
          disabled={!can_edit || locked}
          value={sf2AbsenceReasons.find((reason) => reason === remarks) ?? ''}
          onChange={({ target }) => day.chooseRemarks(period, target.value)}
        >
          <option value="">Select official absence reason</option>
          {sf2AbsenceReasons.map((reason) => (
            <option key={reason}>{reason}</option>
          ))}
        </Select>
      )}
      <TextInput
        aria-label={`Remarks for ${subject_name}`}
        placeholder={forSf2 ? 'Additional details or note' : 'Optional reason or note'}
        maxLength={longestRemark}
        disabled={!can_edit}
        readOnly={locked}
        value={remarks}
        onChange={(event) => day.typeRemarks(period, event.target.value)}
      />
    </>
  );
}

function PeriodRow({ day, period, forSf2 }: RowProps) {
  const { subject_name, status, can_edit, calendar_closed } = period;
  // Marking keeps the PALC buttons busy, while saving and saved feed the last column.
  const { marking, saving, saved } = day.stateOf(period);
  // Shown when nothing is being saved or has been saved. A closed day comes first: a period that
  // is closed and editable reads "Not counted".
  const idle = calendar_closed ? 'Not counted' : can_edit ? 'Auto-save' : 'View only';
  // In React a blur bubbles, so the row hears it from each of its fields. Moving from the remarks
  // to a button of the same row saves nothing yet; leaving for another row, or for nothing at all,
  // where relatedTarget is null, does.
  return (
    <tr
      className={calendar_closed ? 'day-periods__closed' : undefined}
      onBlur={({ currentTarget, relatedTarget }) => {
        // A mark of the same row saves the remarks with it.
        if (!currentTarget.contains(relatedTarget)) day.saveRemarks(period);
      }}
    >
      <th scope="row">
        {subject_name}
        <small className="day-periods__detail">{describePeriod(period, forSf2)}</small>
      </th>
      <td>
        <PalcButtons
          value={status}
          subject={subject_name}
          disabled={!can_edit}
          busy={marking}
          onChange={(mark) => day.mark(period, mark)}
        />
      </td>
      <td className="day-periods__remarks">
        <Remarks day={day} period={period} forSf2={forSf2} />
      </td>
      <td className="day-periods__state">{saving ? 'Saving…' : saved ? 'Saved' : idle}</td>
    </tr>
  );
}

/**
 * A period without a schedule id gets the key 0, so keys stay distinct as long as no more than one
 * such period is in the list. An empty day gets one row across all four columns.
 */
export function DayPeriods({ day, forSf2 }: { day: Day; forSf2: boolean }) {
  return (
    <ResponsiveRecordTable className="day-periods">
      <thead>
        <tr>
          <th scope="col">Subject / period</th>
          <th scope="col">PALC</th>
          <th scope="col">Remarks</th>
          <th scope="col">Save</th>
        </tr>
      </thead>
      <tbody>
        {day.periods.map((period) => (
          <PeriodRow key={period.schedule_id ?? 0} day={day} period={period} forSf2={forSf2} />
        ))}
        {day.periods.length === 0 && (
          <tr>
            <td colSpan={4}>No scheduled subject periods for this date.</td>
          </tr>
        )}
      </tbody>
    </ResponsiveRecordTable>
  );
}

import { formatTimeRange } from '@/app/dates/clockText';
import { TextInput } from '@/app/ui/TextInput';
import { ResponsiveRecordTable } from '@/directory/ResponsiveRecordTable';
import type { LearnerPeriod } from '../api';
import { PalcButtons } from '../PalcButtons';
import type { useLearnerDay } from './useLearnerDay';
import './DayPeriods.css';

type Day = ReturnType<typeof useLearnerDay>;

function describePeriod({
  time_start,
  time_end,
  term,
  calendar_closed,
  stale_schedule,
}: LearnerPeriod): string {
  const parts = [
    formatTimeRange(time_start, time_end),
    `Term ${term}`,
    calendar_closed && 'Closed by school calendar · Excluded from totals',
    stale_schedule && 'older schedule record',
  ];
  return parts.filter(Boolean).join(' · ');
}

function PeriodRow({ day, period }: { day: Day; period: LearnerPeriod }) {
  const { subject_name, status, can_edit, calendar_closed } = period;
  const { marking, locked, saving, saved } = day.stateOf(period);
  const idle = calendar_closed ? 'Not counted' : can_edit ? 'Auto-save' : 'View only';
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
        <small className="day-periods__detail">{describePeriod(period)}</small>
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
      <td>
        {!status || status === 'present' || period.remarks === undefined ? (
          '—'
        ) : (
          <TextInput
            aria-label={`Remarks for ${subject_name}`}
            placeholder="Optional reason or note"
            maxLength={500}
            disabled={!can_edit}
            readOnly={locked}
            value={period.remarks ?? ''}
            onChange={(event) => day.typeRemarks(period, event.target.value)}
          />
        )}
      </td>
      <td className="day-periods__state">{saving ? 'Saving…' : saved ? 'Saved' : idle}</td>
    </tr>
  );
}

export function DayPeriods({ day }: { day: Day }) {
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
          <PeriodRow key={period.schedule_id ?? 0} day={day} period={period} />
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

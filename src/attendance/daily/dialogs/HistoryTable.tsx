/*
 * Lists a learner's records for the chosen view and lets each be corrected in its row. The table
 * holds no copy of the records: a press or a typed letter hands a whole changed record to
 * `history.edit`, and the row draws what comes back through the props. Save and Clear act on the
 * record as the row shows it at that moment. What a row does keep is the memory of its former
 * marks, so that a slip can be taken back.
 */
import { useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { formatTimeRange } from '@/app/dates/clockText';
import { Button } from '@/app/ui/Button';
import { TextInput } from '@/app/ui/TextInput';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import type { HistoryRecord } from '../../api';
import { longestRemark } from '../../marks';
import { PalcButtons } from '../../PalcButtons';
import { periodTimeWindows } from '../../timeWindows';
import { keepFormerMarks } from '../formerMarks';
import { recordKey, recordsInView, remarked } from '../historyRecords';
import { remarkListId } from '../roster/MarkFields';
import type { LearnerHistory } from '../useLearnerHistory';

/**
 * The empty row spans as many columns as there are names here; a new column needs a name as well
 * as a cell in `RecordRow`.
 */
const headings = ['Date', 'Subject / period', 'PALC', 'Time in', 'Remarks', 'Actions'];

type Props = { history: LearnerHistory; records: readonly HistoryRecord[]; term: number };

/** The marks of a day, week or month; each is saved by its own button. */
export function HistoryTable({ history, records, term }: Props) {
  // A day is compared with itself as start and end, a week with its two ends, both included; a
  // month takes all records that were handed in, whatever the date.
  const shown = recordsInView(records, history.view, history.date);
  return (
    <ResponsiveRecordTable>
      <thead>
        <tr>
          {headings.map((heading) => (
            <th key={heading}>{heading}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {shown.map((record) => (
          <RecordRow key={recordKey(record)} record={record} history={history} term={term} />
        ))}
        {shown.length === 0 && (
          <tr>
            <td colSpan={headings.length}>No attendance records in this view.</td>
          </tr>
        )}
      </tbody>
    </ResponsiveRecordTable>
  );
}

type RowProps = { record: HistoryRecord; history: LearnerHistory; term: number };

/**
 * A press first asks the memory with the record as it still stands, then builds the new one. An
 * absence with the remark "Fever" that is pressed to present has empty remarks; pressed back to
 * absent, it gets "Fever" again.
 */
function RecordRow({ record, history, term }: RowProps) {
  // `remarks` has two empty states: undefined means that the record has no such field, and the
  // cell shows a dash; null is an empty field that can be filled in.
  const { status, remarks, time_in, time_start, date, subject_name } = record;
  const { edit, saving } = history;
  // React calls `keepFormerMarks` on the first render, and the state is the function that it
  // returns. Calling it in the body instead would forget everything at each render. A row with
  // another key starts with an empty memory.
  const [formerMarks] = useState(keepFormerMarks);
  const disabled = !record.can_edit;
  const windows = periodTimeWindows(time_start);
  // Only the two marks of a learner who is there limit the time. For the others, or without
  // windows, `min` and `max` are undefined and the field takes any time.
  const range = status === 'present' || status === 'late' ? windows?.[status] : null;
  const period = time_start ? formatTimeRange(time_start, record.time_end) : 'Unscheduled';
  const day = dateLabel(date);
  // The fields and mark buttons of all rows look alike, so their labels carry subject and date.
  const name = `${subject_name} on ${day}`;
  return (
    <tr>
      <td>{day}</td>
      <td>
        <strong>{subject_name}</strong>
        <br />
        <small>
          {period} · Term {record.term || term}
        </small>
      </td>
      <td>
        <PalcButtons
          value={status}
          disabled={disabled}
          subject={name}
          onChange={(mark) => edit(remarked(record, mark, formerMarks(recordKey(record), record)))}
        />
      </td>
      <td>
        <TextInput
          type="time"
          aria-label={`Time in for ${name}`}
          min={range?.min}
          max={range?.max}
          disabled={disabled}
          value={time_in ?? ''}
          onChange={(event) => edit({ ...record, time_in: event.target.value })}
        />
      </td>
      <td>
        {!status || status === 'present' || remarks === undefined ? (
          '—'
        ) : (
          <TextInput
            aria-label={`Remarks for ${name}`}
            list={remarkListId}
            maxLength={longestRemark}
            placeholder={history.data?.can_see_reasons === false ? 'Shown to the adviser' : undefined}
            disabled={disabled}
            value={remarks ?? ''}
            onChange={(event) => edit({ ...record, remarks: event.target.value })}
          />
        )}
      </td>
      <td className="learner-history__actions">
        <Button
          size="sm"
          disabled={disabled}
          busy={saving === recordKey(record)}
          onClick={() => void history.save(record)}
        >
          Save
        </Button>
        <Button size="sm" variant="quiet" disabled={disabled} onClick={() => void history.clear(record)}>
          Clear
        </Button>
      </td>
    </tr>
  );
}

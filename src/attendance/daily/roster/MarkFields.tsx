/*
 * Renders the two inputs that go with a learner's mark, the time in and the remarks. Both are
 * controlled: they draw what the learner object holds, with an absent value shown as an empty
 * string, and send each change to `rows`, so nothing typed is kept here. Their labels carry the
 * learner's name, since one page can hold many such fields.
 */
import { TextInput } from '@/app/ui/TextInput';
import type { RosterLearner } from '../../dailyRoster';
import { longestRemark, palcLabels } from '../../marks';
import type { TimeWindows } from '../../timeWindows';
import type { RowActions } from '../dailyAttendance';

/** The reasons that all remarks fields of the page suggest; the page renders the list once. */
export const remarkListId = 'attendance-remark-reasons';

/** `inGrid` makes the field a place that the arrow keys reach. */
type Props = { learner: RosterLearner; name: string; rows: RowActions; inGrid?: boolean };

/**
 * Outside the grid this gives false, which spreads into no attributes; in the grid the field
 * leaves the Tab order.
 */
const placeInGrid = (key: string, inGrid = false) => inGrid && { 'data-cell': key, tabIndex: -1 };

export function TimeInField({
  learner,
  name,
  rows,
  windows,
  inGrid,
}: Props & { windows: TimeWindows | null | undefined }) {
  const { status } = learner;
  // Present and late have their own windows; for another mark, or none, the field gets no limits
  // and no title.
  const range = status === 'present' || status === 'late' ? windows?.[status] : null;
  return (
    <TextInput
      type="time"
      className="time-in"
      {...placeInGrid('time', inGrid)}
      aria-label={`Time in of ${name}`}
      title={status && range ? `${palcLabels[status]} time: ${range.min}-${range.max}` : undefined}
      min={range?.min}
      max={range?.max}
      value={learner.time_in ?? ''}
      onChange={(event) => rows.setTimeIn(learner, event.target.value)}
    />
  );
}

export function RemarksField({ learner, name, rows, inGrid }: Props) {
  return (
    <TextInput
      {...placeInGrid('remarks', inGrid)}
      aria-label={`Remarks for ${name}`}
      list={remarkListId}
      maxLength={longestRemark}
      placeholder={inGrid ? 'SF2 reason / remarks' : 'Reason / remarks'}
      value={learner.remarks ?? ''}
      onChange={(event) => rows.setRemarks(learner, event.target.value)}
    />
  );
}

import { TextInput } from '@/app/ui/TextInput';
import type { RosterLearner } from '../../dailyRoster';
import { palcLabels } from '../../marks';
import type { TimeWindows } from '../../timeWindows';
import type { RowActions } from '../dailyAttendance';

/** The reasons that all remarks fields of the page suggest; the page renders the list once. */
export const remarkListId = 'attendance-remark-reasons';

type Props = { learner: RosterLearner; name: string; rows: RowActions };

export function TimeInField({
  learner,
  name,
  rows,
  windows,
}: Props & { windows: TimeWindows | null | undefined }) {
  const { status } = learner;
  const range = status === 'present' || status === 'late' ? windows?.[status] : null;
  return (
    <TextInput
      type="time"
      className="time-in"
      aria-label={`Time in of ${name}`}
      title={status && range ? `${palcLabels[status]} time: ${range.min}-${range.max}` : undefined}
      min={range?.min}
      max={range?.max}
      value={learner.time_in ?? ''}
      onChange={(event) => rows.setTimeIn(learner, event.target.value)}
    />
  );
}

type RemarksProps = Props & { placeholder: string; autoFocus?: boolean };

export function RemarksField({ learner, name, rows, placeholder, autoFocus }: RemarksProps) {
  return (
    <TextInput
      aria-label={`Remarks for ${name}`}
      list={remarkListId}
      maxLength={500}
      placeholder={placeholder}
      autoFocus={autoFocus}
      value={learner.remarks ?? ''}
      onChange={(event) => rows.setRemarks(learner, event.target.value)}
    />
  );
}

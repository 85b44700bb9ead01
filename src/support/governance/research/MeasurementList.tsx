/*
 * Lists the measurements in rows keyed by id, each with its phase, workflow, participant and main
 * figures. The page decides who may edit: without onEdit the rows have no button, and with it a
 * click hands back the whole measurement.
 */
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { GrowingList } from '@/app/ui/GrowingList';
import type { ResearchMeasurement } from './records';

type Props = {
  measurements: ResearchMeasurement[];
  /** For those who may change them. */
  onEdit?: (measurement: ResearchMeasurement) => void;
};

/**
 * A null or empty participant_code reads 'Anonymous participant'. The aria-label carries the
 * workflow's name, as a row of buttons that all say 'Edit' couldn't be told apart by a screen
 * reader.
 */
export const MeasurementList = ({ measurements, onEdit }: Props) => (
  <div className="research-measurements">
    <GrowingList items={measurements} keyOf={({ id }) => id}>
      {(one) => (
        <div className="research-measurement">
          <Badge tone={one.phase === 'after' ? 'success' : 'warning'}>{one.phase}</Badge>
          <div>
            <strong>{one.workflow_name}</strong>
            <small>
              {one.participant_code || 'Anonymous participant'} · {one.task_completion_seconds}s ·{' '}
              {one.manual_steps} steps · recorded by {one.recorder}
            </small>
          </div>
          {onEdit && (
            <Button
              size="sm"
              aria-label={`Edit ${one.workflow_name}`}
              data-print="hide"
              onClick={() => onEdit(one)}
            >
              Edit
            </Button>
          )}
        </div>
      )}
    </GrowingList>
  </div>
);

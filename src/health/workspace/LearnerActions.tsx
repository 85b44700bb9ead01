import { Eye, Pencil, Ruler } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import type { MeasurementStart } from '../HealthMeasurementDialog';
import type { HealthLearner } from '../records';
import { isMeasuredToday, latestMeasurement, newMeasurement } from './measuring';

type Props = {
  learner: HealthLearner;
  mayEdit: boolean;
  /** Today's measurements belong to the chosen school year. */
  takesMeasurements: boolean;
  onView: () => void;
  onEdit: (record: MeasurementStart) => void;
};

/** Measuring comes first: with it, a class is measured from one learner to the next. */
export function LearnerActions({ learner, mayEdit, takesMeasurements, onView, onEdit }: Props) {
  const isDue = takesMeasurements && !isMeasuredToday(learner);
  const editLatest = () => onEdit(latestMeasurement(learner));
  return (
    <div className="learner-actions">
      {mayEdit && (isDue || learner.health) && (
        // One button for both, so that it keeps the focus once the learner is measured.
        <Button
          size="sm"
          icon={isDue ? Ruler : Pencil}
          title={isDue ? "Add today's measurement" : 'Edit latest measurement'}
          data-measure={isDue ? learner.id : undefined}
          onClick={isDue ? () => onEdit(newMeasurement(learner)) : editLatest}
        >
          {isDue ? 'Measure' : 'Edit'}
        </Button>
      )}
      {mayEdit && isDue && learner.health && (
        <IconButton
          className="learner-actions__latest"
          size="sm"
          icon={Pencil}
          label="Edit latest measurement"
          onClick={editLatest}
        />
      )}
      <IconButton size="sm" icon={Eye} label="View health history" onClick={onView} />
    </div>
  );
}

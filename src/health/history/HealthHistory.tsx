/*
 * Shows a learner's approved results as gauge, chart and trend, then the table of measurements
 * with its actions, and the services and medicines. Deleting and resetting share one path:
 * confirm, write, then report. A review runs in its own dialog, which reports back through
 * callbacks. The component doesn't alter the bundle; it tells the parent by `onChanged` or
 * `onDoubt`, and new data arrives as props.
 */
import { useState } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { overtakenText } from '@/app/http/reply';
import { useOperation } from '@/app/http/useOperation';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { Notice } from '@/app/ui/Notice';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { deleteMeasurement, resetMeasurementEdits } from '../api';
import { BmiGauge } from '../BmiGauge';
import { approvedOf, type HealthMeasurement, type LearnerHealthBundle } from '../records';
import { formatHealthDate } from '../texts';
import { HealthTrendList } from './HealthTrendList';
import { MeasurementTable } from './MeasurementTable';
import { type Review, ReviewDialog } from './ReviewDialog';
import { ServicesAndMedicines } from './ServicesAndMedicines';
import './HealthHistory.css';

type Props = {
  bundle: LearnerHealthBundle;
  scope: RequestScope;
  onEdit: (record: HealthMeasurement) => void;
  onChanged: () => void;
  /** After what may have been done, though its answer was lost. */
  onDoubt: () => void;
};

export function HealthHistory({ bundle, scope, onEdit, onChanged, onDoubt }: Props) {
  const { history } = bundle;
  // Gauge, chart and trend share this one list, while the table gets the whole bundle. When it is
  // empty, `at(-1)` gives the gauge no record.
  const results = approvedOf(history);
  const [review, setReview] = useState<Review | null>(null);
  // Kept apart from `outcome`, which belongs to `run`: this text comes from a refused review and
  // must outlive the dialog.
  const [overtaken, setOvertaken] = useState<string | null>(null);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'School health' });
  const { busy, outcome, run } = useOperation();

  // `write` is a function so that no request starts before the user has confirmed.
  async function change(text: string, danger: boolean, write: () => Promise<unknown>, fallback: string) {
    // Declining ends here, with neither callback called.
    if (!(await confirmAction({ text, danger, confirmLabel: danger ? 'Delete' : undefined }))) return;
    // The result of `run` decides which callback follows, and a failed write also leaves its text
    // in `outcome` for the notice.
    if (await run('change', write, fallback)) onChanged();
    else onDoubt();
  }

  const remove = (record: HealthMeasurement) =>
    change(
      `Delete the ${formatHealthDate(record.measurement_date)} measurement?`,
      true,
      () => deleteMeasurement(record),
      'The measurement could not be deleted.',
    );

  const resetEdits = ({ id }: HealthMeasurement) =>
    change(
      'Reset this learner’s three-update allowance? A pending revision will be cancelled.',
      false,
      () => resetMeasurementEdits(id, scope),
      'The learner edit allowance could not be reset.',
    );

  return (
    <>
      <div className="health-history__results">
        <BmiGauge record={results.at(-1)} records={results} />
        <div>
          <MiniBarChart
            title="BMI by term / measurement"
            tone="green"
            summed={false}
            data={results.map(({ term, measurement_date, bmi }) => ({
              label: `T${term} · ${formatHealthDate(measurement_date)}`,
              total: bmi ?? 0,
            }))}
          />
          <HealthTrendList records={results} />
        </div>
      </div>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      {overtaken && <Notice tone="danger">{overtaken}</Notice>}
      <MeasurementTable
        bundle={bundle}
        busy={busy !== null}
        onEdit={onEdit}
        onReview={(chosen) => {
          // An earlier refusal no longer applies once another review is opened.
          setOvertaken(null);
          setReview(chosen);
        }}
        onReset={resetEdits}
        onDelete={remove}
      />
      <ServicesAndMedicines bundle={bundle} />
      {review && (
        <ReviewDialog
          review={review}
          scope={scope}
          onClose={() => {
            // Closing also reports doubt, as a decision sent from the dialog may have arrived
            // without an answer.
            setReview(null);
            onDoubt();
          }}
          onReviewed={() => {
            setReview(null);
            onChanged();
          }}
          onRefused={(failure) => {
            // Only a failure for which there is an overtaken text closes the dialog and moves the
            // message to the page. With any other the dialog stays open.
            const text = overtakenText(failure);
            if (!text) return;
            setReview(null);
            setOvertaken(text);
            onDoubt();
          }}
        />
      )}
      {confirmationModal}
    </>
  );
}

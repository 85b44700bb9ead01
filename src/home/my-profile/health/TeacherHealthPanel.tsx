/*
 * Shows a teacher's latest height, weight and BMI, a form for a new measurement, and the history
 * of the school year. The record comes from the parent; the draft lives in Measurements and feeds
 * both the form and the gauge by one preview. A save goes to the server first and then has the
 * parent read the record again, which brings the new values into tiles, gauge, chart and table.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { MetricTile } from '@/app/ui/MetricTile';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { useUnsavedPart } from '@/app/ui/unsavedParts';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { FloatingHealthGuide } from '@/health/FloatingHealthGuide';
import { formatHealthDate } from '@/health/texts';
import { ProfilePanel } from '../ProfilePanel';
import { AdultBmiGauge } from './AdultBmiGauge';
import { type AdultMeasurement, bmiCategory, previewOf } from './adultBmi';
import { type MeasurementEntry, saveOwnMeasurement, type TeacherHealth } from './api';
import { MeasurementForm } from './MeasurementForm';
import './HealthPanels.css';

type Props = {
  health: TeacherHealth | null;
  loading: boolean;
  /**
   * Empty when there is none. An error with a record at hand stands above it, and the record stays
   * usable; without a record it takes the place of the loading text.
   */
  error: string;
  /** Both read the record again. */
  onSaved: () => Promise<void> | void;
  onRetry: () => void;
};

/** Teachers keep their own height and weight, which their profile asks for. */
export function TeacherHealthPanel({ health, loading, error, onSaved, onRetry }: Props) {
  return (
    <ProfilePanel
      eyebrow="Current school year"
      title="Health records"
      text="Record your current height and weight to complete your teacher profile and unlock LAC certificate downloads. BMI is calculated automatically."
    >
      {error && <StatePanel type="error" compact message={error} onRetry={onRetry} retrying={loading} />}
      {health ? (
        <Measurements health={health} onSaved={onSaved} />
      ) : (
        !error && <p role="status">Loading your health record…</p>
      )}
    </ProfilePanel>
  );
}

/**
 * The range is worked out from the BMI by bmiCategory, as on the gauge and the tiles, so the three
 * agree.
 */
const columns: RecordColumn<AdultMeasurement>[] = [
  { label: 'Date', cell: ({ measurement_date }) => measurement_date },
  { label: 'Height', cell: ({ height_cm }) => `${height_cm} cm` },
  { label: 'Weight', cell: ({ weight_kg }) => `${weight_kg} kg` },
  { label: 'BMI', cell: ({ bmi }) => bmi.toFixed(2) },
  { label: 'Screening range', cell: ({ bmi }) => bmiCategory(bmi) },
];

/**
 * Health can't be null here, as the panel mounts Measurements just when there is a record. The
 * parent should keep the old record while it reads the new one: a null in between would unmount
 * this part and with it the notice of success.
 */
type MeasurementsProps = { health: TeacherHealth } & Pick<Props, 'onSaved'>;

/**
 * The history comes newest first. The chart runs from old to new, so it reverses a copy; reverse
 * works in place and would otherwise turn round the parent's array, which the table and the gauge
 * use too.
 */
function Measurements({ health: { latest, history }, onSaved }: MeasurementsProps) {
  const [isSaved, setSaved] = useState(false);
  // Starts with today's date in Manila and no height or weight, so there is no preview until both
  // are typed.
  const form = useSaveForm({
    keepAs: 'own measurement',
    record: { measurement_date: manilaDate(), height_cm: null, weight_kg: null } as MeasurementEntry,
    fallback: 'Your measurement could not be saved.',
    async save(draft) {
      // Takes away the notice of an earlier save, which would otherwise stand beside a new attempt
      // that may fail.
      setSaved(false);
      // A failure here throws, so the record is not read again, and the form shows the fallback
      // text as its problem.
      await saveOwnMeasurement(draft);
      // Awaited as part of the save, so that the new record is asked for and, if the parent
      // returns a promise, has come before the save ends and success is announced.
      await onSaved();
    },
    onSaved: () => setSaved(true),
  });
  // Reports unsaved typing to the page around it, which can then ask before the user leaves.
  useUnsavedPart(form.unsaved);
  // Worked out anew at each render from the draft, so gauge and form follow the typing.
  const preview = previewOf(form.draft);
  return (
    <>
      <div className="teacher-health__tiles">
        <MetricTile label="Latest height" value={latest ? `${latest.height_cm} cm` : 'Needed'} />
        <MetricTile label="Latest weight" value={latest ? `${latest.weight_kg} kg` : 'Needed'} />
        <MetricTile
          label="Adult BMI"
          value={latest?.bmi.toFixed(2) ?? '—'}
          hint={latest ? bmiCategory(latest.bmi) : 'Add a measurement'}
        />
      </div>
      <div className="teacher-health__gauge">
        <AdultBmiGauge latest={latest} history={history} preview={preview} />
        <div>
          <MeasurementForm form={form} preview={preview} />
          {isSaved && (
            <Notice tone="success">
              Health measurement saved. Your profile completion has been updated.
            </Notice>
          )}
        </div>
      </div>
      {history.length > 0 && (
        <>
          <MiniBarChart
            title="BMI by measurement"
            tone="green"
            summed={false}
            data={[...history].reverse().map(({ measurement_date, bmi }) => ({
              label: formatHealthDate(measurement_date),
              total: bmi,
            }))}
          />
          <h3>Measurements this school year</h3>
          <RecordTable columns={columns} rows={history} keyOf={({ id }) => id} />
        </>
      )}
      <FloatingHealthGuide
        audience="teacher"
        record={latest && { ...latest, bmi_category: bmiCategory(latest.bmi) }}
      />
    </>
  );
}

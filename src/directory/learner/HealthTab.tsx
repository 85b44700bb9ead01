/*
 * Shows a learner's health record: screening evidence, BMI charts, measurements and service
 * visits. SectionGuard passes on the loaded bundle, and the tab splits it into those blocks. The
 * charts use approved measurements alone, while the table lists the whole history with the review
 * state of each row.
 */
import type { Loaded } from '@/app/http/useLoad';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import type { HealthMeasurement, HealthServiceVisit, LearnerHealthBundle } from '@/health/api';
import { BmiGauge } from '@/health/BmiGauge';
import { approvedOf, reviewStates, serviceResults } from '@/health/records';
import { type ProfileColumn, ProfileRecordTable } from './ProfileRecordTable';
import { SectionGuard } from './SectionGuard';
import { TabSection } from './TabSection';
import { formatDateTime } from './texts';

/**
 * The unit is added only when there is a figure, so a missing height stays empty and does not read
 * "null cm".
 */
const measurementColumns: ProfileColumn<HealthMeasurement>[] = [
  { label: 'Date', value: (row) => formatDateTime(row.measurement_date) },
  { label: 'Term', value: (row) => `Term ${row.term}` },
  { label: 'Height', value: (row) => row.height_cm && `${row.height_cm} cm` },
  { label: 'Weight', value: (row) => row.weight_kg && `${row.weight_kg} kg` },
  { label: 'BMI', value: (row) => row.bmi },
  {
    label: 'Assessment',
    // A BMI category is shown as an assessment only once it is approved. Until then the cell gives
    // the label of the review state, though the BMI figure itself stands in the column before it.
    value: ({ review_status, bmi_category }) =>
      review_status === 'approved' ? bmi_category : reviewStates[review_status],
  },
];

/**
 * The stored result is looked up among serviceResults for its label; a value that is not in that
 * list leaves the cell without text.
 */
const serviceColumns: ProfileColumn<HealthServiceVisit>[] = [
  { label: 'Date', value: (row) => formatDateTime(row.service_date) },
  { label: 'Service', value: (row) => row.category_name },
  { label: 'Findings', value: (row) => row.findings },
  { label: 'Result', value: (row) => serviceResults.find(({ value }) => value === row.result)?.label },
];

type Props = { module: Loaded<LearnerHealthBundle>; learnerId: number };

/**
 * Missing lists become empty ones, so both tables can still show their own empty text. The charts
 * depend on the whole history: with measurements but none approved, they appear with no record and
 * no bars. The gauge takes the last approved entry, so the order of the list decides which one it
 * shows. A missing BMI is drawn as 0.
 */
export function HealthTab({ module, learnerId }: Props) {
  return (
    <SectionGuard module={module} title="health record">
      {({ history = [], services = [], evidence }) => (
        <TabSection
          eyebrow="Private health record"
          title="Measurements, comparison, and services"
          links={[['Open health workspace', `/health?student=${learnerId}`]]}
        >
          {evidence && <Evidence evidence={evidence} />}
          {history.length > 0 && (
            <div className="profile-tab__charts">
              <BmiGauge record={approvedOf(history).at(-1)} records={approvedOf(history)} />
              <MiniBarChart
                title="BMI by measurement date"
                tone="green"
                summed={false}
                data={approvedOf(history).map(({ term, measurement_date, bmi }) => ({
                  label: `T${term} · ${formatDateTime(measurement_date)}`,
                  total: Number(bmi ?? 0),
                }))}
              />
            </div>
          )}
          <ProfileRecordTable
            columns={measurementColumns}
            rows={history}
            empty="No health measurements are recorded for this learner."
          />
          <h3>Health services</h3>
          <ProfileRecordTable
            columns={serviceColumns}
            rows={services}
            empty="No health service visits are recorded."
          />
        </TabSection>
      )}
    </SectionGuard>
  );
}

/**
 * The caller renders this only when the bundle has evidence, which is why the type excludes null.
 */
function Evidence({ evidence }: { evidence: NonNullable<LearnerHealthBundle['evidence']> }) {
  const { latest, comparison, review_flags, model_status } = evidence;
  // Latest, comparison and flags may each be missing by themselves. A flag's text is also its
  // React key, so the flags must differ from one another. The closing sentence is always there; a
  // model status, if given, goes before it with a full stop.
  return (
    <section className="profile-tab__block" aria-label="BMI-for-age screening evidence">
      <h3>Screening evidence</h3>
      <p>
        {latest
          ? `Latest approved measurement: ${formatDateTime(latest.date)} · ${latest.category ?? '—'}`
          : 'No approved measurement is available yet.'}
      </p>
      {comparison && (
        <p>
          Previous approved category: {comparison.previous_category ?? '—'} (
          {formatDateTime(comparison.previous_date)}). A category change needs review in the learner’s growth
          history.
        </p>
      )}
      {review_flags?.map((flag) => (
        <p key={flag}>{flag}</p>
      ))}
      <p>{model_status && `${model_status}. `}Screening is not a diagnosis.</p>
    </section>
  );
}

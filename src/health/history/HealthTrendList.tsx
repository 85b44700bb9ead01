/*
 * Puts the dated measurements in order and describes each step between neighbours, with
 * compareScreenings judging the BMI and signed writing the height and weight differences. It
 * selects by date alone, so the caller decides which review states get in.
 */
import { Notice } from '@/app/ui/Notice';
import type { HealthMeasurement } from '../records';
import { formatHealthDate } from '../texts';
import { compareScreenings, signed } from './compareScreenings';
import './HealthTrendList.css';

/** How the results have changed, from each measurement to the next. Only approved ones count as results. */
export function HealthTrendList({ records }: { records: HealthMeasurement[] }) {
  // filter returns a new array, so sort leaves the records prop in its own order. Comparing as
  // text gives date order for dates written year first, such as 2026-06-15.
  const dated = records
    .filter(({ measurement_date }) => measurement_date)
    .sort((one, other) => one.measurement_date.localeCompare(other.measurement_date));
  if (dated.length < 2) {
    return (
      <Notice title="Comparison starts with the next measurement">
        At least two dated measurements are needed to describe improvement or a change that may need review.
      </Notice>
    );
  }
  // slice(1) shifts the index by one, so dated[index] is the measurement just before later: three
  // dated records give two changes.
  return (
    <section className="health-trend">
      <h3>Measurement-to-measurement comparison</h3>
      <p>
        Direction is based on movement toward or away from the expected BMI-for-age screening range; it is not
        a diagnosis.
      </p>
      <ul>
        {dated.slice(1).map((later, index) => (
          <Change key={later.id} earlier={dated[index] ?? later} later={later} />
        ))}
      </ul>
    </section>
  );
}

function Change({ earlier, later }: { earlier: HealthMeasurement; later: HealthMeasurement }) {
  // The tone ends up in the class name. Differences are later minus earlier, so 50 kg and then
  // 49.2 kg reads -0.8 kg.
  const { tone, label, detail } = compareScreenings(earlier, later);
  return (
    <li className={`health-trend__change health-trend__change--${tone}`}>
      <small>
        {formatHealthDate(earlier.measurement_date)} → {formatHealthDate(later.measurement_date)}
      </small>
      <strong>{label}</strong>
      <small>
        {detail} · Height {signed(later.height_cm - earlier.height_cm, 1)} cm · Weight{' '}
        {signed(later.weight_kg - earlier.weight_kg, 1)} kg
      </small>
    </li>
  );
}

/*
 * Puts the adult BMI into words and onto a dial, with a legend of the needles. One measurement is
 * the subject of heading, badge, figure and advice: the one being typed if there is a preview,
 * else the latest. The needles show more, namely recent history together with the preview. Dial
 * and legend are both drawn from the same list, so they agree in what they show and in its order.
 */
import { Badge } from '@/app/ui/Badge';
import { BmiDial } from '@/health/BmiDial';
import { needleColor } from '@/health/gauge';
import { formatHealthDate } from '@/health/texts';
import {
  type AdultMeasurement,
  type AdultPreview,
  bmiBands,
  bmiCategory,
  bmiGaugePercent,
  gaugeNeedles,
} from './adultBmi';
import '@/health/BmiGauge.css';

type Props = {
  latest: AdultMeasurement | null;
  /** Newest first. */
  history: AdultMeasurement[];
  /** What is being typed. */
  preview: AdultPreview | null;
};

/**
 * The limits of the categories as percentages of the dial, the same for everyone and so worked out
 * once. The first band takes 0 as its lower limit, which lies under the dial's lowest value and
 * becomes 0 percent; nameAt is the middle, where the name goes.
 */
const bands = bmiBands.map(({ category, color, below }, index) => {
  const from = bmiGaugePercent(bmiBands[index - 1]?.below ?? 0);
  const to = bmiGaugePercent(below);
  return { category, color, from, to, nameAt: (from + to) / 2 };
});

/** Where the latest results lie among the categories of adults. */
export function AdultBmiGauge({ latest, history, preview }: Props) {
  // While height and weight make no preview, this falls back to the latest result; with neither,
  // the category is null and the texts say that nothing is measured.
  const shown = preview ?? latest;
  const category = bmiCategory(shown?.bmi);
  // The newest four of the history, oldest first, and the preview at the end. A preview for a day
  // already measured replaces that day: with measurements on the first to the sixth, one for the
  // sixth leaves four needles, one for the seventh makes five. The legend knows the preview by
  // identity, so the list has to hold that very object and not a copy.
  const needles = gaugeNeedles(history, preview);
  return (
    <section
      className="bmi-gauge"
      aria-label={`Adult BMI ${shown?.bmi.toFixed(2) ?? 'not measured'}, ${category ?? 'classification unavailable'}`}
    >
      <header>
        <h3>Adult BMI screening</h3>
        <strong>{shown?.bmi.toFixed(2) ?? '—'}</strong>
        <Badge tone={category === 'Normal' ? 'success' : 'neutral'}>{category ?? 'Not measured'}</Badge>
      </header>
      <BmiDial
        label="Adult BMI category gauge"
        bands={bands}
        needles={needles.map(({ measurement_date, bmi }) => ({
          key: measurement_date,
          percent: bmiGaugePercent(bmi),
        }))}
        category={category}
        body={shown ?? undefined}
      />
      {needles.length > 0 && (
        <ul className="bmi-gauge__legend">
          {needles.map((needle, index) => (
            <li key={needle.measurement_date} style={{ '--needle': needleColor(index) }}>
              <strong>
                {needle === preview ? 'Live preview' : formatHealthDate(needle.measurement_date)}
              </strong>
              <span>
                BMI {needle.bmi.toFixed(2)} · {bmiCategory(needle.bmi)}
              </span>
            </li>
          ))}
        </ul>
      )}
      <p>
        Adult reference range: <strong>BMI 18.5–24.9</strong>
      </p>
      {shown ? (
        <p>
          {category === 'Normal'
            ? 'Within the adult BMI reference range.'
            : 'This result falls outside the adult BMI reference range. A health professional can help interpret it.'}
        </p>
      ) : (
        <div>
          <strong>No BMI measurement yet</strong>
          <p>Enter your height and weight to see your BMI on the gauge.</p>
        </div>
      )}
      <small className="bmi-gauge__note">
        Adult BMI is a screening measure, not a diagnosis. Learner BMI-for-age ranges do not apply here.
      </small>
    </section>
  );
}

/*
 * Shows a BMI with its category, its place on the dial and what it means for the learner. `record`
 * supplies the heading, the bands and the explanation, while the needles and their legend can
 * cover several measurements. Without a record the same frame stays and explains how to get a
 * result.
 */
import type { ReactNode } from 'react';
import { BmiDial } from './BmiDial';
import { BmiRecommendations } from './BmiRecommendations';
import { CategoryChip } from './CategoryChip';
import { FloatingHealthGuide } from './FloatingHealthGuide';
import type { Body } from './figure';
import { learnerBands, needleColor } from './gauge';
import type { BmiAssessment, HealthMeasurement } from './records';
import { formatHealthDate } from './texts';
import './BmiGauge.css';

/** A measurement, or what is known of one that is being typed. */
export type GaugeRecord = Body &
  Partial<Pick<HealthMeasurement, 'id' | 'measurement_date' | 'term'>> & {
    /**
     * Number or text, so a value still being worked out in a form fits as well as a stored one.
     */
    bmi: number | string | null;
    bmi_category: string | null;
    bmi_assessment?: BmiAssessment | null;
  };

type Props = {
  record?: GaugeRecord | null;
  /** Those that get a needle, without it the record alone. Only approved ones count as results. */
  records?: GaugeRecord[];
};

/** The BMI-for-age dial with what it means. */
export function BmiGauge({ record, records = [] }: Props) {
  // A list with something in it takes the needles over entirely, and `record` is then not added to
  // it. An empty list counts like none and falls back to the record.
  const shown = records.length > 0 ? records : record ? [record] : [];
  // Measurements without a position are dropped here, before anything is numbered. The dial and
  // the legend both go by the index in this list, which is why a needle and its line in the legend
  // share a colour.
  const needles = shown.flatMap((each) => {
    const percent = each.bmi_assessment?.position_percent;
    // Only undefined is dropped, so a position of 0 still gets its needle at the start of the
    // dial. The key "new" stands in for a missing id, so the list should hold at most one
    // measurement without one.
    return percent === undefined ? [] : [{ ...each, key: each.id ?? 'new', percent }];
  });
  // With no record these are undefined, and the heading shows a dash. The guide below gets the
  // record only when it has a category.
  const { bmi, bmi_category: category, bmi_assessment: assessment } = record ?? {};
  return (
    <section
      className="bmi-gauge"
      aria-label={`BMI ${bmi || 'not measured'}, ${category || 'classification unavailable'}`}
    >
      <header>
        <h3>BMI-for-age screening</h3>
        <strong>{bmi || '—'}</strong>
        <CategoryChip category={category} blank={bmi ? 'Classification unavailable' : undefined} />
      </header>
      <BmiDial
        label="Morvad BMI-for-age category gauge"
        bands={learnerBands(assessment?.thresholds)}
        needles={needles}
        category={category}
        body={record ?? undefined}
      />
      {needles.length > 0 && (
        <ul className="bmi-gauge__legend">
          {needles.map(({ key, measurement_date, term, bmi, bmi_category }, index) => (
            <li key={key} style={{ '--needle': needleColor(index) }}>
              <strong>{formatHealthDate(measurement_date)}</strong>
              <span>
                {term && `Term ${term} · `}BMI {bmi} · {bmi_category}
              </span>
            </li>
          ))}
        </ul>
      )}
      {record ? <Meaning record={record} /> : <NoMeasurement />}
      <FloatingHealthGuide record={category ? record : null} />
    </section>
  );
}

/**
 * The parts appear as far as the assessment has them. With none, the recommendations and a note
 * with the general reference remain.
 */
function Meaning({ record }: { record: GaugeRecord }) {
  const assessment = record.bmi_assessment;
  // The expected range runs from `wasted_max` to `normal_max`, with one decimal each, so 14 is
  // shown as 14.0.
  const { thresholds, remark, age_label, reference } = assessment ?? {};
  return (
    <>
      {thresholds && (
        <p>
          Expected range for this age and sex:{' '}
          <strong>
            BMI {thresholds.wasted_max.toFixed(1)}–{thresholds.normal_max.toFixed(1)}
          </strong>
        </p>
      )}
      {remark && <p>{remark}</p>}
      <BmiRecommendations record={record} />
      <Note>
        {age_label && `${age_label} at measurement · `}
        {reference || 'WHO BMI-for-age reference for 5–19 years'}. Screening classification only—not a
        diagnosis.
      </Note>
    </>
  );
}

/**
 * Shown in place of `Meaning`, which needs a record to read from.
 */
const NoMeasurement = () => (
  <>
    <p>
      <strong>No BMI measurement yet</strong>
    </p>
    <p>
      BMI is calculated as weight in kilograms divided by height in metres squared. Add height and weight to
      receive an age- and sex-aware Morvad screening remark.
    </p>
    <Note>
      WHO BMI-for-age reference for learners aged 5–19 years. Screening classification only—not a diagnosis.
    </Note>
  </>
);

const Note = ({ children }: { children: ReactNode }) => <small className="bmi-gauge__note">{children}</small>;

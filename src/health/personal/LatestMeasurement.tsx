/*
 * Shows the learner's latest measurement as four tiles, and below them a sentence on growth when
 * there is some to report. The tiles read latest alone, while the growth is worked out from the
 * history, so either can be missing without the other. Without a measurement the tiles remain and
 * show placeholders.
 */
import { CalendarCheck, Ruler, Scale, Sprout, UserRound } from 'lucide-react';
import { MetricTile } from '@/app/ui/MetricTile';
import type { PersonalHealthData } from '../records';
import { formatHealthDate } from '../texts';
import { growthOf } from './growth';

export function LatestMeasurement({ latest, history }: Pick<PersonalHealthData, 'latest' | 'history'>) {
  // Also called without a measurement, and the last tile shows whatever comes back for undefined.
  const date = formatHealthDate(latest?.measurement_date);
  const measured = latest ? `Measured ${date}` : 'No measurement';
  // Null hides the sentence. From 150.2 cm to 152.6 cm it reports 2.4 cm; a gain of 0.3 cm is
  // under the threshold of 0.5 and gives null.
  const growth = growthOf(history);
  return (
    <section className="personal-health__latest" aria-label="Latest personal health measurement">
      <div className="personal-health__tiles">
        <MetricTile
          icon={Ruler}
          label="Height"
          value={latest ? `${latest.height_cm} cm` : '—'}
          hint={measured}
        />
        <MetricTile
          icon={Scale}
          label="Weight"
          value={latest ? `${latest.weight_kg} kg` : '—'}
          hint={measured}
        />
        <MetricTile
          icon={UserRound}
          label="BMI"
          value={latest?.bmi ?? '—'}
          hint={latest ? latest.bmi_category : 'Not measured'}
        />
        <MetricTile
          icon={CalendarCheck}
          label="Last measured"
          value={date}
          hint={latest ? `Term ${latest.term}` : 'Add height and weight'}
        />
      </div>
      {growth && (
        <p className="personal-health__growth">
          <Sprout size={18} aria-hidden />
          You have grown {growth.centimetres} cm since {formatHealthDate(growth.since)}.
        </p>
      )}
    </section>
  );
}

/*
 * Turns the recommendations of a BMI assessment into a list with icons, under a heading that names
 * the category, and links the source when one is given. It holds no state: everything comes from
 * the record, and nothing is drawn when that leaves the list empty.
 */
import { Activity, Calendar, CircleCheck, Heart, Info, LifeBuoy, type LucideIcon } from 'lucide-react';
import type { BmiAssessment } from './records';
import './BmiRecommendations.css';

/**
 * Keys are the icon names that recommendations carry. A name without an entry still gets a check
 * mark where it is looked up.
 */
const recommendationIcons: Record<string, LucideIcon> = {
  measure: Activity,
  heart: Heart,
  meal: LifeBuoy,
  calendar: Calendar,
  nurse: Info,
  activity: Activity,
};

type Props = {
  record: { bmi_category: string | null; bmi_assessment?: BmiAssessment | null } | null | undefined;
};

/** What helps after a result. */
export function BmiRecommendations({ record }: Props) {
  // The empty object covers a missing record and a null assessment alike, so both end in the empty
  // list that the next check turns away.
  const { recommendations = [], source_url } = record?.bmi_assessment ?? {};
  if (recommendations.length === 0) return null;
  return (
    <section className="bmi-recommendations" aria-label="BMI screening recommendations">
      <header>
        <Heart size={18} aria-hidden />
        <div>
          <h4>What to do next</h4>
          <small>Supportive screening guidance for {record?.bmi_category}</small>
        </div>
        <span>
          <Info size={15} aria-hidden /> Not a diagnosis
        </span>
      </header>
      <ul>
        {recommendations.map(({ icon, title, detail }) => {
          const Icon = recommendationIcons[icon] ?? CircleCheck;
          return (
            <li key={title}>
              <Icon size={18} aria-hidden />
              <div>
                <strong>{title}</strong>
                <p>{detail}</p>
              </div>
            </li>
          );
        })}
      </ul>
      {source_url && (
        <a href={source_url} target="_blank" rel="noreferrer">
          WHO BMI-for-age reference for learners aged 5–19 years
        </a>
      )}
    </section>
  );
}

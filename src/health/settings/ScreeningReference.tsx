/*
 * Shows a fixed text about the screening reference, with links to related pages. It takes no props
 * and keeps no state, so nothing typed or saved in the settings changes it.
 */
import { Card } from '@/app/ui/Card';
import { RelatedPages } from '../RelatedPages';

/**
 * Handed to RelatedPages apart from the internal pages, as it holds a full address instead of a
 * route.
 */
const reference = {
  url: 'https://www.who.int/tools/growth-reference-data-for-5to19years/indicators/bmi-for-age',
  label: 'WHO BMI-for-age reference',
};

/**
 * Built once outside the component, so the list is the same object in each render.
 */
const pages = [
  { to: '/health/statistics', label: 'Scoped statistics', feature: 'health_stats' },
  { to: '/data-quality', label: 'Data quality', feature: 'statistics' },
  { to: '/data-freshness', label: 'Data freshness', feature: 'staff_only' },
];

/** By what measurements are judged, and where to see what came of it. */
export function ScreeningReference() {
  return (
    <Card eyebrow="Analysis governance" title="WHO screening reference">
      <p>
        BMI categories use the learner’s sex and age at the measurement date against the WHO 5–19 year
        reference. A prediction model is not configured; health personnel make the review decision.
      </p>
      <nav className="screening-reference__links" aria-label="Related to screening">
        <RelatedPages pages={pages} reference={reference} />
      </nav>
    </Card>
  );
}

/*
 * Heads the drill-down dialog with an explanation of the pressed figure, chosen by the kind of
 * drilldown. Checks and metrics get a single Summary block, whereas sections and section groups
 * add a row of tiles for their parts. The numbers come from the drilldown itself; the separate
 * findings count only decides the sentence under a metric. Tiles here get no onOpen, so they are
 * plain boxes and do not lead further down.
 */
import type { ReactNode } from 'react';
import { counted, grouped } from '@/app/ui/counted';
import type { Drilldown } from './drilldown';
import { QualityTile } from './QualityTile';
import { dataQualityStatusLabel } from './statuses';
import { percent } from './texts';

type SummaryProps = {
  /**
   * Already formatted text, so that each case can decide whether its figure is a percentage or a
   * plain count.
   */
  figure: string;
  unit: string;
  eyebrow: string;
  title: string;
  children: ReactNode;
};

const Summary = ({ figure, unit, eyebrow, title, children }: SummaryProps) => (
  <div className="drilldown-summary">
    <p className="drilldown-summary__figure">
      <strong>{figure}</strong>
      <span>{unit}</span>
    </p>
    <div>
      <p className="eyebrow">{eyebrow}</p>
      <h3>{title}</h3>
      <p>{children}</p>
    </div>
  </div>
);

/**
 * Asks only for the two counts, so a section, one of its components and the base of a section
 * group can all be passed whole. A missing count reads as zero: { present: 60 } gives "60 of 0".
 */
const shareOf = ({ present = 0, expected = 0 }: { present?: number; expected?: number }) =>
  `${grouped(present)} of ${grouped(expected)}`;

/** What the figure says that was pressed; a review queue speaks for itself. */
export function DrilldownSummary({ drilldown, findings }: { drilldown: Drilldown; findings: number }) {
  // Every kind is handled by its own case and there is no default, so a newly added kind needs a
  // case here before it can show a summary.
  switch (drilldown.kind) {
    case 'group':
      return null;
    // The missing count is taken as the check reports it and is not worked out from expected and
    // present, unlike in the section case.
    case 'check': {
      const { score, status, present, expected, missing } = drilldown.check;
      return (
        <Summary
          figure={percent(score)}
          unit={dataQualityStatusLabel(status)}
          eyebrow="Scope validation"
          title={`${grouped(present)} verified of ${grouped(expected)} expected`}
        >
          {missing > 0
            ? `${grouped(missing)} required values need review.`
            : 'Every required value in this scope is present.'}
        </Summary>
      );
    }
    // The count and the findings are independent numbers. The verified metric, for example, may
    // count 120 fields while selecting no findings, and then 120 is shown above the sentence that
    // no record-level findings exist.
    case 'metric':
      return (
        <Summary
          figure={grouped(drilldown.count)}
          unit="Records"
          eyebrow="Authorized drill-down"
          title={drilldown.label}
        >
          {findings > 0
            ? `${grouped(findings)} actionable findings are available below.`
            : 'No active record-level findings exist for this status.'}
        </Summary>
      );
    case 'section': {
      // The defaults keep the subtraction in the title numeric. With 80 expected and 60 present it
      // reports 20 evidence points missing; with neither given it reports 0 instead of NaN.
      const { score, expected = 0, present = 0, components = [] } = drilldown.section;
      return (
        <>
          <Summary
            figure={percent(score)}
            unit={shareOf({ present, expected })}
            eyebrow="Why this is not 100%"
            title={`${counted(expected - present, 'evidence point')} missing`}
          >
            The learner and gender rows cover profiles and attendance. The total also validates section setup,
            teaching loads, and class programs.
          </Summary>
          <div className="quality-tiles">
            {components.map((part) => (
              <QualityTile key={part.key} label={part.label} status={part.status} score={part.score}>
                <span>
                  {shareOf(part)} present ·{' '}
                  {part.missing > 0 ? `${grouped(part.missing)} missing` : 'Complete'}
                </span>
              </QualityTile>
            ))}
          </div>
        </>
      );
    }
    // The large figure is the score of the base section, not an average worked out from the tiles.
    // Each subsection then shows its own score, and one without a status is drawn as incomplete.
    case 'section-group': {
      const { base, sections } = drilldown;
      return (
        <>
          <Summary
            figure={percent(base.score)}
            unit={shareOf(base)}
            eyebrow="Section and subsections"
            title={counted(sections.length, 'authorized subsection')}
          >
            This combined view preserves the base section while showing the evidence status of every
            subsection.
          </Summary>
          <div className="quality-tiles">
            {sections.map((section) => (
              <QualityTile
                key={section.section_id}
                label={section.name}
                status={section.status ?? 'incomplete'}
                score={section.score}
              >
                <span>{shareOf(section)} evidence points</span>
              </QualityTile>
            ))}
          </div>
        </>
      );
    }
  }
}

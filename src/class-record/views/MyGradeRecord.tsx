/*
 * Shows one learner's grades in a subject as a row of tiles, one per period and one for the final
 * grade. Each period's value comes from releasedGrade, while isFinalFor decides separately how it
 * is drawn, so a provisional grade can be visible without looking final. Where no grade may be
 * shown, the notYetFinal text takes its place. A record without a learner gives an empty-state
 * panel instead.
 */
import { Card } from '@/app/ui/Card';
import { MetricTile } from '@/app/ui/MetricTile';
import { StatePanel } from '@/app/ui/StatePanel';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, Grade } from '../types';
import { isFinalFor, isShownEarly, notYetFinal, releasedGrade } from './shownGrades';
import '@/papers/gradeBands.css';
import './gradeTables.css';

/** Only a grade is as large as one, and only a final one as bold. */
function gradeText(grade: Grade | string, isFinal = true) {
  // This check comes first because the placeholder is text too and would otherwise be drawn as a
  // grade, above all in the final tile, where isFinal keeps its default of true.
  if (grade === notYetFinal) return <span className="open-grade my-grades__not-yet">{grade}</span>;
  return isFinal ? grade : <span className="open-grade">{grade}</span>;
}

/** The signed-in learner's own grades in one subject. */
export function MyGradeRecord({ record }: { record: ClassRecord }) {
  // A learner's reply holds nobody else.
  const learner = record.students[0];
  if (!learner) {
    return (
      <StatePanel
        type="empty"
        compact
        title="No grade record is available"
        message="Your enrolled subject record has not been linked yet."
      />
    );
  }
  const periods = periodsOf(record);
  // One period shown early is enough to change the sentence above the tiles, even when the others
  // are final.
  return (
    <Card eyebrow="My grade record" title={record.load.subject?.name}>
      <p>
        {periods.some((period) => isShownEarly(record, period))
          ? 'Your teacher has released provisional grades. Unfinalized values may still change.'
          : 'Only finalized term grades are released to your account.'}
      </p>
      <div className="my-grades">
        {periods.map((period) => (
          <MetricTile
            key={period}
            label={`Term ${period}`}
            value={gradeText(releasedGrade(record, learner, period), isFinalFor(learner, record, period))}
          />
        ))}
        <MetricTile
          label="Final grade"
          value={gradeText(learner.final_grade ?? notYetFinal)}
          hint={learner.final_remarks || 'Awaiting finalized grades'}
        />
      </div>
    </Card>
  );
}

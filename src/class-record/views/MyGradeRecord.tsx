import { Card } from '@/app/ui/Card';
import { MetricTile } from '@/app/ui/MetricTile';
import { StatePanel } from '@/app/ui/StatePanel';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord } from '../types';
import { releasedGrade } from './shownGrades';
import './gradeTables.css';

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
  return (
    <Card eyebrow="My grade record" title={record.load.subject?.name}>
      <p>
        {record.show_partial_grades || record.has_provisional_grades
          ? 'Your teacher has released provisional grades. Unfinalized values may still change.'
          : 'Only finalized term grades are released to your account.'}
      </p>
      <div className="my-grades">
        {periodsOf(record).map((period) => (
          <MetricTile key={period} label={`Term ${period}`} value={releasedGrade(record, learner, period)} />
        ))}
        <MetricTile
          label="Final grade"
          value={learner.final_grade ?? 'Not yet final'}
          hint={learner.final_remarks || 'Awaiting finalized grades'}
        />
      </div>
    </Card>
  );
}

/*
 * Shows how complete the student profiles are, based on the single check with the key
 * learner_records. Without that check the card is left out entirely.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { ProgressBar } from '@/app/ui/ProgressBar';
import type { DataQualityReport } from '../dataQuality';
import { completeness } from '../qualityByGrade';
import type { OpenDrilldown } from './drilldown';
import { percent } from './texts';

type Props = { report: DataQualityReport; onOpen: OpenDrilldown };

export function ProfileCompletion({ report: { checks = [], issues = [] }, onOpen }: Props) {
  const check = checks.find(({ key }) => key === 'learner_records');
  if (!check) return null;
  // Computed from the two counts printed below, not read from the check's own score, so the
  // percentage, the bar and the "x of y" sentence rest on the same numbers.
  const rate = completeness(check.present, check.expected);
  // Counts findings whose category equals the check's key, so findings from other checks do not
  // add to it.
  const learners = issues.filter(({ category }) => category === check.key).length;
  return (
    <Card className="quality-profiles" label="Student profile completion">
      <p className="eyebrow">Student profile completion</p>
      <p className="quality-profiles__rate">
        <strong>{percent(rate)}</strong> complete
      </p>
      <ProgressBar graded value={rate} label="Complete student profiles" />
      <p>
        {grouped(check.present)} of {grouped(check.expected)} required details recorded across 11 core fields
        and Term 1–3 health records.{' '}
        <strong>
          {grouped(learners)} {learners === 1 ? 'student' : 'students'} need attention.
        </strong>
      </p>
      <Button data-print="hide" onClick={() => onOpen({ kind: 'check', check })}>
        View incomplete profiles
      </Button>
    </Card>
  );
}

/*
 * Shows one attendance finding as a card with its status, the facts behind it and a way to the
 * days concerned. Details and explainability may both be missing, so most facts have a fallback.
 * Each button hands a date to onDay, and the caller decides what opens.
 */
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import type { DataQualityFinding } from '@/support/api';
import { evidenceStrength, findingDate } from './findings';
import { formatDateTime, labelFromKey } from './texts';

type Props = {
  finding: DataQualityFinding;
  /**
   * Used when the finding itself names no section, or an empty one.
   */
  sectionName?: string | null;
  onDay: (date: string) => void;
};

export function AttendanceFindingCard({ finding, sectionName, onDay }: Props) {
  const { details, explainability } = finding;
  // Missing details count as no absences, and the block of dates is then left out.
  const absences = details?.absence_dates ?? [];
  // With a date, the card ends in a main button for that day. Without one, the buttons of the
  // absences are the way on, and the link to the data-quality page appears only when there are
  // none of these either.
  const date = findingDate(finding);
  // Both counts must be there for the first form. The test is against undefined so that a zero
  // still counts: 0 recorded and 20 expected give "0 of 20 expected days". Otherwise the number of
  // records is shown, taken as 1 when the finding gives none.
  const coverage =
    details?.expected_days !== undefined && details.recorded_days !== undefined
      ? `${details.recorded_days} of ${details.expected_days} expected days`
      : counted(finding.records ?? 1, 'contributing record');
  return (
    <article className="profile-tab__block">
      <h3>
        {finding.title} <Badge tone="warning">{labelFromKey(finding.status)}</Badge>
      </h3>
      <p>{finding.explanation}</p>
      <FactList
        facts={[
          ['Affected section', finding.section_name || sectionName],
          ['Evidence coverage', coverage],
          ['Last updated', formatDateTime(details?.latest_at || explainability?.as_of)],
          ['Confidence / completeness', evidenceStrength(finding)],
          ['Who can act?', explainability?.authorized_roles?.join(' · ') || 'Authorized attendance staff'],
          [
            'Recommended action',
            explainability?.recommended_action || 'Review and correct the attendance source record.',
          ],
        ]}
      />
      {absences.length > 0 && (
        <>
          <p>Dates recorded absent</p>
          <div className="profile-tab__dates">
            {absences.map((absence) => (
              <Button key={absence} size="sm" onClick={() => onDay(absence)}>
                {dateLabel(absence)}
              </Button>
            ))}
          </div>
        </>
      )}
      {date ? (
        <Button variant="primary" onClick={() => onDay(date)}>
          Review {dateLabel(date)}
        </Button>
      ) : (
        absences.length === 0 && <Link to="/data-quality">Review finding</Link>
      )}
    </article>
  );
}

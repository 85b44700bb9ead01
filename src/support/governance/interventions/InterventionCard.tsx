/*
 * Shows one recorded intervention as a card with its status, target date, action and follow-up. It
 * changes nothing itself; the button only calls onUpdate.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { titleCaseText } from '@/directory/recordRules';
import { evidenceList } from './interventionForm';
import type { InterventionRecord, InterventionStatus } from './records';

/**
 * The card casts a record's status to InterventionStatus for this lookup, so the compiler does not
 * notice a status outside these four. Such a one gets undefined as its tone, while its text still
 * appears on the badge.
 */
const tones = { open: 'warning', in_progress: 'info', completed: 'success', cancelled: 'neutral' } as const;

type Props = { intervention: InterventionRecord; onUpdate: () => void };

export function InterventionCard({ intervention, onUpdate }: Props) {
  // The facts below use ||, so an empty string gets the fallback text just as null does. The
  // evidence passes through evidenceList because it may arrive as a list, as JSON text or as null:
  // '["a","b"]' is shown as 'a · b'.
  const { status, target_date, finding_title, action_taken, evidence_used } = intervention;
  return (
    <Card className="report-case" label={finding_title}>
      <p className="report-case__state">
        <Badge tone={tones[status as InterventionStatus]}>{titleCaseText(status)}</Badge>
        Target {dateLabel(target_date)}
      </p>
      <h2>{finding_title}</h2>
      <p>{action_taken}</p>
      <FactList
        facts={[
          ['Assigned person', intervention.assigned_name || 'Unassigned'],
          ['Supporting notes', intervention.supporting_notes || 'None'],
          ['Follow-up result', intervention.follow_up_result || 'Awaiting follow-up'],
          ['Evidence used', evidenceList(evidence_used).join(' · ')],
        ]}
      />
      <div className="report-case__actions" data-print="hide">
        <Button onClick={onUpdate}>Update action</Button>
      </div>
    </Card>
  );
}

/*
 * Shows one conflict between records, with the origins side by side where the report has them in
 * detail and a pointer to the source otherwise. The last decision, if there is one, appears below
 * with its reason. The card changes nothing itself: its button calls onOpen, and the caller
 * decides what opens.
 */
import { momentText } from '@/app/dates/clock';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { titleCaseText } from '@/directory/recordRules';
import type { ReconciliationCase, SourceScheduleRecord } from './records';
import { meetingText, sourceRecordLabel } from './sourceRecords';

type Props = { conflict: ReconciliationCase; canDecide: boolean; onOpen: () => void };

export function CaseCard({ conflict, canDecide, onOpen }: Props) {
  // The field named case is a reserved word and can't be a variable, hence last. Its presence
  // turns the badge from warning to success and adds the earlier decision and reason.
  const { status, title, explanation, records, records_detail = [], explainability, case: last } = conflict;
  // The button works only if the reader may decide and there are records to compare. Its label
  // tests the permission first, so a reader without it sees "View only" even where the detail
  // exists.
  const hasDetail = records_detail.length > 0;
  return (
    <Card className="report-case" label={title}>
      <p className="report-case__state">
        <Badge tone={last ? 'success' : 'warning'}>{titleCaseText(status)}</Badge>
        {records} contributing records
      </p>
      <h2>{title}</h2>
      <p>{explanation}</p>
      {hasDetail ? (
        <div className="reconciliation-origins">
          {records_detail.map((record, index) => (
            <Origin key={record.id} record={record} number={index + 1} />
          ))}
        </div>
      ) : (
        <div>
          <p>Source comparison is available in the linked record workflow.</p>
          <small>{explainability?.source}</small>
        </div>
      )}
      {last && (
        <p>
          <strong>{titleCaseText(last.decision)}</strong> {last.reason}
        </p>
      )}
      <div className="report-case__actions" data-print="hide">
        <Button
          variant={canDecide && hasDetail ? 'primary' : undefined}
          disabled={!canDecide || !hasDetail}
          onClick={onOpen}
        >
          {!canDecide ? 'View only' : hasDetail ? 'Reconcile records' : 'Open source workflow'}
        </Button>
      </div>
    </Card>
  );
}

/**
 * The number is the record's place in the list, counted from 1, while the schedule's own id stands
 * beside it. A record without a source_program is presented as native.
 */
function Origin({ record, number }: { record: SourceScheduleRecord; number: number }) {
  const { id, source_program, updated_at } = record;
  return (
    <div>
      <small>
        Origin {number} · Schedule #{id}
      </small>
      <strong>{sourceRecordLabel(record)}</strong>
      <span>{meetingText(record)}</span>
      <small>
        {source_program || 'Native Nimbra record'} · updated {updated_at ? momentText(updated_at) : 'unknown'}
      </small>
    </div>
  );
}

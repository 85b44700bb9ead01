import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import type { RequestScope } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLearnerHealth } from './api';
import { HealthMeasurementDialog, type MeasurementStart } from './HealthMeasurementDialog';
import type { LearnerHealthBundle } from './records';
import { type TermRecord, termRecords } from './termRecords';
import { formatHealthDate } from './texts';
import './TermHealthRecords.css';

type Props = RequestScope & { studentId: number };

/** Whether the learner was measured in each term. Not everyone who edits a learner's record may know. */
export function TermHealthRecords(props: Props) {
  return useWorkspace().access.canViewHealth && <Records {...props} />;
}

function Records({ studentId, school_id, school_year_id }: Props) {
  const scope = { school_id, school_year_id };
  const { data, error, loading, reload } = useLoad(
    (signal) => getLearnerHealth(studentId, { scope, signal }),
    [studentId, school_id, school_year_id],
    { fallback: 'Health records could not be loaded.' },
  );
  const [edited, setEdited] = useState<MeasurementStart | null>(null);
  return (
    <section className="term-health">
      <h3>Term health records</h3>
      <p>Add or update the dated health measurement for each term.</p>
      {error ? (
        <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />
      ) : data ? (
        <Terms bundle={data} onEdit={setEdited} />
      ) : (
        <p role="status">Loading health records…</p>
      )}
      {edited && data && (
        <HealthMeasurementDialog
          open
          record={edited}
          data={{ permissions: data.permissions, student_options: [data.student] }}
          scope={scope}
          onClose={() => setEdited(null)}
          onSaved={reload}
        />
      )}
    </section>
  );
}

type TermsProps = { bundle: LearnerHealthBundle; onEdit: (record: MeasurementStart) => void };

function Terms({ bundle, onEdit }: TermsProps) {
  const { student, permissions } = bundle;
  const begin = ({ record, newDate }: TermRecord) =>
    onEdit(record ?? { student_id: student.id, section_id: student.section_id, measurement_date: newDate });
  return (
    <ul>
      {termRecords(bundle, manilaDate()).map((entry) => {
        const { term, record, awaitsReview, hasStarted } = entry;
        const state = record ? 'Health record added' : awaitsReview ? 'Awaiting review' : 'No record';
        return (
          <li key={term}>
            <strong>Term {term}</strong>
            <span>{state}</span>
            <small>{record ? formatHealthDate(record.measurement_date) : 'No date'}</small>
            {permissions.can_edit_scoped && (
              <Button
                size="sm"
                aria-label={`${actionOn(entry)}, Term ${term}`}
                title={hasStarted ? undefined : 'This term has not started yet.'}
                disabled={!record && !hasStarted}
                onClick={() => begin(entry)}
              >
                {actionOn(entry)}
              </Button>
            )}
          </li>
        );
      })}
    </ul>
  );
}

function actionOn({ record, hasStarted }: TermRecord): string {
  if (record) return 'Edit record';
  return hasStarted ? 'Add record' : 'Not started';
}

import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLearnerHealth } from '@/health/api';
import { HealthMeasurementDialog, type MeasurementStart } from '@/health/HealthMeasurementDialog';
import type { LearnerHealthBundle } from '@/health/records';
import { termRecords } from '@/health/termRecords';
import { formatHealthDate } from '@/health/texts';
import { useHealthScope } from '@/health/useHealthScope';
import { ProfilePanel } from '../ProfilePanel';
import type { OwnProfile } from '../records';
import { termButton } from './termButton';
import './HealthPanels.css';

type Props = { profile: Pick<OwnProfile, 'student_id'> };

/** Whether the learner was measured in each term, and the way to do it. */
export function LearnerHealthPanel({ profile: { student_id } }: Props) {
  const { params: scope } = useHealthScope();
  const { data, error, loading, reload } = useLoad(
    (signal) => getLearnerHealth(student_id ?? 0, { scope, signal }),
    [student_id, scope.school_id, scope.school_year_id],
    { fallback: 'Your health records could not be loaded.', enabled: student_id !== null },
  );
  const [edited, setEdited] = useState<MeasurementStart | null>(null);
  return (
    <ProfilePanel
      eyebrow="My private health screening"
      title="Health records"
      text="Add the dated height and weight measurement required for each school term."
      link={['Open full health record', '/health']}
    >
      {error && <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />}
      {!data && !error && <StatePanel compact title="Loading health records" />}
      {data && <Terms bundle={data} onEdit={setEdited} />}
      {data && edited && (
        <HealthMeasurementDialog
          key={edited.id ?? `new-${edited.measurement_date}`}
          open
          record={edited}
          data={{ permissions: data.permissions, student_options: [data.student] }}
          scope={scope}
          onClose={() => setEdited(null)}
          onSaved={reload}
        />
      )}
    </ProfilePanel>
  );
}

type TermsProps = { bundle: LearnerHealthBundle; onEdit: (record: MeasurementStart) => void };

function Terms({ bundle, onEdit }: TermsProps) {
  const { student, permissions } = bundle;
  return (
    <ul className="term-cards">
      {termRecords(bundle, manilaDate()).map((entry) => {
        const { term, record, awaitsReview, newDate } = entry;
        const button = termButton(entry, permissions);
        return (
          <li key={term}>
            <strong>Term {term}</strong>
            <span>{record ? 'Health record added' : awaitsReview ? 'Awaiting review' : 'No record'}</span>
            <small>{record ? formatHealthDate(record.measurement_date) : 'No date'}</small>
            {button && (
              <Button
                size="sm"
                aria-label={`${button.label}, Term ${term}`}
                title={button.hint}
                disabled={button.hint !== undefined}
                onClick={() =>
                  onEdit(
                    record ?? {
                      student_id: student.id,
                      section_id: student.section_id,
                      measurement_date: newDate,
                    },
                  )
                }
              >
                {button.label}
              </Button>
            )}
          </li>
        );
      })}
    </ul>
  );
}

/*
 * Loads the learner's own health records and shows the measurements by school term. The school and
 * school year of the scope are dependencies of the load, so a change of either reads the records
 * again, and the same scope goes on to TermMeasurements. After a save there, reload fetches the
 * records anew. Error and records are tested apart, so both can be on screen together.
 */
import { useLoad } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLearnerHealth } from '@/health/api';
import { TermMeasurements } from '@/health/TermMeasurements';
import { useHealthScope } from '@/health/useHealthScope';
import { ProfilePanel } from '../ProfilePanel';
import type { OwnProfile } from '../records';

type Props = { profile: Pick<OwnProfile, 'student_id'> };

export function LearnerHealthPanel({ profile: { student_id } }: Props) {
  const scope = useHealthScope();
  // The 0 just satisfies the parameter's type: with a student_id of null the load is not enabled.
  const { data, error, loading, reload } = useLoad(
    (signal) => getLearnerHealth(student_id ?? 0, { scope, signal }),
    [student_id, scope.school_id, scope.school_year_id],
    { fallback: 'Your health records could not be loaded.', enabled: student_id !== null },
  );
  return (
    <ProfilePanel
      eyebrow="My private health screening"
      title="Health records"
      text="Add the dated height and weight measurement required for each school term."
      link={['Open full health record', '/health']}
    >
      {error && <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />}
      {!data && !error && <StatePanel compact title="Loading health records" />}
      {data && <TermMeasurements bundle={data} scope={scope} onSaved={reload} />}
    </ProfilePanel>
  );
}

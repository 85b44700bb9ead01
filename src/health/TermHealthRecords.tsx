/*
 * Loads the health bundle of one learner and shows an error with a retry, the terms, or a loading
 * text, in that order of precedence. A save in the terms calls the same `reload` as the retry.
 */
import type { RequestScope } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLearnerHealth } from './api';
import { TermMeasurements } from './TermMeasurements';

type Props = RequestScope & { studentId: number };

/** For the form of a learner's record. Not everyone who edits it may know about the learner's health. */
export function TermHealthRecords(props: Props) {
  // The check stands outside of `Records` because a hook can't be called conditionally: without
  // the right, `Records` is not rendered and nothing is requested.
  return useWorkspace().access.canViewHealth && <Records {...props} />;
}

function Records({ studentId, school_id, school_year_id }: Props) {
  const scope = { school_id, school_year_id };
  // The plain ids are listed, not `scope`, which is a new object at each render.
  const { data, error, loading, reload } = useLoad(
    (signal) => getLearnerHealth(studentId, { scope, signal }),
    [studentId, school_id, school_year_id],
    { fallback: 'Health records could not be loaded.' },
  );
  return (
    <section className="term-health">
      <h3>Term health records</h3>
      <p>Add or update the dated health measurement for each term.</p>
      {error ? (
        <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />
      ) : data ? (
        <TermMeasurements bundle={data} scope={scope} onSaved={reload} />
      ) : (
        <p role="status">Loading health records…</p>
      )}
    </section>
  );
}

/*
 * Loads one learner's health record for a school year and shows it in a modal, with a loading or
 * error panel in place of the history until there is data without an error. Changes made in the
 * history reload the data and are passed on to the caller. The same reload also runs on the
 * 'nimbra:health-changed' event, on retry and when the history reports a doubt.
 */
import { useEffect } from 'react';
import { listen } from '@/app/events';
import type { RequestScope } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLearnerHealth } from '../api';
import type { HealthMeasurement, HealthStudentOption } from '../records';
import { HealthHistory } from './HealthHistory';

type Student = Pick<HealthStudentOption, 'id' | 'name' | 'section_id'>;

type Props = {
  /** The dialog is open while there is one. */
  student: Student | null;
  scope: RequestScope;
  onClose: () => void;
  /**
   * The record arrives with the section_id of the student given here, whatever the loaded record
   * held.
   */
  onEdit: (record: HealthMeasurement) => void;
  /** Called after everything that the dialog has changed. */
  onDeleted: () => void;
};

/** A learner's health record of the year, and what its reviewers do about it. */
export function HealthHistoryDialog({ student, ...props }: Props) {
  // The key makes a new OpenHistory for another student, so nothing loaded for id 31 stays on
  // screen under id 32.
  return student && <OpenHistory key={student.id} student={student} {...props} />;
}

function OpenHistory({ student, scope, onClose, onEdit, onDeleted }: Props & { student: Student }) {
  const { school_id, school_year_id } = scope;
  const { data, error, loading, reload } = useLoad(
    (signal) => getLearnerHealth(student.id, { scope, signal }),
    [student.id, school_id, school_year_id],
    { fallback: 'The learner health history could not be loaded.' },
  );
  useEffect(() => listen('nimbra:health-changed', reload), [reload]);
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Termly learner comparison"
      title={student.name || 'Health history'}
      onClose={onClose}
    >
      {data && !error ? (
        <HealthHistory
          bundle={data}
          scope={scope}
          onEdit={(record) => onEdit({ ...record, section_id: student.section_id })}
          onChanged={() => {
            // Not awaited, so the caller hears of the change while the reload may still be under
            // way.
            void reload();
            onDeleted();
          }}
          onDoubt={reload}
        />
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading health history'}
          message={error}
          onRetry={reload}
          retrying={loading}
        />
      )}
    </ModalDialog>
  );
}

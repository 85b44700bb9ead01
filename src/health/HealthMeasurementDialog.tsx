/*
 * Asks for a learner, a date, height and weight, shows the BMI while they are typed, and saves the
 * result. `formOf` makes the starting values, the save dialog holds the draft and hands it to the
 * fields, and `bodyOf` turns it into the request. A save that is complete finishes at once; one
 * that must be reviewed first replaces the form with a message, and finishes when that is closed.
 * Permissions decide which fields appear.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { announce } from '@/app/events';
import type { RequestScope } from '@/app/http/apiClient';
import { DateField } from '@/app/ui/DateField';
import { MessageModal } from '@/app/ui/MessageModal';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import { saveMeasurement } from './api';
import { ClinicalFields } from './ClinicalFields';
import { HeightFields } from './HeightFields';
import { HeightOverride } from './HeightOverride';
import { LearnerField } from './LearnerField';
import { LiveGauge } from './LiveGauge';
import { bodyOf, formOf, type MeasurementStart } from './measurementForm';
import type { HealthPermissions, HealthStudentOption, TermWindow } from './records';
import './HealthMeasurementDialog.css';

export type { MeasurementStart } from './measurementForm';

type Props = {
  open: boolean;
  /**
   * With a record the learner is fixed and the focus starts at the height; without one it starts
   * at the choice of learner.
   */
  record?: MeasurementStart | null;
  data: {
    permissions: HealthPermissions;
    /** Who may be chosen; `students` where these are missing. */
    student_options?: HealthStudentOption[];
    /**
     * Used only when `student_options` is null or undefined; an empty list there counts as an
     * answer.
     */
    students?: HealthStudentOption[];
    terms?: TermWindow[];
  };
  scope?: RequestScope;
  onClose: () => void;
  /** Called after each save, before `onClose`. */
  onSaved: () => void;
};

/** Records height and weight. Its owner mounts a new one for each record. */
export function HealthMeasurementDialog({ open, ...props }: Props) {
  // Closing unmounts the form, so each opening starts from fresh values and without an old review
  // message.
  return open ? <OpenDialog {...props} /> : null;
}

/**
 * One object for all renders: a default written in the parameter list would be a new one each time
 * and look like a changed scope.
 */
const noScope: RequestScope = {};

function OpenDialog({ record, data, scope = noScope, onClose, onSaved }: Omit<Props, 'open'>) {
  const { permissions, student_options, students = [], terms = [] } = data;
  const learners = student_options ?? students;
  // Worked out once per opening, so a list that reloads behind the form does not replace the
  // values it started from.
  const [begun] = useState(() => formOf(record, learners));
  // The server's message while a saved measurement waits for review, otherwise null.
  const [waiting, setWaiting] = useState<string | null>(null);
  // Learners who measure themselves get no choice of learner, so theirs has to come with the
  // starting values.
  const measuresSelf = permissions.personal_view && permissions.can_self_measure;

  // The list behind the form may show another term.
  const termHint = (date: string) => {
    // Dates as year-month-day sort as text, and both ends belong to the term: 2026-12-28 falls in
    // a term that starts that day. Outside all terms there is no hint.
    const window = terms.find(({ start_date, end_date }) => start_date <= date && date <= end_date);
    return window && `Counts for Term ${window.term}`;
  };

  // Shared by both ways of ending. The owner hears of the save before the close, since closing may
  // unmount this dialog.
  function finish() {
    announce('nimbra:health-changed');
    onSaved();
    onClose();
  }
  if (waiting) {
    return (
      <MessageModal message={waiting} eyebrow="School health" title="Sent for review" onClose={finish} />
    );
  }
  // The draft is kept under the record's id, or under the learner's for a new measurement, so that
  // one unfinished form is not offered for another. The gauge finds the sex through `Number`,
  // because the draft may hold the id as text.
  return (
    <SaveDialog
      size="lg"
      className="measurement-dialog"
      eyebrow={
        permissions.can_self_measure && !permissions.can_edit_scoped
          ? 'Learner self-measurement'
          : 'Authorized health entry'
      }
      title={begun.id ? 'Update measurement' : 'Add measurement'}
      keepAs={begun.id ? `measurement ${begun.id}` : `new measurement of learner ${begun.student_id}`}
      record={begun}
      submitLabel="Save measurement"
      fallback="The health measurement could not be saved."
      save={async (draft, options) => saveMeasurement(bodyOf(draft), options)}
      onSaved={({ waiting }) => (waiting ? setWaiting(waiting) : finish())}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          <div className="measurement-fields">
            {!measuresSelf && (
              <LearnerField
                learners={learners}
                value={draft.student_id}
                error={field('student_id').error}
                required
                disabled={Boolean(record)}
                autoFocus={!record}
                onChange={(chosen) =>
                  change({ student_id: chosen?.id ?? null, section_id: chosen?.section_id ?? null })
                }
              />
            )}
            <DateField
              type="date"
              label="Measurement date"
              required
              max={manilaDate()}
              hint={termHint(draft.measurement_date)}
              {...field('measurement_date')}
            />
            <HeightFields {...field('height_cm')} autoFocus={Boolean(record) || measuresSelf} />
            <TextField
              label="Weight (kg)"
              type="number"
              min="10"
              max="300"
              step="0.1"
              required
              {...field('weight_kg')}
            />
            {permissions.can_override_height && <HeightOverride field={field} />}
          </div>
          <LiveGauge
            draft={draft}
            sex={learners.find(({ id }) => id === Number(draft.student_id))?.sex}
            scope={scope}
          />
          {permissions.can_edit_scoped && <ClinicalFields field={field} />}
        </>
      )}
    </SaveDialog>
  );
}

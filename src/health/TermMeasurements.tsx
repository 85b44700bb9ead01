/*
 * Lists the terms of a learner's bundle, each with its state, its date and perhaps a button, and
 * opens the measurement dialog for the term whose button was pressed. `termRecords` and
 * `termButton` decide what a term offers; this component only draws it. After a save the parent is
 * told through `onSaved`, and fresh records come back in as a new `bundle`.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import type { RequestScope } from '@/app/http/apiClient';
import { Button } from '@/app/ui/Button';
import { HealthMeasurementDialog, type MeasurementStart } from './HealthMeasurementDialog';
import type { LearnerHealthBundle } from './records';
import { termButton } from './termButton';
import { termRecords } from './termRecords';
import { formatHealthDate } from './texts';
import './TermMeasurements.css';

type Props = { bundle: LearnerHealthBundle; scope: RequestScope; onSaved: () => void };

/** Whether the learner was measured in each term, and the way to do it. */
export function TermMeasurements({ bundle, scope, onSaved }: Props) {
  const { student, permissions } = bundle;
  // Holds what the dialog starts from, and null while it is closed. The dialog is mounted only
  // while this is set, so closing it discards its state.
  const [edited, edit] = useState<MeasurementStart | null>(null);
  return (
    <>
      <ul className="term-measurements">
        {termRecords(bundle, manilaDate()).map((entry) => {
          // A `record` goes before `awaitsReview`: a term with both reads "Health record added".
          // `newDate` is used only when there is no record to edit.
          const { term, record, awaitsReview, newDate } = entry;
          // Without a button the term can only be read. One that doesn't open stays visible but
          // disabled, with its hint as the title.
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
                  disabled={!button.opens}
                  onClick={() =>
                    edit(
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
      {edited && (
        <HealthMeasurementDialog
          open
          record={edited}
          data={{ permissions, student_options: [student], terms: bundle.term_windows }}
          scope={scope}
          onClose={() => edit(null)}
          onSaved={onSaved}
        />
      )}
    </>
  );
}

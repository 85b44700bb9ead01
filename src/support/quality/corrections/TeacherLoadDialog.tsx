/*
 * Lets the user fill in the section, subject, teacher and term of a teacher load that a finding
 * reports as incomplete. The record and the choices arrive together in `correction`, and
 * `SaveDialog` supplies the field bindings that each choice spreads in. Saving writes the load
 * under the finding's id and then has the report read again. The same dialog serves for reading
 * only when `can_edit` is false.
 */
import { directoryPersonName } from '@/app/personNames';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { termChoices } from '@/scheduling/calendarModel';
import type { DataQualityFinding, TeacherLoadCorrection } from '../../dataQuality';
import { putTeacherLoadCorrection } from '../api';

/**
 * The correction must be loaded before the dialog is shown, as nothing here fetches it.
 */
type Props = {
  finding: DataQualityFinding;
  correction: TeacherLoadCorrection;
  recheck: () => Promise<void>;
  onClose: () => void;
};

export function TeacherLoadDialog({ finding, correction, recheck, onClose }: Props) {
  // `can_edit` governs the whole dialog: without it the four fields are disabled, the submit label
  // is empty, the other button reads "Close" and a notice tells who may change the load.
  const { record, can_edit, sections, subjects, teachers } = correction;
  // The choices carry ids as strings, so a section with id 12 has the value `12` in text. A
  // subject's label joins name and code, as in "English · ENG8", and is the name alone when the
  // code is empty or missing.
  return (
    <SaveDialog
      size="lg"
      eyebrow="Guided data correction"
      title={finding.entity || 'Complete teacher load'}
      keepAs={`teacher load of finding ${finding.id}`}
      record={record}
      submitLabel={can_edit ? 'Save and recheck' : ''}
      cancelLabel={can_edit ? 'Cancel' : 'Close'}
      fallback="The teacher load could not be completed."
      save={async (load, options) => {
        // The write has to resolve before the report is read again, or the reading could miss the
        // new load.
        await putTeacherLoadCorrection(finding.id, load, options);
        // Awaited inside `save`, so saving lasts until the report has been read, and a failed
        // reading rejects it just as a failed write does.
        await recheck();
      }}
      onSaved={onClose}
      onClose={onClose}
    >
      {(field) => (
        <>
          <p className="form-grid__wide">
            Complete the missing assignment fields below. The section and available choices are limited to
            your authorized school-year scope.
          </p>
          <ChoiceField
            label="Section"
            blank="Select the section"
            required
            disabled={!can_edit}
            choices={sections.map(({ id, section_name }) => ({ value: String(id), label: section_name }))}
            {...field('section_id')}
          />
          <ChoiceField
            label="Subject"
            blank="Select the verified subject"
            required
            disabled={!can_edit}
            choices={subjects.map(({ id, name, code }) => ({
              value: String(id),
              label: code ? `${name} · ${code}` : name,
            }))}
            {...field('subject_id')}
          />
          <ChoiceField
            label="Teacher"
            blank="Select the assigned teacher"
            required
            disabled={!can_edit}
            choices={teachers.map((teacher) => ({
              value: String(teacher.id),
              label: directoryPersonName(teacher),
            }))}
            {...field('teacher_id')}
          />
          <ChoiceField
            label="Term"
            blank="Select the term"
            required
            disabled={!can_edit}
            choices={termChoices}
            {...field('semester')}
          />
          {!can_edit && (
            <Notice>
              You can review this finding, but only a principal or scheduling administrator can change the
              teacher load.
            </Notice>
          )}
        </>
      )}
    </SaveDialog>
  );
}

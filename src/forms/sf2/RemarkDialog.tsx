/*
 * Shows the remark of a learner's month and, where the report allows it, a form to change it. The
 * draft holds a reason code and a note, which saving turns into one request. The report is then
 * read again, and closing is left to what SaveDialog does after a save.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { putSf2Remark, type Sf2Learner, type Sf2Report } from '../api';
import { sf2AbsenceReasons, sf2ReasonCode } from '../sf2Reasons';
import './RemarkDialog.css';

const reasons = sf2AbsenceReasons.map((reason) => ({ value: sf2ReasonCode(reason), label: reason }));

type Props = {
  learner: Sf2Learner;
  report: Sf2Report;
  onSaved: () => Promise<unknown>;
  onClose: () => void;
};

/** Replaces the automatic remark of a learner's month by an official reason, or brings it back. */
export function RemarkDialog({ learner, report, onSaved, onClose }: Props) {
  const { reason_code, reason_note } = learner.remark_override ?? {};
  const heading = { eyebrow: 'Official SF2 remarks', title: learner.name || 'Remarks', onClose };
  const summary = (
    <Notice title="Automatic attendance summary">
      {learner.automatic_remarks || 'No attendance remark for this month.'}
    </Notice>
  );
  // Only a true flag in the report itself leads to the form; without it the remark can just be
  // read.
  if (!report.can_manage_remarks) {
    return (
      <ModalDialog open {...heading}>
        {summary}
        <p>Official remark: {learner.remarks || 'None'}</p>
      </ModalDialog>
    );
  }
  // Code 'f' alone takes a note, and one made of spaces keeps saving disabled. Choosing any reason
  // empties the note, so text written for 'f' can't turn up under another code.
  return (
    <SaveDialog
      {...heading}
      formClassName="sf2-remark"
      submitLabel="Save remark"
      disabled={({ reason_code: code, reason_note: note }) => code === 'f' && !note.trim()}
      keepAs={`remark on learner ${learner.id} in section ${report.section?.id}, ${report.month}`}
      record={{ reason_code: reason_code ?? '', reason_note: reason_note ?? '' }}
      save={async (draft, options) => {
        // The blank choice is sent as null, which brings the automatic remark back. With 'f' the
        // note " Athletic meet " goes out as "Athletic meet"; with 'b.1' it is null whatever the
        // draft holds.
        const remark = {
          section_id: Number(report.section?.id),
          student_id: learner.id,
          month: report.month,
          reason_code: draft.reason_code || null,
          reason_note: draft.reason_code === 'f' ? draft.reason_note.trim() : null,
        };
        await putSf2Remark(remark, options);
        // Must follow the write, or the report could be read without the new remark. A failed
        // write throws before this step.
        await onSaved();
      }}
      onSaved={onClose}
    >
      {(field, { draft, change }) => (
        <>
          {summary}
          <p>
            Select an SF2 guideline reason to replace the automatic attendance remark. Enrollment and transfer
            remarks remain in the report.
          </p>
          <ChoiceField
            label="Official remark"
            blank="Automatic attendance summary"
            choices={reasons}
            {...field('reason_code')}
            onChange={(code) => change({ reason_code: code, reason_note: '' })}
          />
          {draft.reason_code === 'f' && (
            <TextAreaField label="Specify reason" required maxLength={500} {...field('reason_note')} />
          )}
        </>
      )}
    </SaveDialog>
  );
}

import { type ComponentProps, useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FormDialog } from '@/app/ui/FormDialog';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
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
  const [code, setCode] = useState(reason_code ?? '');
  const [note, setNote] = useState(reason_note ?? '');
  const { busy, outcome, run } = useOperation();
  const heading: Pick<ComponentProps<typeof ModalDialog>, 'eyebrow' | 'title' | 'onClose'> = {
    eyebrow: 'Official SF2 remarks',
    title: learner.name || 'Remarks',
    onClose,
  };

  async function save() {
    const saved = await run('remark', async () => {
      await putSf2Remark({
        section_id: Number(report.section?.id),
        student_id: learner.id,
        month: report.month,
        reason_code: code || null,
        reason_note: code === 'f' ? note.trim() : null,
      });
      await onSaved();
    });
    if (saved) onClose();
  }

  const summary = (
    <Notice title="Automatic attendance summary">
      {learner.automatic_remarks || 'No attendance remark for this month.'}
    </Notice>
  );
  if (!report.can_manage_remarks) {
    return (
      <ModalDialog open {...heading}>
        {summary}
        <p>Official remark: {learner.remarks || 'None'}</p>
      </ModalDialog>
    );
  }
  return (
    <FormDialog
      {...heading}
      dismissible={!busy}
      formClassName="sf2-remark"
      submitLabel={busy ? 'Saving…' : 'Save remark'}
      busy={Boolean(busy)}
      disabled={code === 'f' && !note.trim()}
      onSubmit={() => void save()}
    >
      {summary}
      <p>
        Select an SF2 guideline reason to replace the automatic attendance remark. Enrollment and transfer
        remarks remain in the report.
      </p>
      <ChoiceField
        label="Official remark"
        blank="Automatic attendance summary"
        choices={reasons}
        value={code}
        disabled={Boolean(busy)}
        onChange={(chosen) => {
          setCode(chosen);
          setNote('');
        }}
      />
      {code === 'f' && (
        <TextAreaField
          label="Specify reason"
          required
          maxLength={500}
          value={note}
          readOnly={Boolean(busy)}
          onChange={setNote}
        />
      )}
      {outcome?.failed && <Notice tone="warning">{outcome.text}</Notice>}
    </FormDialog>
  );
}

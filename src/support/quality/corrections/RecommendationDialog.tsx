/*
 * Edits the written advice on a finding and the module that it points to, and can lead the user to
 * that module. `stored` holds the last saved values and the form holds the draft. A save writes
 * the draft, waits for the report to be read again and then makes the draft the new `stored`.
 * Leaving for the module compares the two, so that changed advice is not dropped without a
 * question. Without `can_edit` the fields and the save button are disabled, but the module can
 * still be opened.
 */
import { useId, useState } from 'react';
import { useNavigate } from 'react-router';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { leaveQuestion } from '@/app/ui/lossQuestion';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useSaveForm } from '@/app/ui/useSaveForm';
import type { DataQualityFinding, FindingRecommendation } from '../../dataQuality';
import { putFindingRecommendation, type RecommendationForm } from '../api';
import { entityText } from '../texts';
import { moduleAddress } from './editor';

type Props = {
  finding: DataQualityFinding;
  guidance: FindingRecommendation;
  recheck: () => Promise<void>;
  onClose: () => void;
};

/** Says what should be done and where, for findings whose records have an editor of their own. */
export function RecommendationDialog({ finding, guidance, recheck, onClose }: Props) {
  const { modules, can_edit } = guidance;
  // The guidance gives only the starting values: later changes of the prop do not reset this
  // state. An empty module key counts as missing too, because of `||`, and starts the choice at
  // `interventions`.
  const [stored, setStored] = useState<RecommendationForm>({
    recommendation: guidance.recommendation,
    module_key: guidance.module_key || 'interventions',
  });
  // Drives the success notice. It is cleared when a save starts and on each change in the form, so
  // the notice does not stand beside text that differs from what was saved.
  const [isSaved, setIsSaved] = useState(false);
  const navigate = useNavigate();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // The submit button sits in the dialog's footer, outside the form element, and reaches the form
  // through this id.
  const formId = useId();
  const form = useSaveForm({
    keepAs: `recommendation for finding ${finding.id}`,
    record: stored,
    fallback: 'The recommendation could not be updated.',
    // The order matters: the report is read again only after the write has resolved, or it could
    // still show the old state. A failure of either call rejects the whole save.
    save: async (draft, options) => {
      setIsSaved(false);
      await putFindingRecommendation(finding.id, draft, options);
      await recheck();
      // The reply to the write is not used, so the draft that was sent stands for the saved
      // record.
      return draft;
    },
    // Moves the baseline on. Without this, `openLinkedModule` would go on comparing with the
    // advice as it was when the dialog opened.
    onSaved: (saved) => {
      setStored(saved);
      setIsSaved(true);
    },
  });
  // Follows the draft and not the saved choice, so the destination shown and the module opened
  // change as soon as another one is picked. It is undefined when the key is not among the modules
  // offered.
  const chosen = modules.find(({ key }) => key === form.draft.module_key);
  const roles = finding.explainability?.authorized_roles ?? [];

  // The draft is dropped before the dialog closes; leaving for the module goes through here as
  // well.
  function close() {
    form.discard();
    onClose();
  }

  // Does nothing when no offered module matches the draft's key.
  async function openLinkedModule() {
    if (!chosen) return;
    // Only the text counts as a loss. A changed module alone raises no question, and neither does
    // a user who cannot edit.
    const isLost = can_edit && form.draft.recommendation !== stored.recommendation;
    // The question is awaited before anything is discarded, so declining it leaves the dialog and
    // its draft as they were.
    if (isLost && !(await confirmAction(leaveQuestion(form.maybeSaved)))) return;
    close();
    void navigate(moduleAddress(chosen.path, finding));
  }

  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="In-place guided correction"
      title={entityText(finding) || 'Review finding'}
      dismissible={!form.busy}
      unsaved={form.unsaved}
      onClose={close}
      footer={
        <>
          <CloseButton disabled={form.busy}>Close</CloseButton>
          <Button disabled={form.busy} onClick={() => void openLinkedModule()}>
            Open linked module
          </Button>
          <Button type="submit" form={formId} variant="primary" busy={form.busy} disabled={!can_edit}>
            {form.busy ? 'Saving…' : 'Save recommendation'}
          </Button>
        </>
      }
    >
      <form
        id={formId}
        className="quality-review"
        onSubmit={(event) => {
          // Keeps the browser from sending the form itself, which would load the page anew.
          event.preventDefault();
          // `currentTarget` is the form element, also when the submit began at the button in the
          // footer.
          void form.submit(event.currentTarget);
        }}
        onChange={() => setIsSaved(false)}
      >
        {form.offer}
        <div className="quality-review__issue">
          <p className="eyebrow">Detected issue</p>
          <strong>{entityText(finding)}</strong>
          <p>{finding.explanation}</p>
        </div>
        {form.problem && <Notice tone="danger">{form.problem}</Notice>}
        {isSaved && (
          <Notice tone="success">
            Recommendation saved. The finding remains visible until its source evidence passes validation.
          </Notice>
        )}
        <TextAreaField
          label="Recommended correction"
          hint="Use a concrete, verifiable action. Saving changes the guidance only; it does not alter attendance or another official record."
          rows={6}
          maxLength={3000}
          disabled={!can_edit || form.busy}
          {...form.field('recommendation')}
        />
        <ChoiceField
          label="Linked correction module"
          hint="The learner or section context will be carried into the selected module when supported."
          choices={modules.map(({ key, label }) => ({ value: key, label }))}
          disabled={!can_edit || form.busy}
          {...form.field('module_key')}
        />
        <FactList
          facts={[
            ['Authorized actors', roles.join(' · ') || 'Authorized record owner'],
            ['Source records', counted(finding.records || 1, 'contributing record')],
            ['Current destination', chosen?.label],
          ]}
        />
        {!can_edit && (
          <Notice>You may review this finding, but your active role cannot change its recommendation.</Notice>
        )}
      </form>
      {confirmationModal}
    </ModalDialog>
  );
}

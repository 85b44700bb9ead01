/*
 * Collects a new campaign and sends it through addCampaign. SaveDialog holds the draft and hands
 * out the field bindings, and the saved form goes back to the caller through onSaved.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { addCampaign } from './api';
import { campaignStatuses } from './choices';
import type { CommunityForm } from './forms';

type Props = {
  /**
   * Only the values to start from, not a stored campaign: saving adds a new one even when these
   * come from an earlier form.
   */
  record: CommunityForm;
  onSaved: (form: CommunityForm) => void;
  onClose: () => void;
};

export function CampaignFormDialog({ record, onSaved, onClose }: Props) {
  const { nimbraContext } = useWorkspace();
  return (
    <SaveDialog
      eyebrow="School–community partnership"
      title="Create Brigada campaign"
      size="lg"
      keepAs="new campaign"
      record={record}
      save={async (draft, options) => {
        // The form is returned in place of the server's answer, because onSaved expects a form. If
        // addCampaign throws, the return isn't reached. The school year is taken from the
        // workspace, as the form has no field for it.
        const form = draft as CommunityForm;
        await addCampaign(form, { school_year_id: nimbraContext.school_year?.id }, options);
        return form;
      }}
      submitLabel="Save record"
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <TextField label="Campaign title" required maxLength={180} {...field('title')} />
          <DateField label="Start" type="date" required {...field('start_date')} />
          <DateField label="End" type="date" required {...field('end_date')} />
          <TextField label="Coordinator" maxLength={180} {...field('coordinator_name')} />
          <ChoiceField label="Status" choices={campaignStatuses} {...field('status')} />
          <TextAreaField className="form-grid__wide" label="Notes" maxLength={2000} {...field('notes')} />
        </>
      )}
    </SaveDialog>
  );
}

/*
 * Adds a medicine to the clinic inventory, or edits or archives one that exists. The optional
 * medicine prop decides which: it sets the title, the starting values, the id that goes out with
 * the save, and whether the archive button is there. Saving runs through SaveDialog, while
 * archiving has its own path of confirmation, request and notification. Both paths end in
 * onChanged, and a failed archive is shown inside the same dialog through its problem text.
 */
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { DateField } from '@/app/ui/DateField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { archiveMedicine, saveMedicine } from '../api';
import type { ClinicMedicine } from '../records';

/**
 * The id is left out because the form has no field for it; it is added again when the draft is
 * saved. The stock is left out so that the form can't overwrite it.
 */
type Details = Omit<ClinicMedicine, 'id' | 'stock_quantity'>;

/**
 * Text starts as an empty string and not null, although several of these fields may be null in a
 * stored medicine.
 */
const blank: Details = {
  medicine_name: '',
  generic_name: '',
  medicine_type: '',
  unit: 'tablet',
  reorder_level: 0,
  expiry_date: '',
  common_uses: '',
};

type Props = {
  /** None to add one. */
  medicine?: ClinicMedicine;
  onClose: () => void;
  onChanged: () => void;
};

/** What is on the label of a medicine. Its stock follows from the transactions. */
export function MedicineDialog({ medicine, onClose, onChanged }: Props) {
  // The rest pattern keeps all but id and stock_quantity, so details fits the form whether it
  // comes from a medicine or from blank. Without a medicine the id stays undefined, and the draft
  // is kept under "medicine new"; medicine 12 would use "medicine 12", so the two drafts don't
  // mix.
  const { id, stock_quantity: _, ...details } = medicine ?? { id: undefined, ...blank, stock_quantity: 0 };
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();

  // Takes the medicine as an argument because the prop may be undefined here; the button that
  // calls it is rendered only when there is one.
  async function archive(archived: ClinicMedicine) {
    const isSure = await confirmAction({
      text: `Archive ${archived.medicine_name}? Transaction history will be retained.`,
      confirmLabel: 'Archive',
      danger: true,
    });
    // Declining ends it before any request is made, and the dialog stays as it was.
    if (!isSure) return;
    const isDone = await run(
      'archive',
      () => archiveMedicine(archived.id),
      'The medicine could not be archived.',
    );
    // The parent hears of it only after success. After a failure the dialog stays open with the
    // outcome's text.
    if (isDone) onChanged();
  }

  return (
    <>
      <SaveDialog<Details, ClinicMedicine>
        eyebrow="Clinic inventory"
        title={medicine ? 'Update medicine' : 'Add medicine'}
        submitLabel="Save medicine"
        fallback="Medicine details could not be saved."
        keepAs={`medicine ${id ?? 'new'}`}
        record={details}
        save={(draft, options) =>
          saveMedicine({ id, ...draft, reorder_level: Number(draft.reorder_level) }, options)
        }
        problem={outcome?.failed ? outcome.text : ''}
        onSaved={onChanged}
        onClose={onClose}
        footer={
          medicine && (
            <Button variant="danger" busy={busy !== null} onClick={() => archive(medicine)}>
              Archive
            </Button>
          )
        }
      >
        {(field) => (
          <>
            <TextField label="Medicine name" required maxLength={100} {...field('medicine_name')} />
            <TextField label="Generic name" maxLength={100} {...field('generic_name')} />
            <TextField label="Type" maxLength={50} {...field('medicine_type')} />
            <TextField label="Unit" required maxLength={30} {...field('unit')} />
            <TextField
              label="Reorder level"
              type="number"
              min={0}
              step={0.01}
              required
              {...field('reorder_level')}
            />
            <DateField label="Expiry date" type="date" optional {...field('expiry_date')} />
            <TextAreaField label="Common uses" className="form-grid__wide" {...field('common_uses')} />
          </>
        )}
      </SaveDialog>
      {confirmationModal}
    </>
  );
}

/*
 * Asks whether the fine of a loan has been paid and settles it with the amount in the field.
 * SaveDialog holds the draft and hands it to save on submit. There withLocation supplies the
 * location, and actOnBorrowing sends both as the action settle_fine.
 */
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import { withLocation } from '../../withLocation';
import { actOnBorrowing, type LibraryBorrowing } from '../api';

type Props = {
  loan: LibraryBorrowing;
  onSaved: () => void;
  /**
   * The loans page brings its data up to date here and leaves the dialog open.
   */
  onRefused: () => void;
  onClose: () => void;
};

/** The amount was typed at the return: here it can still be put right. */
export function FinePaidDialog({ loan, onSaved, onRefused, onClose }: Props) {
  // A loan without a fine starts at 0. The id within keepAs gives the draft of each loan a name of
  // its own.
  return (
    <SaveDialog
      size="sm"
      eyebrow={loan.book_title ?? undefined}
      title={`Has ${loan.student_name ?? 'the learner'} paid the fine?`}
      submitLabel="Fine paid"
      keepAs={`fine of loan ${loan.id}`}
      record={{ fine_amount: loan.fine_amount ?? 0 }}
      save={({ fine_amount }, options) =>
        withLocation((location) =>
          actOnBorrowing(loan.id, { action: 'settle_fine', fine_amount, location }, options),
        )
      }
      onSaved={onSaved}
      onRefused={onRefused}
      onClose={onClose}
    >
      {(field) => (
        <TextField
          label="Fine amount"
          type="number"
          min={0}
          step={0.01}
          required
          hint="If it was entered wrongly, correct it here. With 0, no fine remains."
          {...field('fine_amount')}
        />
      )}
    </SaveDialog>
  );
}

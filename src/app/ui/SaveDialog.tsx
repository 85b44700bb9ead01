import type { ComponentProps, ReactNode } from 'react';
import type { Draft } from '@/app/http/recordsAt';
import { FormDialog } from './FormDialog';
import { type FieldOf, type SaveFormOptions, useSaveForm } from './useSaveForm';

type Props<Item extends object, Saved> = SaveFormOptions<Item, Saved> &
  Omit<
    ComponentProps<typeof FormDialog>,
    'onSubmit' | 'children' | 'busy' | 'disabled' | 'dismissible' | 'unsaved' | 'submitLabel' | 'title'
  > & {
    /** It may depend on what was chosen, as the button's text may. */
    title?: string | ((draft: Draft<Item>) => string);
    submitLabel?: string | ((draft: Draft<Item>) => string);
    busyLabel?: string;
    /** It can't be sent as it stands. */
    disabled?: boolean | ((draft: Draft<Item>) => boolean);
    /** Why something else than saving, for which the dialog has a button too, could not be done. */
    problem?: string;
    /** The fields. The second argument is for those that depend on others. */
    children: (
      field: FieldOf<Item>,
      form: Pick<ReturnType<typeof useSaveForm<Item, Saved>>, 'draft' | 'change'>,
    ) => ReactNode;
  };

/**
 * A dialog that saves one record: its author names the fields. What is refused stands beside its field, what was typed is
 * never dropped unasked, and what a colleague has changed meanwhile is neither lost nor overwritten unseen.
 */
export function SaveDialog<Item extends object, Saved>({
  keepAs,
  record,
  stored,
  maySend,
  save,
  onSaved,
  onRefused,
  fallback,
  title,
  submitLabel = 'Save',
  busyLabel = 'Saving…',
  disabled,
  problem,
  children,
  onClose,
  ...dialog
}: Props<Item, Saved>) {
  const form = useSaveForm({ keepAs, record, stored, maySend, save, onSaved, onRefused, fallback });
  const textOf = (text?: string | ((draft: Draft<Item>) => string)) =>
    typeof text === 'function' ? text(form.draft) : text;
  return (
    <FormDialog
      {...dialog}
      title={textOf(title)}
      submitLabel={form.busy ? busyLabel : textOf(submitLabel)}
      busy={form.busy}
      disabled={typeof disabled === 'function' ? disabled(form.draft) : disabled}
      dismissible={!form.busy}
      unsaved={form.unsaved}
      onSubmit={form.submit}
      problem={form.problem || problem}
      onClose={() => {
        form.discard();
        onClose();
      }}
    >
      {form.offer}
      <fieldset className="form-grid" disabled={form.busy}>
        {children(form.field, form)}
      </fieldset>
    </FormDialog>
  );
}

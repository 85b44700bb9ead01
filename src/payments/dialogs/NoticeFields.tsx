/*
 * Supplies the form parts that the dialogs for payment notices share. The draft of a new notice is
 * kept in the payments store and changed through one hook, while the field components hold no
 * state and report each change to their caller. NoticeFields gets its values through a field
 * function, so it works with any form that can serve the shared names.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import { change, useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import { typeChoices } from '../rules/labels';
import type { NoticeForm } from '../rules/noticeForm';

export function useNoticeForm() {
  const store = usePaymentsStore();
  const form = usePayments((state) => state.noticeForm);
  return {
    form,
    // Reads the form from the store at the moment of the call, not from the last render, so two
    // changes made in a row are merged and the second does not undo the first.
    set: (changes: Partial<NoticeForm>) =>
      change(store, { noticeForm: { ...store.get().noticeForm, ...changes } }),
  };
}

/** The fields that a new notice and a changed one have in common. */
export type SharedField = 'due_date' | 'category_type' | 'subject_id';

type FieldsProps = {
  form: Pick<NoticeForm, 'category_type'>;
  field: <Name extends SharedField>(
    name: Name,
  ) => { name: Name; value: string; onChange: (value: string) => void };
};

export function AmountField({
  label,
  min = 0.01,
  ...field
}: {
  label: string;
  name?: string;
  value: string;
  error?: string;
  theirs?: unknown;
  onChange: (value: string) => void;
  /** Null where only the server has a say. */
  min?: number | null;
  max?: number;
  hint?: string;
  autoFocus?: boolean;
}) {
  // The default minimum of 0.01 applies only when min is left out. Null passes by the default and
  // becomes undefined here, which leaves the input without a lower limit.
  return (
    <TextField
      label={label}
      type="number"
      inputMode="decimal"
      required
      min={min ?? undefined}
      step={0.01}
      {...field}
    />
  );
}

/** Due date, type and subject: the same for a new notice and a changed one. */
export function NoticeFields({ form, field, subjectHint }: FieldsProps & { subjectHint: string }) {
  // The subject choice appears only for a classroom project, and only if the workspace lists
  // subjects for the creator. A subject id is a number there but a string in the form, hence the
  // conversion.
  const { creator_subjects } = useLoadedWorkspace();
  return (
    <>
      <TextField label="Due date" type="date" {...field('due_date')} />
      <ChoiceField<string> label="Type" choices={typeChoices} {...field('category_type')} />
      {creator_subjects.length > 0 && form.category_type === 'classroom_project' && (
        <ChoiceField
          label="Subject scope"
          blank="Advisory / class-wide payment"
          hint={subjectHint}
          choices={creator_subjects.map(({ id, code, name }) => ({
            value: String(id),
            label: [code, name].filter(Boolean).join(' · '),
          }))}
          {...field('subject_id')}
        />
      )}
    </>
  );
}

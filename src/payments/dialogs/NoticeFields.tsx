import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { change, useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import { typeChoices } from '../rules/labels';
import type { NoticeForm } from '../rules/noticeForm';

export function useNoticeForm() {
  const store = usePaymentsStore();
  const form = usePayments((state) => state.noticeForm);
  return {
    form,
    set: (changes: Partial<NoticeForm>) =>
      change(store, { noticeForm: { ...store.get().noticeForm, ...changes } }),
  };
}

export function AmountField({
  label,
  value,
  onChange,
  min = 0.01,
  max,
  hint,
  autoFocus,
}: {
  label: string;
  value: string;
  onChange: (value: string) => void;
  /** Null where only the server has a say. */
  min?: number | null;
  max?: number;
  hint?: string;
  autoFocus?: boolean;
}) {
  return (
    <TextField
      label={label}
      type="number"
      inputMode="decimal"
      required
      min={min ?? undefined}
      max={max}
      step={0.01}
      hint={hint}
      autoFocus={autoFocus}
      value={value}
      onChange={onChange}
    />
  );
}

export function DescriptionField({ rows, placeholder }: { rows: number; placeholder?: string }) {
  const { form, set } = useNoticeForm();
  return (
    <TextAreaField
      label="Description"
      rows={rows}
      placeholder={placeholder}
      value={form.description}
      onChange={(description) => set({ description })}
    />
  );
}

/** Due date, type and subject: the same for a new notice and a changed one. */
export function NoticeFields({ subjectHint }: { subjectHint: string }) {
  const { form, set } = useNoticeForm();
  const { creator_subjects } = useLoadedWorkspace();
  return (
    <>
      <TextField
        label="Due date"
        type="date"
        value={form.due_date}
        onChange={(due_date) => set({ due_date })}
      />
      <ChoiceField
        label="Type"
        choices={typeChoices}
        value={form.category_type as (typeof typeChoices)[number]['value']}
        onChange={(category_type) => set({ category_type })}
      />
      {creator_subjects.length > 0 && form.category_type === 'classroom_project' && (
        <ChoiceField
          label="Subject scope"
          blank="Advisory / class-wide payment"
          hint={subjectHint}
          choices={creator_subjects.map(({ id, code, name }) => ({
            value: String(id),
            label: [code, name].filter(Boolean).join(' · '),
          }))}
          value={form.subject_id}
          onChange={(subject_id) => set({ subject_id })}
        />
      )}
    </>
  );
}

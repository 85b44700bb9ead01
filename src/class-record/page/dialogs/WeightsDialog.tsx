import { type FormEvent, useId } from 'react';
import { Button } from '@/app/ui/Button';
import { Field } from '@/app/ui/Field';
import { TextInput } from '@/app/ui/TextInput';
import type { ClassRecord, GradeComponentCode } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import type { ClassRecordPageState } from '../useClassRecord';

const fields: { name: GradeComponentCode; label: string }[] = [
  { name: 'written_work', label: 'Written / Oral Works (%)' },
  { name: 'performance_task', label: 'Product / Performance Tasks (%)' },
  { name: 'quarterly_exam', label: 'Examinations (%)' },
];

export function WeightsDialog({ page, record }: { page: ClassRecordPageState; record: ClassRecord }) {
  const formId = useId();

  function save(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    const form = new FormData(event.currentTarget);
    const weight = (name: GradeComponentCode) => Number(form.get(name));
    void page.saveWeights({
      written_work: weight('written_work'),
      performance_task: weight('performance_task'),
      quarterly_exam: weight('quarterly_exam'),
    });
  }

  return (
    <ClassRecordDialog
      title="Adjust component weights"
      onClose={page.closeDialog}
      footer={
        <>
          <Button onClick={page.closeDialog}>Cancel</Button>
          <Button type="submit" form={formId} variant="primary" disabled={page.busy}>
            Save weights
          </Button>
        </>
      }
    >
      <form id={formId} className="record-form" onSubmit={save}>
        <p>
          Start with the Morvad-recommended values and adjust only when authorized for this subject. The three
          components must total 100%.
        </p>
        {fields.map(({ name, label }) => (
          <Field key={name} label={label} required>
            {(id) => (
              <TextInput
                id={id}
                name={name}
                type="number"
                inputMode="decimal"
                required
                min={0}
                max={100}
                step={0.01}
                defaultValue={record.weights[name] ?? ''}
              />
            )}
          </Field>
        ))}
      </form>
    </ClassRecordDialog>
  );
}

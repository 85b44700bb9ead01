/*
 * Asks for one percentage per grade component and hands the three numbers to the page to be saved.
 * The fields are uncontrolled: they start from the record's weights and are read from the form
 * only on submit. Beside them the dialog keeps a line describing the weights it was opened with,
 * which goes along with each save.
 */
import { useState } from 'react';
import { TextField } from '@/app/ui/TextField';
import { weightsLine } from '../../gradeComponents';
import type { ClassRecord, GradeComponentCode } from '../../types';
import type { ClassRecordPageState } from '../useClassRecord';
import { RecordForm } from './RecordForm';

const fields: { name: GradeComponentCode; label: string }[] = [
  { name: 'written_work', label: 'Written / Oral Works (%)' },
  { name: 'performance_task', label: 'Product / Performance Tasks (%)' },
  { name: 'quarterly_exam', label: 'Examinations (%)' },
];

export function WeightsDialog({ page, record }: { page: ClassRecordPageState; record: ClassRecord }) {
  // Worked out on the first render only, so a record that changes while the dialog is open does
  // not alter what the save is compared with or sent beside.
  const [shown, setShown] = useState(() => weightsLine(record.weights));

  async function save(form: HTMLFormElement) {
    const typed = new FormData(form);
    // The field names are the component codes. Number('') is 0, so an empty field would count as 0
    // and not as missing; hence required on the fields.
    const weight = (name: GradeComponentCode) => Number(typed.get(name));
    const entered = {
      written_work: weight('written_work'),
      performance_task: weight('performance_task'),
      quarterly_exam: weight('quarterly_exam'),
    };
    // An answer without weights keeps the previous line, so the next attempt is sent with the same
    // one.
    const { weights = shown } = await page.saveWeights(entered, shown);
    setShown(String(weights));
  }

  return (
    <RecordForm
      page={page}
      title="Adjust component weights"
      submitLabel="Save weights"
      formClassName="record-form"
      onSubmit={(form) => void save(form)}
    >
      <p>
        Start with the Morvad-recommended values and adjust only when authorized for this subject. The three
        components must total 100%.
      </p>
      <p>They count in {record.period.label} alone.</p>
      {fields.map(({ name, label }) => (
        <TextField
          key={name}
          label={label}
          required
          name={name}
          type="number"
          inputMode="decimal"
          min={0}
          max={100}
          step={0.01}
          defaultValue={record.weights[name] ?? ''}
        />
      ))}
    </RecordForm>
  );
}

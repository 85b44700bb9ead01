import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Field } from '@/app/ui/Field';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { Select } from '@/app/ui/Select';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { listExamsOfSubject } from '../../api';
import { examParts } from '../../gradeComponents';
import type { ClassRecord } from '../../types';
import { classRecordFrame } from '../../views/ClassRecordDialog';
import { DialogMessage } from '../dialogs/DialogMessage';
import type { ClassRecordPageState } from '../useClassRecord';
import { type ImportForm, importOf, newImportForm, withExam } from './importForm';

type Props = { page: ClassRecordPageState; record: ClassRecord };

/** Makes an examination of the class record from the scores of the learning system. */
export function ImportScoresDialog({ page, record }: Props) {
  const [form, setForm] = useState(newImportForm);
  const change = (fields: Partial<ImportForm>) => setForm((was) => ({ ...was, ...fields }));
  const subject = record.load.subject?.id;
  const exams = useLoad((signal) => listExamsOfSubject(subject, signal), [subject]);
  const byHand = form.examId === null;

  function submit() {
    const choice = importOf(form);
    if (typeof choice === 'string') page.say(choice);
    else void page.importQuilletScores(choice);
  }

  return (
    <FormDialog
      {...classRecordFrame}
      title="Import Quillet examination"
      submitLabel={page.busy ? 'Importing…' : 'Import scores'}
      disabled={page.busy || exams.loading}
      formClassName="form-grid"
      footer={<DialogMessage page={page} />}
      onClose={page.closeDialog}
      onSubmit={submit}
    >
      <p className="form-grid__wide">
        Choose the Quillet exam and where its score should appear in this class record. The import reads the
        current Quillet grades for learners in this section.
      </p>
      {exams.error && (
        <Notice tone="danger" title="The Quillet exams could not be loaded.">
          {exams.error}
        </Notice>
      )}
      <Field label="Quillet exam">
        {(id) => (
          <Select
            id={id}
            value={form.examId ?? ''}
            onChange={({ target }) => {
              const exam = exams.data?.find((entry) => String(entry.id) === target.value);
              setForm((was) => withExam(was, exam));
            }}
          >
            <option value="">Manual score import…</option>
            {exams.loading && <option disabled>Loading Quillet exams…</option>}
            {exams.data?.map((exam) => (
              <option key={exam.id} value={exam.id}>
                {exam.subject_name || exam.title} · {exam.title}
              </option>
            ))}
          </Select>
        )}
      </Field>
      <ChoiceField
        label="Add examination to"
        choices={examParts.map(({ code, label }) => ({ value: code, label }))}
        value={form.examPart}
        onChange={(examPart) => change({ examPart })}
      />
      <TextField
        label="Examination title"
        required={byHand}
        placeholder="Term examination"
        value={form.title}
        onChange={(title) => change({ title })}
      />
      <TextField
        label={`Highest possible score${byHand ? '' : ' (from Quillet)'}`}
        required
        type="number"
        inputMode="decimal"
        min={1}
        step={0.01}
        readOnly={!byHand}
        value={form.highestScore}
        onChange={(highestScore) => change({ highestScore })}
      />
      <TextField
        label="Date given"
        type="date"
        value={form.dateGiven}
        onChange={(dateGiven) => change({ dateGiven })}
      />
      <TextField
        label="Time (schedule)"
        type="time"
        value={form.timeGiven}
        onChange={(timeGiven) => change({ timeGiven })}
      />
      <TextField
        label="Description"
        className="form-grid__wide"
        placeholder="Imported from Quillet LMS"
        value={form.description}
        onChange={(description) => change({ description })}
      />
      {byHand && (
        <TextAreaField
          label="Manual score JSON"
          className="form-grid__wide"
          spellCheck={false}
          placeholder='[{"student_id": 123, "score": 85}]'
          value={form.scores}
          onChange={(scores) => change({ scores })}
        />
      )}
    </FormDialog>
  );
}

import { type FormEvent, useId, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Field } from '@/app/ui/Field';
import { Select } from '@/app/ui/Select';
import { TextInput } from '@/app/ui/TextInput';
import { listExamsOfSubject } from '../../api';
import { examParts } from '../../gradeComponents';
import type { ClassRecord } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import type { ClassRecordPageState } from '../useClassRecord';
import { type ImportForm, importOf, newImportForm, withExam } from './importForm';
import './itemDialogs.css';

type Props = { page: ClassRecordPageState; record: ClassRecord };

/** Makes an examination of the class record from the scores of the learning system. */
export function ImportScoresDialog({ page, record }: Props) {
  const formId = useId();
  const [form, setForm] = useState(newImportForm);
  const change = (fields: Partial<ImportForm>) => setForm((was) => ({ ...was, ...fields }));
  const subject = record.load.subject?.id;
  const exams = useLoad((signal) => listExamsOfSubject(subject, signal), [subject]);
  const byHand = form.examId === null;

  function submit(event: FormEvent) {
    event.preventDefault();
    const choice = importOf(form);
    if (typeof choice === 'string') page.say(choice);
    else void page.importQuilletScores(choice);
  }

  return (
    <ClassRecordDialog
      title="Import Quillet examination"
      onClose={page.closeDialog}
      footer={
        <>
          <Button onClick={page.closeDialog}>Cancel</Button>
          <Button type="submit" form={formId} variant="primary" disabled={page.busy || exams.loading}>
            {page.busy ? 'Importing…' : 'Import scores'}
          </Button>
        </>
      }
    >
      <form id={formId} className="item-form" onSubmit={submit}>
        <p className="item-form__wide">
          Choose the Quillet exam and where its score should appear in this class record. The import reads the
          current Quillet grades for learners in this section.
        </p>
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
        <Field label="Examination title" required={byHand}>
          {(id) => (
            <TextInput
              id={id}
              required={byHand}
              placeholder="Term examination"
              value={form.title}
              onChange={({ target }) => change({ title: target.value })}
            />
          )}
        </Field>
        <Field label={`Highest possible score${byHand ? '' : ' (from Quillet)'}`} required>
          {(id) => (
            <TextInput
              id={id}
              type="number"
              inputMode="decimal"
              required
              min={1}
              step={0.01}
              readOnly={!byHand}
              value={form.highestScore}
              onChange={({ target }) => change({ highestScore: target.value })}
            />
          )}
        </Field>
        <Field label="Date given">
          {(id) => (
            <TextInput
              id={id}
              type="date"
              value={form.dateGiven}
              onChange={({ target }) => change({ dateGiven: target.value })}
            />
          )}
        </Field>
        <Field label="Time (schedule)">
          {(id) => (
            <TextInput
              id={id}
              type="time"
              value={form.timeGiven}
              onChange={({ target }) => change({ timeGiven: target.value })}
            />
          )}
        </Field>
        <Field label="Description" className="item-form__wide">
          {(id) => (
            <TextInput
              id={id}
              placeholder="Imported from Quillet LMS"
              value={form.description}
              onChange={({ target }) => change({ description: target.value })}
            />
          )}
        </Field>
        {byHand && (
          <Field label="Manual score JSON" className="item-form__wide">
            {(id) => (
              <textarea
                id={id}
                className="text-input"
                rows={3}
                spellCheck={false}
                placeholder='[{"student_id": 123, "score": 85}]'
                value={form.scores}
                onChange={({ target }) => change({ scores: target.value })}
              />
            )}
          </Field>
        )}
      </form>
    </ClassRecordDialog>
  );
}

/*
 * Lets a teacher fill in an examination and its scores, either from an exam of the learning system
 * or by hand as JSON. The form state is local; choosing an exam rewrites it through `withExam`,
 * and the other fields each replace one value. On submit `importOf` checks the form, an exam that
 * seems to belong to another term has to be confirmed, and only then does the page import the
 * scores.
 */
import { useState } from 'react';
import { useToday } from '@/app/dates/useToday';
import { useLoad } from '@/app/http/useLoad';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Field } from '@/app/ui/Field';
import { Notice } from '@/app/ui/Notice';
import { Select } from '@/app/ui/Select';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { listExamsOfSubject } from '../../api';
import { datesOfTerm } from '../../classMeetings';
import { examParts } from '../../gradeComponents';
import type { ClassRecord } from '../../types';
import { RecordForm } from '../dialogs/RecordForm';
import type { ClassRecordPageState } from '../useClassRecord';
import { examChoice, type ImportForm, importOf, newImportForm, otherTermText, withExam } from './importForm';
import { termNote } from './termNote';

type Props = { page: ClassRecordPageState; record: ClassRecord };

/** Makes an examination of the class record from the scores of the learning system. */
export function ImportScoresDialog({ page, record }: Props) {
  // Undefined if the calendar has no dates for this term. It is used for the new form and again
  // whenever another exam is chosen.
  const termEnd = datesOfTerm(page.calendar, record.period.number)?.end;
  // The initial form is made once, so a term end that changes later doesn't overwrite what has
  // been typed.
  const [form, setForm] = useState(() => newImportForm(termEnd));
  // Gives an input its name, value and change handler for one key of the form, with the value
  // typed to that key. Updating from the previous form keeps changes that come in quick succession
  // from undoing each other.
  const field = <Name extends keyof ImportForm>(name: Name) => ({
    name,
    value: form[name],
    onChange: (value: ImportForm[Name]) => setForm((was) => ({ ...was, [name]: value })),
  });
  const subject = record.load.subject?.id;
  // The subject is the dependency: another subject loads another list.
  const exams = useLoad((signal) => listExamsOfSubject(subject, signal), [subject]);
  // A null `exam_id` means manual entry. Title and highest score are then up to the user and the
  // JSON field appears; with an exam chosen, the highest score is read-only.
  const byHand = form.exam_id === null;
  const [today] = useToday();
  const note = termNote(record, page.calendar, today);

  async function submit() {
    const choice = importOf(form);
    // The refusals are keyed by field: joined they make the message, and as an object they go
    // along with it.
    if ('refused' in choice) return page.say(Object.values(choice.refused).join(' '), choice.refused);
    // Manual entry matches no exam, so there is no term to compare and the import goes ahead
    // without a question.
    const exam = exams.data?.find(({ id }) => id === form.exam_id);
    const otherTerm = exam && otherTermText(exam, record);
    // The dialog opens only if there is a text about another term. Declining it ends the submit
    // with the form unchanged.
    const confirmed =
      !otherTerm ||
      (await page.confirmAction({
        title: `Import into ${record.period.label}?`,
        text: otherTerm,
        confirmLabel: `Import into ${record.period.label}`,
      }));
    if (confirmed) await page.importQuilletScores(choice);
  }

  return (
    <RecordForm
      page={page}
      title="Import Quillet examination"
      submitLabel={page.busy ? 'Importing…' : 'Import scores'}
      disabled={exams.loading}
      formClassName="form-grid"
      onSubmit={() => void submit()}
    >
      <p className="form-grid__wide">
        Choose the Quillet exam and where its score should appear in this class record. The import reads the
        current Quillet grades for learners in this section.
      </p>
      {note && <p className="form-grid__wide">{note}</p>}
      {exams.error && (
        <Notice tone="danger" title="The Quillet exams could not be loaded.">
          {exams.error}
        </Notice>
      )}
      <Field label="Quillet exam" name="exam_id">
        {(id) => (
          <Select
            id={id}
            name="exam_id"
            value={form.exam_id ?? ''}
            onChange={({ target }) => {
              // Option values are strings, so ids are compared as strings. The blank option
              // matches no exam, and `withExam` gets undefined for manual entry.
              const exam = exams.data?.find((entry) => String(entry.id) === target.value);
              setForm((was) => withExam(was, exam, termEnd));
            }}
          >
            <option value="">Manual score import…</option>
            {exams.loading && <option disabled>Loading Quillet exams…</option>}
            {exams.data?.map((exam) => (
              <option key={exam.id} value={exam.id}>
                {examChoice(exam, record)}
              </option>
            ))}
          </Select>
        )}
      </Field>
      <ChoiceField
        label="Add examination to"
        choices={examParts.map(({ code, label }) => ({ value: code, label }))}
        {...field('exam_type')}
      />
      <TextField
        label="Examination title"
        required={byHand}
        placeholder="Term examination"
        {...field('title')}
      />
      <TextField
        label={`Highest possible score${byHand ? '' : ' (from Quillet)'}`}
        required
        type="number"
        inputMode="decimal"
        min={1}
        step={0.01}
        readOnly={!byHand}
        {...field('highest_possible_score')}
      />
      <TextField label="Date given" type="date" {...field('date_given')} />
      <TextField label="Time (schedule)" type="time" {...field('time_given')} />
      <TextField
        label="Description"
        className="form-grid__wide"
        placeholder="Imported from Quillet LMS"
        {...field('description')}
      />
      {byHand && (
        <TextAreaField
          label="Manual score JSON"
          className="form-grid__wide"
          spellCheck={false}
          placeholder='[{"student_id": 123, "score": 85}]'
          {...field('scores')}
        />
      )}
    </RecordForm>
  );
}

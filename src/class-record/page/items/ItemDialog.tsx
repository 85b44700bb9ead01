/*
 * Turns one assessment item into editable form state and back into a draft that the page saves.
 * The fields below write into the one `form` state, whichever component draws them. `opened` is
 * the fixed starting point that tells whether anything was changed, and `shown` holds the stored
 * values that a save is measured against. Submitting runs `draftOf`, which yields either a draft
 * for `page.saveItem` or a sentence for the user.
 */
import { useState } from 'react';
import { useToday } from '@/app/dates/useToday';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import { rubricTotal } from '../../rubrics';
import type { ClassRecord, GradeItem } from '../../types';
import { RecordForm } from '../dialogs/RecordForm';
import { ArrangementBuilder } from '../groups/ArrangementBuilder';
import { RubricEditor } from '../groups/RubricEditor';
import type { ClassRecordPageState } from '../useClassRecord';
import { AttendanceFields, AttendanceScore } from './AttendanceFields';
import { draftOf, type ItemForm, isTask, itemFormOf, newItemForm } from './itemForm';
import { KindFields } from './KindFields';
import { termNote } from './termNote';

/**
 * A null `item` means that a new one is being added.
 */
type Props = { page: ClassRecordPageState; record: ClassRecord; item: GradeItem | null };

/** Adds an assessment to the class record, or changes one. */
export function ItemDialog({ page, record, item }: Props) {
  const context = { record, calendar: page.calendar };
  // There is no setter on purpose: the starting form is made once, on the first render. Made again
  // whenever the record is read anew, it would shift the comparison below and let an untouched
  // form look changed.
  const [opened] = useState(() => (item ? itemFormOf(item, context) : newItemForm(context, page.component)));
  const [form, setForm] = useState(opened);
  const [shown, setShown] = useState(item);
  const change = (fields: Partial<ItemForm>) => setForm((was) => ({ ...was, ...fields }));
  // Groups are made by buttons, which leave no trace in a field.
  const unsaved = JSON.stringify(form) !== JSON.stringify(opened);
  // The key names record, term and item, so text left in one item isn't offered in another. A form
  // equal to `opened` passes null, as there is nothing to keep. `shown` is kept beside the form
  // because the two belong together: old text measured against newer stored values would hide that
  // somebody else has saved in between.
  const { offer, end, handOver } = useUnfinishedText({
    keepAs: `class record ${record.load.id}, term ${record.period.number}, item ${item?.id ?? 'new'}`,
    text: unsaved ? { form, shown } : null,
    goOn: (kept) => {
      setForm(kept.form);
      setShown(kept.shown);
    },
  });
  const counted = form.source === 'attendance';
  const [today] = useToday();
  const note = !item && termNote(record, page.calendar, today);

  // A string from `draftOf` is a refusal: it is said to the user and nothing is sent.
  async function save() {
    const draft = draftOf(form, context, item);
    if (typeof draft === 'string') return page.say(draft);
    const theirs = await page.saveItem(draft, shown, handOver);
    // What `saveItem` returns is laid over `shown`, while the form keeps what was typed. With `{
    // title: 'Long quiz' }` the next save is measured against “Long quiz”, so the user can simply
    // save again. For a new item `shown` stays null.
    setShown((was) => was && { ...was, ...theirs });
  }

  return (
    <RecordForm
      page={page}
      title={item ? 'Edit assessment item' : 'Add attendance or assessment'}
      submitLabel={item ? 'Save changes' : 'Add item'}
      unsaved={unsaved}
      onLetGo={end}
      formClassName="form-grid"
      onSubmit={() => void save()}
    >
      {offer}
      {note && <p className="form-grid__wide">{note}</p>}
      <KindFields form={form} setForm={setForm} context={context} item={item} />
      {isTask(form) && (
        <>
          <ArrangementBuilder
            arrangement={form.arrangement}
            scope={form.scope}
            record={record}
            item={item}
            setForm={setForm}
            say={page.say}
          />
          <RubricEditor rubric={form.rubric} setForm={setForm} />
        </>
      )}
      <TextField
        name="title"
        label="Title"
        required
        className="form-grid__wide"
        pattern=".*\S.*"
        // On a phone the keyboard would cover the choices above.
        autoFocus={!item && !page.narrow}
        placeholder={titleExample(form)}
        value={form.title}
        onChange={(title) => change({ title })}
      />
      <TextAreaField
        name="description"
        label="Description"
        className="form-grid__wide"
        value={form.description}
        onChange={(description) => change({ description })}
      />
      {counted ? (
        <>
          <AttendanceScore form={form} context={context} />
          <AttendanceFields form={form} change={change} context={context} />
        </>
      ) : (
        <ScoreAndDate form={form} change={change} />
      )}
    </RecordForm>
  );
}

/**
 * The component is asked first, so an examination has its own example whatever its source is.
 */
function titleExample({ component, source }: ItemForm): string {
  if (component === 'quarterly_exam') return 'e.g. Summative Test 1';
  return source === 'attendance' ? 'e.g. August attendance' : 'e.g. Written Activity 1';
}

type ScoreAndDateProps = {
  form: ItemForm;
  change: (fields: Partial<ItemForm>) => void;
};

/**
 * With a rubric the score is only displayed, as the total of its criteria; `form.highestScore`
 * isn't overwritten and shows again once the rubric is switched off.
 */
function ScoreAndDate({ form, change }: ScoreAndDateProps) {
  const fromRubric = isTask(form) && form.rubric.enabled;
  return (
    <>
      <TextField
        name="highest_possible_score"
        label="Highest possible score"
        required={!fromRubric}
        hint={fromRubric && 'Calculated from the rubric total.'}
        type="number"
        inputMode="decimal"
        min={0.01}
        step={0.01}
        disabled={fromRubric}
        value={fromRubric ? rubricTotal(form.rubric.criteria) : form.highestScore}
        onFocus={({ target }) => target.select()}
        onChange={(highestScore) => change({ highestScore })}
      />
      <TextField
        name="date_given"
        label="Date given"
        hint={
          form.component === 'quarterly_exam' &&
          'Suggested from the school calendar when available; you can still change this date.'
        }
        type="date"
        value={form.dateGiven}
        onChange={(dateGiven) => change({ dateGiven })}
      />
    </>
  );
}

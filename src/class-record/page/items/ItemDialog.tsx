import { type FormEvent, useId, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Field } from '@/app/ui/Field';
import { TextInput } from '@/app/ui/TextInput';
import type { ClassRecord, GradeItem } from '../../types';
import { ClassRecordDialog } from '../../views/ClassRecordDialog';
import type { ClassRecordPageState } from '../useClassRecord';
import { AttendanceFields, AttendanceScore } from './AttendanceFields';
import { draftOf, type ItemForm, itemFormOf, newItemForm } from './itemForm';
import { KindFields } from './KindFields';
import './itemDialogs.css';

type Props = { page: ClassRecordPageState; record: ClassRecord; item: GradeItem | null };

/** Adds an assessment to the class record, or changes one. */
export function ItemDialog({ page, record, item }: Props) {
  const formId = useId();
  const context = { record, calendar: page.calendar };
  const [form, setForm] = useState(() =>
    item ? itemFormOf(item, context) : newItemForm(context, page.narrow ? page.component : 'written_work'),
  );
  const change = (fields: Partial<ItemForm>) => setForm((was) => ({ ...was, ...fields }));
  const counted = form.source === 'attendance';

  function save(event: FormEvent) {
    event.preventDefault();
    const draft = draftOf(form, context, item);
    if (typeof draft === 'string') page.say(draft);
    else void page.saveItem(draft, item);
  }

  return (
    <ClassRecordDialog
      title={item ? 'Edit assessment item' : 'Add attendance or assessment'}
      onClose={page.closeDialog}
      footer={
        <>
          <Button onClick={page.closeDialog}>Cancel</Button>
          <Button type="submit" form={formId} variant="primary" disabled={page.busy}>
            {item ? 'Save changes' : 'Add item'}
          </Button>
        </>
      }
    >
      <form id={formId} className="item-form" onSubmit={save}>
        <KindFields form={form} setForm={setForm} context={context} item={item} />
        <Field label="Title" required className="item-form__wide">
          {(id) => (
            <TextInput
              id={id}
              required
              pattern=".*\S.*"
              // On a phone the keyboard would cover the choices above.
              autoFocus={!item && !page.narrow}
              placeholder={titleExample(form)}
              value={form.title}
              onChange={({ target }) => change({ title: target.value })}
            />
          )}
        </Field>
        <Field label="Description" className="item-form__wide">
          {(id) => (
            <textarea
              id={id}
              className="text-input"
              rows={3}
              value={form.description}
              onChange={({ target }) => change({ description: target.value })}
            />
          )}
        </Field>
        {counted ? (
          <>
            <AttendanceScore form={form} context={context} />
            <AttendanceFields form={form} change={change} context={context} />
          </>
        ) : (
          <ScoreAndDate form={form} change={change} fromRubric={Boolean(item?.rubric_enabled)} />
        )}
      </form>
    </ClassRecordDialog>
  );
}

function titleExample({ component, source }: ItemForm): string {
  if (component === 'quarterly_exam') return 'e.g. Summative Test 1';
  return source === 'attendance' ? 'e.g. August attendance' : 'e.g. Written Activity 1';
}

type ScoreAndDateProps = {
  form: ItemForm;
  change: (fields: Partial<ItemForm>) => void;
  fromRubric: boolean;
};

function ScoreAndDate({ form, change, fromRubric }: ScoreAndDateProps) {
  return (
    <>
      <Field
        label="Highest possible score"
        required={!fromRubric}
        hint={fromRubric && 'Calculated from the rubric total.'}
      >
        {(id) => (
          <TextInput
            id={id}
            type="number"
            inputMode="decimal"
            required
            min={0.01}
            step={0.01}
            disabled={fromRubric}
            value={form.highestScore}
            onFocus={({ target }) => target.select()}
            onChange={({ target }) => change({ highestScore: target.value })}
          />
        )}
      </Field>
      <Field
        label="Date given"
        hint={
          form.component === 'quarterly_exam' &&
          'Suggested from the school calendar when available; you can still change this date.'
        }
      >
        {(id) => (
          <TextInput
            id={id}
            type="date"
            value={form.dateGiven}
            onChange={({ target }) => change({ dateGiven: target.value })}
          />
        )}
      </Field>
    </>
  );
}

import type { Dispatch, SetStateAction } from 'react';
import { Field } from '@/app/ui/Field';
import { Notice } from '@/app/ui/Notice';
import { Select } from '@/app/ui/Select';
import { gradeComponents } from '../../gradeComponents';
import type { ClassRecord, ExamPartCode, GradeComponentCode, GradeItem } from '../../types';
import {
  canShare,
  type ItemContext,
  type ItemForm,
  offeredComponents,
  offeredExamParts,
  withComponent,
  withExamPart,
  withSource,
} from './itemForm';

type Props = {
  form: ItemForm;
  setForm: Dispatch<SetStateAction<ItemForm>>;
  context: ItemContext;
  /** The item that is changed; what kind it is stays as it was. */
  item: GradeItem | null;
};

/** For whom an item is, where its scores come from and where they count. */
export function KindFields({ form, setForm, context, item }: Props) {
  const { record } = context;
  return (
    <>
      {item ? (
        <div className="item-form__wide item-form__facts">
          {canShare(record) && <p>{sharingOf(item, record)}</p>}
          <p>
            {form.source === 'attendance'
              ? 'Source: subject-period attendance'
              : 'Source: regular assessment'}
          </p>
        </div>
      ) : (
        <NewItemKind form={form} setForm={setForm} context={context} />
      )}
      {form.component === 'quarterly_exam' && (
        <Field label="Examination type" required className="item-form__wide">
          {(id) => (
            <Select
              id={id}
              required
              value={form.examPart}
              onChange={({ target }) => {
                const examPart = target.value as ExamPartCode;
                setForm((was) => (item ? { ...was, examPart } : withExamPart(was, examPart, context)));
              }}
            >
              {offeredExamParts(record).map(({ code, label }) => (
                <option key={code} value={code}>
                  {label}
                </option>
              ))}
            </Select>
          )}
        </Field>
      )}
      {form.source === 'attendance' && (
        <div className="item-form__wide">
          <Notice>
            Select Monthly or Entire Term coverage. Only saved marks for the selected subject teacher and
            exact class-program period are included. P/L count as attended, A/C count as zero, and learners
            without saved marks remain blank.
          </Notice>
        </div>
      )}
    </>
  );
}

function sharingOf({ item_scope }: GradeItem, { section_scope, load }: ClassRecord): string {
  if (item_scope === 'subsection') return `This assessment stays only in ${load.section?.name}.`;
  const names = section_scope?.subsections?.map(({ name }) => name).join(' and ');
  return `This assessment is shared across ${section_scope?.base_name} and appears in ${names}.`;
}

function NewItemKind({ form, setForm, context }: Omit<Props, 'item'>) {
  const { record } = context;
  const section = record.load.section?.name;
  const offered = offeredComponents(record, form.source);
  return (
    <>
      {canShare(record) && (
        <Field
          label="Item coverage"
          className="item-form__wide"
          hint={`Shared items appear in every subsection and may group learners across them. Subsection items stay only in ${section}.`}
        >
          {(id) => (
            <Select
              id={id}
              value={form.scope}
              onChange={({ target }) => {
                const scope = target.value as ItemForm['scope'];
                setForm((was) => ({ ...was, scope }));
              }}
            >
              <option value="shared">Share with whole section ({record.section_scope?.base_name})</option>
              <option value="subsection">Keep in this subsection ({section})</option>
            </Select>
          )}
        </Field>
      )}
      <Field label="Item source">
        {(id) => (
          <Select
            id={id}
            value={form.source}
            onChange={({ target }) => {
              const source = target.value as ItemForm['source'];
              setForm((was) => withSource(was, source, context));
            }}
          >
            <option value="manual">Regular assessment item</option>
            <option value="attendance">Subject-period attendance</option>
          </Select>
        )}
      </Field>
      <Field label="Component">
        {(id) => (
          <Select
            id={id}
            value={form.component}
            onChange={({ target }) => {
              const component = target.value as GradeComponentCode;
              setForm((was) => withComponent(was, component, context));
            }}
          >
            {gradeComponents
              .filter(({ code }) => offered.includes(code))
              .map(({ code, label }) => (
                <option key={code} value={code}>
                  {label}
                </option>
              ))}
          </Select>
        )}
      </Field>
    </>
  );
}

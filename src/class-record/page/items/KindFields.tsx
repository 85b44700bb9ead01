/*
 * Shows what kind of item the form holds and, for a new one, lets the user choose it. An existing
 * item has its coverage and source as plain text, whereas a new one gets the choices of
 * `NewItemKind`. The examination type stands apart from both, since it can still be changed later.
 * Each choice hands `setForm` a function of the latest form, mostly through helpers that also take
 * the record and calendar.
 */
import type { Dispatch, SetStateAction } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { gradeComponents } from '../../gradeComponents';
import type { ClassRecord, GradeItem } from '../../types';
import { withoutGroups } from '../groups/arrangement';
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
import './KindFields.css';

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
  // The examination type has two ways to change. For an existing item only `examPart` is replaced,
  // so the other saved values stay as they are; for a new one `withExamPart` gets the whole form
  // and the context.
  return (
    <>
      {item ? (
        <div className="form-grid__wide kind-fields__facts">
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
        <ChoiceField
          label="Examination type"
          required
          className="form-grid__wide"
          choices={offeredExamParts(record)}
          value={form.examPart}
          onChange={(examPart) =>
            setForm((was) => (item ? { ...was, examPart } : withExamPart(was, examPart, context)))
          }
        />
      )}
      {form.source === 'attendance' && (
        <div className="form-grid__wide">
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

/**
 * Called only where `canShare` holds for the record. Any scope other than “subsection” reads as
 * shared. With subsections Rosal and Sampaguita, the sentence ends in “appears in Rosal and
 * Sampaguita.”
 */
function sharingOf({ item_scope }: GradeItem, { section_scope, load }: ClassRecord): string {
  if (item_scope === 'subsection') return `This assessment stays only in ${load.section?.name}.`;
  const names = section_scope?.subsections?.map(({ name }) => name).join(' and ');
  return `This assessment is shared across ${section_scope?.base_name} and appears in ${names}.`;
}

/**
 * Another coverage drops the groups made so far, because shared items may group learners across
 * subsections and such groups wouldn't fit an item of one subsection. Source and component aren't
 * set as bare fields either: `withSource` and `withComponent` return the whole next form.
 */
function NewItemKind({ form, setForm, context }: Omit<Props, 'item'>) {
  const { record } = context;
  const section = record.load.section?.name;
  // The list depends on the source, so it is worked out anew on each render. Filtering
  // `gradeComponents` by it, rather than mapping over it, keeps the order and labels of that
  // table.
  const offered = offeredComponents(record, form.source);
  return (
    <>
      {canShare(record) && (
        <ChoiceField
          label="Item coverage"
          className="form-grid__wide"
          hint={`Shared items appear in every subsection and may group learners across them. Subsection items stay only in ${section}.`}
          choices={[
            { value: 'shared', label: `Share with whole section (${record.section_scope?.base_name})` },
            { value: 'subsection', label: `Keep in this subsection (${section})` },
          ]}
          value={form.scope}
          onChange={(scope) =>
            setForm((was) => ({ ...was, scope, arrangement: withoutGroups(was.arrangement) }))
          }
        />
      )}
      <ChoiceField
        label="Item source"
        choices={[
          { value: 'manual', label: 'Regular assessment item' },
          { value: 'attendance', label: 'Subject-period attendance' },
        ]}
        value={form.source}
        onChange={(source) => setForm((was) => withSource(was, source, context))}
      />
      <ChoiceField
        label="Component"
        choices={gradeComponents
          .filter(({ code }) => offered.includes(code))
          .map(({ code, label }) => ({ value: code, label }))}
        value={form.component}
        onChange={(component) => setForm((was) => withComponent(was, component, context))}
      />
    </>
  );
}

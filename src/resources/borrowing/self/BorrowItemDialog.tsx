/*
 * Renders the form in which a learner asks to borrow one item. The form's values belong to the
 * caller: each edit produces a whole new form that is handed to onChange, so closing the dialog
 * loses nothing. Item and class go through their own functions from selfBorrowForm, while the
 * remaining fields are bound by the small helper field. The chosen class in turn decides who can
 * be named as accountable.
 */
import { type ReactNode, useId } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FormDialog } from '@/app/ui/FormDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import type { Actions } from '../../useActions';
import type { SelfBorrowOptions } from '../records';
import { type SelfBorrowForm, selectSchedule, selectSelfBorrowItem, signatories } from './selfBorrowForm';
import './BorrowItemDialog.css';

/**
 * The caller owns the form and the submission; this component only displays and reports.
 */
type Props = {
  options: SelfBorrowOptions;
  form: SelfBorrowForm;
  /** To go on with what was typed before. */
  offer: ReactNode;
  /**
   * Receives the complete form, not just the changed field.
   */
  onChange: (form: SelfBorrowForm) => void;
  /**
   * State of the running submission; its busy flag changes the button's label and locks the
   * fields.
   */
  write: Actions['form'];
  /** The device is not at school, as far as it knows. */
  disabled: boolean;
  onSubmit: () => void;
  onClose: () => void;
};

/** Asks for one item for one of today's classes. What was entered stays when it is closed. */
export function BorrowItemDialog({
  options,
  form,
  offer,
  onChange,
  write,
  disabled,
  onSubmit,
  onClose,
}: Props) {
  const { student, items, schedules, purposes } = options;
  // Keeps the ids of the two suggestion lists unique on the page, so each input finds its own
  // list.
  const listId = useId();
  // Undefined until a class is chosen, or when the stored key is not among the offered classes;
  // signatories has to cope with that.
  const schedule = schedules.find(({ key }) => key === form.schedule_key);
  const { choices, hint } = signatories(form, schedule);
  // Binds one input to the form field of the same name, and the type parameter keeps the value's
  // type tied to that name. Item and class are not bound this way, because selectSelfBorrowItem
  // and selectSchedule build the next form for them.
  const field = <Name extends keyof SelfBorrowForm>(name: Name) => ({
    name,
    value: form[name],
    // Copies the form and replaces one field, leaving the caller's object unchanged.
    onChange: (value: SelfBorrowForm[Name]) => onChange({ ...form, [name]: value }),
  });
  // The props after the spread of write win over any of the same name inside it, so their order
  // matters. Nothing is marked as unsaved because the entries outlive the dialog. The item
  // suggestions carry labels rather than ids, which is why the typed text is passed on together
  // with the items. The fieldset locks its inputs while the request is being sent.
  return (
    <FormDialog
      size="lg"
      eyebrow="Student self-borrowing"
      title="Borrow one item"
      submitLabel={write.busy ? 'Submitting…' : 'Submit borrowing request'}
      {...write}
      disabled={disabled}
      unsaved={false}
      onSubmit={onSubmit}
      onClose={onClose}
    >
      {offer}
      {student && (
        <p>
          <strong>{student.full_name}</strong>
          <br />
          {[student.grade_name, student.section_name, 'Personal borrowing', 'Quantity 1']
            .filter(Boolean)
            .join(' · ')}
        </p>
      )}
      <fieldset className="form-grid borrow-item" disabled={write.busy}>
        <TextField
          label="Select item"
          name="item_id"
          required
          list={`${listId}-items`}
          autoComplete="off"
          placeholder="Type an item name or code"
          hint="Only available, non-consumable items from your school are suggested."
          value={form.item_label}
          onChange={(text) => onChange(selectSelfBorrowItem(form, text, items))}
        />
        <datalist id={`${listId}-items`}>
          {items.map(({ id, option_label }) => (
            <option key={id} value={option_label} />
          ))}
        </datalist>
        <ChoiceField
          label="Scheduled class period"
          name="schedule_key"
          required
          blank="Select today’s class"
          choices={schedules.map(({ key, label }) => ({ value: key, label }))}
          hint="Any authorized class scheduled today may be selected while your school location is verified."
          value={form.schedule_key}
          onChange={(key) => onChange(selectSchedule(form, key))}
        />
        <ChoiceField
          label="Accountable teacher / custodian"
          required
          choices={choices}
          hint={hint}
          {...field('signatory_choice')}
        />
        <TextField
          label="Purpose"
          required
          list={`${listId}-purposes`}
          placeholder="Why do you need this item?"
          hint="Previously saved purposes appear as suggestions."
          {...field('purpose')}
        />
        <datalist id={`${listId}-purposes`}>
          {purposes.map(({ purpose }) => (
            <option key={purpose} value={purpose} />
          ))}
        </datalist>
        <TextField
          label="Item / equipment number"
          maxLength={100}
          placeholder="Laptop #1 or property number"
          hint="This identifies the exact unit, not only its item type."
          {...field('equipment_number')}
        />
        <TextField
          label="Serial / SNID"
          maxLength={100}
          placeholder="Enter only when this unit has no saved serial"
          hint="Once accepted at release, the serial remains bound to this equipment number."
          {...field('serial_number')}
        />
        <TextAreaField
          className="form-grid__wide"
          label="Description"
          maxLength={2_000}
          placeholder="Description, type, model, color, or identifying details"
          hint="Add details that help the approver and custodian identify the item."
          {...field('item_description')}
        />
      </fieldset>
    </FormDialog>
  );
}

/*
 * Records one transaction by hand: it loads the options for its choices, then shows a form whose
 * draft is held by `SaveDialog` and handed to the fields. On saving, the location is obtained,
 * `transactionBody` builds the request from the draft and that location, and `recordTransaction`
 * sends it. The outcome goes to the caller through `onSaved` or `onRefused`, and it is the caller
 * that takes the dialog off the page.
 */
import { useId } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { TextField } from '@/app/ui/TextField';
import { releaseConditions } from '../../borrowing/workflow/inspection';
import { withLocation } from '../../withLocation';
import { getInventoryOptions, recordTransaction } from '../api';
import { FormSectionHeader } from '../FormSectionHeader';
import { transactionFormDefaults } from '../formDefaults';
import { transactionTypeFilter } from '../vocabulary';
import { BorrowerFields, staffChoices } from './BorrowerFields';
import { classTypes, itemChoices, transactionBody } from './transactionForm';
import './NewTransactionDialog.css';

/**
 * The transactions page answers these differently: a save closes the dialog and reloads the list,
 * while a refusal only lets the list catch up and leaves the form open for another try.
 */
type Props = { onSaved: () => void; onRefused: () => void; onClose: () => void };

/** Hands an item out, or takes one in, without a request. */
export function NewTransactionDialog({ onSaved, onRefused, onClose }: Props) {
  // Ties the purpose field to its `datalist`. A generated id can't clash with another element's,
  // even if the dialog were on the page twice.
  const listId = useId();
  // Names and LRNs of the whole school: only for as long as somebody chooses among them.
  const {
    data: options,
    error,
    reload,
  } = useLoad((signal) => getInventoryOptions({ students: true }, signal), []);
  // Shared by the waiting dialog and the form, so that size and heading stay the same when one
  // takes over from the other. `as const` keeps `size` the literal "lg", where a plain object
  // would widen it to string.
  const frame = {
    size: 'lg',
    eyebrow: 'New inventory transaction',
    title: 'Record transaction',
    onClose,
  } as const;
  // The form is mounted only once the options are there, as its choices and the purpose
  // suggestions read them without a check. Until then the panel shows either the wait or the
  // error, and its retry runs the same load again.
  if (!options) {
    return (
      <ModalDialog {...frame} open>
        <StatePanel type={error ? 'error' : 'loading'} compact message={error} onRetry={reload} />
      </ModalDialog>
    );
  }
  // Inside `save`, the parameter `options` hides the loaded options: it comes from `SaveDialog`
  // and is passed on with the request. Picking a class type also sets the duration to that type's
  // minutes, or to 60 if it has none, which overwrites a number typed before. The duration can
  // still be edited afterwards, and the two quick buttons set 60 or 120 without touching the class
  // type. The start and due times are shown and required only for a borrower who isn't a student,
  // with the start as the earliest due time.
  return (
    <SaveDialog
      {...frame}
      keepAs="inventory transaction"
      record={transactionFormDefaults}
      save={(form, options) =>
        withLocation((location) => recordTransaction(transactionBody(form, location), options))
      }
      fallback="Transaction could not be recorded."
      submitLabel="Record transaction"
      busyLabel="Recording…"
      onSaved={onSaved}
      onRefused={onRefused}
    >
      {(field, { draft, change }) => (
        <>
          <FormSectionHeader
            icon="item"
            title="Item and borrower"
            description="Select the item and the person receiving it."
          />
          <ChoiceField
            label="Item"
            required
            blank="Select item"
            choices={itemChoices(options.items)}
            {...field('item_id')}
          />
          <ChoiceField label="Type" choices={transactionTypeFilter} {...field('transaction_type')} />
          <TextField label="Quantity" type="number" min={1} required {...field('quantity')} />
          <BorrowerFields options={options} field={field} form={draft} change={change} />

          <FormSectionHeader
            icon="calendar"
            title="Schedule and accountability"
            description="Choose the responsible teacher and borrowing duration."
          />
          <ChoiceField
            label="Tagged teacher / lender"
            blank="Auto from current class schedule"
            choices={staffChoices(options.staff)}
            {...field('lender_user_id')}
          />
          <ChoiceField
            label="Class type"
            choices={classTypes}
            {...field('class_type')}
            onChange={(type) =>
              change({
                class_type: type,
                duration_allowed_mins: classTypes.find(({ value }) => value === type)?.minutes ?? 60,
              })
            }
          />
          <TextField
            label="Duration minutes"
            type="number"
            min={1}
            required
            {...field('duration_allowed_mins')}
          />
          <div className="quick-durations">
            <Button size="sm" onClick={() => change({ duration_allowed_mins: 60 })}>
              Regular class · 1 hour
            </Button>
            <Button size="sm" onClick={() => change({ duration_allowed_mins: 120 })}>
              TechPro / TVL · 2 hours
            </Button>
          </div>
          {draft.borrower_type !== 'student' && (
            <>
              <TextField label="Borrowing starts" type="datetime-local" required {...field('borrow_time')} />
              <TextField
                label="Return due"
                type="datetime-local"
                required
                min={draft.borrow_time}
                hint="The borrower is prompted before and when this time is reached."
                {...field('due_time')}
              />
            </>
          )}

          <FormSectionHeader
            icon="stock"
            title="Condition and identification"
            description="Confirm the equipment details before release."
          />
          <TextField
            label="Equipment number"
            placeholder="Laptop #1 / property number"
            maxLength={100}
            {...field('equipment_number')}
          />
          <TextField
            label="Serial / SNID"
            placeholder="Saved permanently after first entry"
            maxLength={100}
            {...field('serial_number')}
          />
          <ChoiceField
            label="Release condition"
            choices={releaseConditions}
            {...field('release_condition')}
          />
          <TextField
            label="Purpose"
            list={listId}
            placeholder="Borrowing purpose; new entries become searchable after saving"
            {...field('purpose')}
          />
          <datalist id={listId}>
            {options.purposes.map(({ purpose }) => (
              <option key={purpose} value={purpose} />
            ))}
          </datalist>
          <TextField
            label="Condition / remarks"
            placeholder="Record equipment condition, known issue, or safe-use note while still functional"
            maxLength={2_000}
            {...field('remarks')}
          />
        </>
      )}
    </SaveDialog>
  );
}

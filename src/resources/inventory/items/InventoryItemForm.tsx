/*
 * Adds or edits an inventory item in a save dialog. `itemToForm` turns the item into form values,
 * and `formToItemPayload` turns the draft back into a request body when it is saved. An item with
 * an id is changed, one without is added, even when some of its fields are already known. The
 * component keeps no state of its own: `field` ties the inputs to the draft that `SaveDialog`
 * holds.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { choicesOf, withHeld } from '@/app/ui/heldChoice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { changedFields } from '../../changedFields';
import { addItem, changeItem, type InventoryItem, type InventoryOptions, type ItemBody } from '../api';
import { FormSectionHeader } from '../FormSectionHeader';
import { IconField } from '../IconField';
import { inventoryConditions } from '../vocabulary';
import { formToItemPayload, itemToForm } from './itemForm';

type ItemChoices = Pick<InventoryOptions, 'categories' | 'locations' | 'staff'>;

/**
 * Kept outside the component so that the default is the same object on each render.
 */
const noChoices: ItemChoices = { categories: [], locations: [], staff: [] };

type Props = {
  /** Without an id it is a new item, of which some fields may be known. */
  item?: Partial<InventoryItem>;
  /** Until they are here, what the item holds is the only choice. */
  options?: ItemChoices;
  onClose: () => void;
  /**
   * Receives the item that the request gave back, which may differ from what was typed.
   */
  onSaved: (item: InventoryItem) => void;
};

/**
 * Leaves out null and empty parts, so a category `Laptops` without a type reads `Laptops`, with no
 * separator left dangling.
 */
const joined = (...parts: (string | null)[]) => parts.filter(Boolean).join(' · ');

export function InventoryItemForm({ item = {}, options = noChoices, onClose, onSaved }: Props) {
  // If `available_qty` is missing, the whole quantity counts as available, so nothing is taken to
  // be lent. For a blank new item both are 0.
  const { id, quantity = 0, available_qty = quantity } = item;
  // With a quantity of 10 and 7 available this is 3, and the hint reads `Counts what is lent, too:
  // 3 now.` At 0 or below the hint leaves the number out.
  const lent = quantity - available_qty;
  const shown = itemToForm(item);
  // Ids become strings because choice fields work with text. The id is renamed to `value` here so
  // that it does not hide the `id` of the item itself.
  const categories = options.categories.map(({ id: value, name, type }) => ({
    value: String(value),
    label: joined(name, type),
  }));
  const staff = options.staff.map(({ id: value, full_name, role }) => ({
    value: String(value),
    label: joined(full_name, role),
  }));

  // Known fields of a new item, such as a preset category, reach the form through `record` alone;
  // `stored` stays undefined without an id. The `keepAs` key differs from item to item, while all
  // new items share `new`. An existing item must state its quantity and may go down to 0; a new
  // one may leave it blank, but a number must be at least 1.
  return (
    <SaveDialog<ItemBody, InventoryItem>
      size="lg"
      eyebrow={id ? 'Edit inventory item' : 'Inventory items'}
      title={id ? item.name : 'Add inventory item'}
      submitLabel="Save item"
      fallback="Inventory item could not be saved."
      keepAs={`inventory item ${id ?? 'new'}`}
      record={shown}
      stored={id ? item : undefined}
      save={(draft, saving) => {
        // The conversion comes first so that `changedFields` works on request values and not on
        // form texts. If only the name of an item was edited, the request then carries the name
        // and nothing else, and stock or custodian stay as the server has them.
        const body = formToItemPayload(draft);
        return id ? changeItem(id, changedFields(body, saving), saving) : addItem(body, saving);
      }}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <FormSectionHeader
            icon="item"
            title="Item details"
            description="Identify the item and where it is kept."
          />
          <TextField label="Name" required {...field('name')} />
          <TextField label="Code / asset tag" {...field('code')} />
          <ChoiceField
            label="Category"
            blank="Uncategorized"
            choices={withHeld(categories, item.category_id, item.category_name)}
            {...field('category_id')}
          />
          <ChoiceField
            label="Location"
            blank="Unassigned"
            choices={withHeld(choicesOf(options.locations), item.location_id, item.location_name)}
            {...field('location_id')}
          />
          <TextField label="Brand" {...field('brand')} />
          <TextField label="Model" {...field('model')} />
          <TextField label="Serial number" {...field('serial_number')} />
          <TextField label="Property number" {...field('property_number')} />
          <FormSectionHeader
            icon="image"
            title="Item appearance"
            description="Choose an icon or an optional image."
          />
          <IconField {...field('icon')} />
          <TextField label="HTTPS image URL" type="url" placeholder="https://…" {...field('image_url')} />
          <FormSectionHeader
            icon="stock"
            title="Stock and accountability"
            description="Set stock levels, condition, and the person responsible."
          />
          <TextField
            label="Quantity"
            hint={`Counts what is lent, too${lent > 0 ? `: ${lent} now` : ''}.`}
            type="number"
            min={id ? 0 : 1}
            required={Boolean(id)}
            {...field('quantity')}
          />
          <TextField label="Unit" {...field('unit')} />
          <ChoiceField
            label="Condition"
            choices={withHeld(inventoryConditions, item.condition)}
            {...field('condition')}
          />
          <ChoiceField
            label="Custodian"
            blank="No custodian"
            choices={withHeld(staff, item.custodian_user_id, item.custodian_name)}
            {...field('custodian_user_id')}
          />
          <FormSectionHeader
            icon="calendar"
            title="Acquisition and borrowing"
            description="Record acquisition details and borrowing limits."
          />
          <DateField label="Acquired" type="date" optional {...field('acquisition_date')} />
          <TextField label="Cost" type="number" min={0} step={0.01} {...field('acquisition_cost')} />
          <TextField label="Minimum stock" type="number" min={0} {...field('min_stock')} />
          <TextField label="Max borrow hours" type="number" min={0} {...field('max_borrow_hours')} />
          <Checkbox label="Consumable item" {...field('is_consumable')} />
          <TextAreaField label="Description" className="form-grid__wide" {...field('description')} />
        </>
      )}
    </SaveDialog>
  );
}

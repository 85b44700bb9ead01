/*
 * Adds or edits one inventory category in a save dialog. `categoryToForm` supplies the starting
 * values, and `SaveDialog` passes the edited draft to `save`. An existing category is sent with
 * its changed fields only, a new one with the whole draft.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { changedFields } from '../../changedFields';
import { addCategory, type CategoryBody, changeCategory, type InventoryCategory } from '../api';
import { IconField } from '../IconField';
import { categoryToForm } from './itemForm';

const types = ['building', 'equipment', 'consumable', 'material'].map((type) => ({
  value: type,
  label: type,
}));

type Props = { category?: InventoryCategory; onClose: () => void; onSaved: () => void };

/**
 * Whether `category` is given decides everything that differs between adding and editing: the
 * title, the `keepAs` key and the request.
 */
export function InventoryCategoryForm({ category, onClose, onSaved }: Props) {
  // Its type is also handed to `withHeld`, so that a category whose type is not among the four in
  // `types` still has it as a choice.
  const shown = categoryToForm(category);
  return (
    <SaveDialog<CategoryBody, unknown>
      size="sm"
      eyebrow="Items & Categories"
      title={category ? `Edit ${category.name}` : 'Add inventory category'}
      submitLabel="Save category"
      fallback="Inventory category could not be saved."
      keepAs={`inventory category ${category?.id ?? 'new'}`}
      record={shown}
      stored={category}
      save={(draft, saving) =>
        category
          ? changeCategory(category.id, changedFields(draft, saving), saving)
          : addCategory(draft, saving)
      }
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <TextField label="Name" required {...field('name')} />
          <ChoiceField label="Type" choices={withHeld(types, shown.type)} {...field('type')} />
          <IconField {...field('icon')} />
          <TextAreaField label="Description" rows={4} {...field('description')} />
        </>
      )}
    </SaveDialog>
  );
}

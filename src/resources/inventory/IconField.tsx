import type { ComponentProps } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { inventoryIconKeys } from './icons';

type Props = Omit<ComponentProps<typeof ChoiceField>, 'label' | 'choices' | 'blank'>;

const icons = inventoryIconKeys.map((key) => ({ value: key, label: key }));

/** The sign of an item, a category or a place; without one, its name suggests it. */
export const IconField = (field: Props) => (
  <ChoiceField
    {...field}
    label="Suggested icon"
    blank="Automatic suggestion"
    choices={withHeld(icons, field.value)}
  />
);

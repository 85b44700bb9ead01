/*
 * Offers the given specializations as suggestions under a text field, yet lets any text be typed
 * and hands it on unmatched; finding the entry that belongs to it is left to the owner.
 */
import { useId } from 'react';
import { TextField } from '@/app/ui/TextField';
import { codeAndName, type Specialization } from './placement';

type Props = {
  required?: boolean;
  disabled?: boolean;
  hint: string;
  offered: readonly Specialization[];
  value: string;
  onChange: (text: string) => void;
};

/** A text that is matched with the specializations of the curriculum. */
export function SpecializationField({ offered, ...field }: Props) {
  // Joins the input to its suggestions; a fixed id would clash if the field stood on a page twice.
  const listId = useId();
  return (
    <>
      <TextField
        {...field}
        label="Specialization"
        list={listId}
        placeholder="Type or select a specialization"
        autoComplete="off"
      />
      <datalist id={listId}>
        {offered.map((entry) => (
          <option key={entry.id} value={codeAndName(entry)}>
            {entry.nc_level}
          </option>
        ))}
      </datalist>
    </>
  );
}

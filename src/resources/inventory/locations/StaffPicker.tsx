/*
 * Shows staff as checkboxes and reports the selection through onChange. The parent owns the chosen
 * ids; only the search text is kept here, and it narrows which accounts are offered.
 */
import { useState } from 'react';
import { finderOf } from '@/app/textSearch';
import { Checkbox } from '@/app/ui/Checkbox';
import { SearchBox } from '@/app/ui/SearchBox';
import type { InventoryStaff } from '../records';
import './StaffPicker.css';

type Props = {
  label: string;
  name: string;
  staff: readonly InventoryStaff[];
  value: readonly number[];
  error?: string;
  /**
   * Receives the whole new selection, not just the id that changed: ticking 8 turns [3] into [3,
   * 8], and unticking 3 then leaves [8].
   */
  onChange: (ids: number[]) => void;
};

/** One or more accounts. Whoever is chosen stays in sight, whatever is searched for. */
export function StaffPicker({ label, name, staff, value, error, onChange }: Props) {
  const [search, setSearch] = useState('');
  const finds = finderOf(search);
  // Without the first test a search could hide a ticked box, and it could not be unticked until
  // the search was cleared. The order of staff is kept.
  const offered = staff.filter(({ id, full_name, role }) => value.includes(id) || finds(full_name, role));
  return (
    <fieldset className="staff-picker form-grid__wide">
      <legend className="field__label">{label}</legend>
      {staff.length > 12 && <SearchBox label="Search staff" value={search} onChange={setSearch} />}
      <div className="staff-picker__list">
        {offered.map(({ id, full_name, role }) => (
          <Checkbox
            key={id}
            name={name}
            value={value.includes(id)}
            onChange={(ticked) => onChange(ticked ? [...value, id] : value.filter((other) => other !== id))}
            label={
              <>
                {full_name}
                <small>{role}</small>
              </>
            }
          />
        ))}
      </div>
      {error && (
        <p className="field__error" role="alert">
          {error}
        </p>
      )}
    </fieldset>
  );
}

/*
 * Renders one dropdown for each designation of a teacher, with an option to drop a row once there
 * is more than one. It keeps no state: the rows come from the edits object handed in, and the
 * choices are worked out anew at each render.
 */
import { Plus, Trash2 } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { Select } from '@/app/ui/Select';
import { directoryOptionLists } from '../entityFields';
import type { TeacherEdits } from './useTeacherEdits';
import './DesignationRows.css';

const known = directoryOptionLists.designation.map(([name]) => name);

export function DesignationRows({ edits, disabled }: { edits: TeacherEdits; disabled: boolean }) {
  const { rows, loading } = edits;
  // Held designations that the fixed list lacks are added, so that a row with such a name still
  // has an option to show. Blank rows are left out because the empty option is written by hand
  // below. The Set keeps the option keys unique: known A and B with rows C, blank, C give A, B, C.
  const choices = [...new Set([...known, ...rows.filter(Boolean)])];
  return (
    <fieldset className="designation-rows form-grid__wide" disabled={disabled || loading}>
      <legend>Designations</legend>
      <p>Add every role held by this teacher. Leave one blank when none.</p>
      {rows.map((row, index) => (
        // Rows have no identity but their place.
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <div key={index}>
          <Select
            aria-label={`Designation ${index + 1}`}
            value={row}
            onChange={({ target }) => edits.setRow(index, target.value)}
          >
            <option value="">No designation</option>
            {choices.map((choice) => (
              <option key={choice}>{choice}</option>
            ))}
          </Select>
          {rows.length > 1 && (
            <IconButton
              icon={Trash2}
              label={`Remove designation ${index + 1}`}
              onClick={() => edits.removeRow(index)}
            />
          )}
        </div>
      ))}
      <Button size="sm" icon={Plus} onClick={edits.addRow}>
        Add another designation
      </Button>
    </fieldset>
  );
}

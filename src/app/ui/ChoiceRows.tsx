import { Plus, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from './Button';
import { IconButton } from './IconButton';
import { Select } from './Select';
import './ChoiceRows.css';

type Props = {
  legend: string;
  hint?: ReactNode;
  error?: ReactNode;
  /** What one row is called: "designation". */
  item: string;
  blank: string;
  choices: readonly string[];
  /** None chosen shows one empty row. */
  value: readonly string[];
  /** Of those chosen, what the user can't take back. */
  fixed?: readonly string[];
  disabled?: boolean;
  onChange: (value: string[]) => void;
};

const nameOf = (item: string) => item.charAt(0).toUpperCase() + item.slice(1);

/** As many choices from one list as apply, a row for each. */
export function ChoiceRows({
  legend,
  hint,
  error,
  item,
  blank,
  choices,
  value,
  fixed = [],
  disabled,
  onChange,
}: Props) {
  const rows = value.length ? value : [''];
  // Who holds something that is no longer offered keeps it.
  const options = [...new Set([...choices, ...rows])].filter(Boolean);
  return (
    <fieldset className="choice-rows form-grid__wide" disabled={disabled}>
      <legend>{legend}</legend>
      {hint && <p>{hint}</p>}
      {rows.map((row, index) => (
        // Rows have no identity but their place.
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <div key={index}>
          <Select
            aria-label={`${nameOf(item)} ${index + 1}`}
            value={row}
            disabled={fixed.includes(row)}
            onChange={({ target }) => onChange(rows.map((was, at) => (at === index ? target.value : was)))}
          >
            <option value="">{blank}</option>
            {options
              .filter((choice) => choice === row || !rows.includes(choice))
              .map((choice) => (
                <option key={choice}>{choice}</option>
              ))}
          </Select>
          {(rows.length > 1 || row) && !fixed.includes(row) && (
            <IconButton
              icon={Trash2}
              label={`Remove ${item} ${row}`.trim()}
              onClick={() => onChange(rows.filter((_, at) => at !== index))}
            />
          )}
        </div>
      ))}
      {error && (
        <p className="field__error" role="alert">
          {error}
        </p>
      )}
      <Button size="sm" icon={Plus} onClick={() => onChange([...rows, ''])}>
        Add another {item}
      </Button>
    </fieldset>
  );
}

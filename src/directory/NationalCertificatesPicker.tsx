/*
 * Lets certificates be ticked in a list grouped by area or typed by hand, and gives them to the
 * parent as one text separated by commas. A typed name joins that text as soon as it is complete
 * and stays pending until it is added or typed over. The chosen names are read from the parent's
 * value at each render, so only the typed text, the pending name and the error are kept here.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { counted } from '@/app/ui/counted';
import { TextField } from '@/app/ui/TextField';
import { customCertificate, joinUnique, nationalCertificatesByArea, splitList } from './credentials';
import './NationalCertificatesPicker.css';

type Props = {
  /** The names, separated by commas. */
  value: string;
  onChange: (names: string) => void;
  disabled?: boolean;
};

/**
 * A chosen name that isn't in this set is listed under "Manually added".
 */
const catalogued = new Set(Object.values(nationalCertificatesByArea).flat());

export function NationalCertificatesPicker({ value, onChange, disabled = false }: Props) {
  const [typed, setTyped] = useState('');
  // It counts from the key press on that completes it: many save without a look at its button.
  const [pending, setPending] = useState('');
  const [problem, setProblem] = useState('');
  // What is being saved stays when another name is typed.
  if (disabled && pending) {
    // Set while rendering, so React renders again at once. Pending is then empty, which keeps this
    // from repeating.
    setPending('');
    setTyped('');
  }
  const all = splitList(value);
  // The pending name counts in the total but has no tick yet, since it may still change with the
  // next key.
  const selected = all.filter((name) => name !== pending);
  const manual = selected.filter((name) => !catalogued.has(name));

  function toggle(name: string) {
    // Typed, and then found in the list.
    if (name === pending) return add();
    // Removes the name if it is there and adds it otherwise, keeping the order of the rest.
    onChange(joinUnique(all.includes(name) ? all.filter((other) => other !== name) : [...all, name]));
  }

  function type(text: string) {
    const custom = customCertificate(text, selected);
    const name = 'name' in custom ? custom.name : '';
    // Starting from selected drops the former pending name: when "Tile Setting NC I" grows into
    // "Tile Setting NC II", only the second remains. A text that is no longer complete takes its
    // name out again.
    if (name !== pending) onChange(joinUnique(name ? [...selected, name] : selected));
    setPending(name);
    setTyped(text);
    setProblem('');
  }

  function add() {
    // The parent already has the name from typing, so ending the pending state is enough to make
    // it an ordinary choice.
    const custom = customCertificate(typed, selected);
    if ('problem' in custom) return setProblem(custom.problem);
    setPending('');
    setTyped('');
  }

  // The group for manual names comes last, and only when there are some.
  const areas = [
    ...Object.entries(nationalCertificatesByArea),
    ...(manual.length ? [['Manually added', manual] as const] : []),
  ];
  return (
    <div className="certificates-picker">
      <details>
        <summary>
          {all.length ? `${counted(all.length, 'certificate')} selected` : 'Select national certificates'}
        </summary>
        {areas.map(([area, names]) => (
          <fieldset key={area} disabled={disabled}>
            <legend>{area}</legend>
            {names.map((name) => (
              <Checkbox
                key={name}
                label={name}
                value={selected.includes(name)}
                onChange={() => toggle(name)}
              />
            ))}
          </fieldset>
        ))}
        <fieldset disabled={disabled}>
          <legend>Add another certificate</legend>
          <TextField
            label="Custom national certificate"
            placeholder="e.g. Tile Setting NC II"
            hint={
              typed.trim() && !pending
                ? 'Not added yet: its name ends in NC I, NC II, NC III, or NC IV.'
                : 'Add a TESDA certificate that is not yet in the list.'
            }
            maxLength={150}
            error={problem}
            value={typed}
            onChange={type}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return;
              // Enter in a text field would otherwise submit the form around it.
              event.preventDefault();
              add();
            }}
          />
          <Button size="sm" disabled={!typed.trim()} onClick={add}>
            Add certificate
          </Button>
        </fieldset>
      </details>
      {all.length > 0 && <p>{all.join(' · ')}</p>}
    </div>
  );
}

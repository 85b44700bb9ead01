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

const catalogued = new Set(Object.values(nationalCertificatesByArea).flat());

export function NationalCertificatesPicker({ value, onChange, disabled = false }: Props) {
  const selected = splitList(value);
  const [typed, setTyped] = useState('');
  const [problem, setProblem] = useState('');
  const manual = selected.filter((name) => !catalogued.has(name));

  const toggle = (name: string) =>
    onChange(
      joinUnique(selected.includes(name) ? selected.filter((other) => other !== name) : [...selected, name]),
    );

  function add() {
    const custom = customCertificate(typed, selected);
    if ('problem' in custom) return setProblem(custom.problem);
    onChange(joinUnique([...selected, custom.name]));
    setTyped('');
    setProblem('');
  }

  const areas = [
    ...Object.entries(nationalCertificatesByArea),
    ...(manual.length ? [['Manually added', manual] as const] : []),
  ];
  return (
    <div className="certificates-picker">
      <details>
        <summary>
          {selected.length
            ? `${counted(selected.length, 'certificate')} selected`
            : 'Select national certificates'}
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
            hint="Add a TESDA certificate that is not yet in the list."
            maxLength={150}
            error={problem}
            value={typed}
            onChange={(text) => {
              setTyped(text);
              setProblem('');
            }}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return;
              event.preventDefault();
              add();
            }}
          />
          <Button size="sm" disabled={!typed.trim()} onClick={add}>
            Add certificate
          </Button>
        </fieldset>
      </details>
      {selected.length > 0 && <p>{selected.join(' · ')}</p>}
    </div>
  );
}

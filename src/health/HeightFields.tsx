/*
 * Lets a height be typed in centimetres, metres or feet and inches while the form around it knows
 * centimetres only. The text and unit as typed are kept here, and each change passes the converted
 * height up. When the form's value no longer agrees with what was typed, the fields follow the
 * form, in the unit last chosen.
 */
import { useState } from 'react';
import type { Choice } from '@/app/ui/ChoiceField';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import { heightLimits } from './bodyMass';
import { type HeightUnit, roundHundredths, type TypedHeight, toCentimetres, typedHeight } from './heights';

const units: Choice<HeightUnit>[] = [
  { value: 'cm', label: 'Centimeters (cm)' },
  { value: 'm', label: 'Meters (m)' },
  { value: 'ft_in', label: 'Feet and inches (ft/in)' },
];

/**
 * The limits in metres are derived from those in centimetres, so 50 to 250 cm becomes 0.5 to 2.5 m
 * and the two cannot drift apart.
 */
const limits = {
  // Two decimals: heights that were given in feet and inches have them.
  cm: { ...heightLimits, step: 0.01, placeholder: '165' },
  m: { min: heightLimits.min / 100, max: heightLimits.max / 100, step: 0.001, placeholder: '1.65' },
};

/**
 * Rounding removes the tiny remainders of unit conversion, which would make equal heights look
 * different when compared.
 */
const heightOf = (typed: TypedHeight) => roundHundredths(toCentimetres(typed));

type Props = {
  name: string;
  /** In centimetres. */
  value: number | string | null;
  error?: string;
  /** What a colleague has saved meanwhile, in centimetres. */
  theirs: unknown;
  autoFocus: boolean;
  /**
   * Null stands for a height that is empty or zero.
   */
  onChange: (centimetres: number | null) => void;
};

/** A height in the unit of the tape measure at hand. */
export function HeightFields({ name, value, error, theirs, autoFocus, onChange }: Props) {
  // Kept apart from `entered` so that its identity shows whether anything was typed or switched
  // yet.
  const [begun] = useState(() => typedHeight('cm', Number(value)));
  const [entered, setEntered] = useState(begun);
  // While both agree, the typed text stays as it is, so 5 ft 5.5 in is not rewritten from 166.37
  // at each key. If the form takes back a draft of 152.9, they differ and the text is made anew
  // from that.
  const isHeld = heightOf(entered) === roundHundredths(Number(value));
  // The form may have got another height meanwhile, such as that of an unfinished text.
  const typed = isHeld ? entered : typedHeight(entered.unit, Number(value));
  const { unit } = typed;
  const centimetres = heightOf(typed);
  // A height of zero gives no hint; 1.65 m gives "165.00 cm normalized for BMI".
  const normalized = centimetres ? `${centimetres.toFixed(2)} cm normalized for BMI` : undefined;

  // Both are set together, so the next render finds text and form in agreement. Calling only one
  // of them would make the check above discard what was typed.
  function show(next: TypedHeight) {
    setEntered(next);
    onChange(heightOf(next) || null);
  }

  return (
    <>
      <ChoiceField
        label="Height unit"
        choices={units}
        value={unit}
        onChange={(next) => show(typedHeight(next, toCentimetres(typed)))}
      />
      {unit === 'ft_in' ? (
        <FeetAndInches typed={typed} normalized={normalized} onChange={show} />
      ) : (
        <TextField
          label={`Height (${unit})`}
          name={name}
          type="number"
          required
          // Not when the unit is changed.
          autoFocus={autoFocus && entered === begun}
          // A new height replaces the old one.
          onFocus={({ target }) => target.select()}
          {...limits[unit]}
          hint={unit === 'm' && normalized}
          error={error}
          theirs={theirs === undefined ? undefined : typedHeight(unit, Number(theirs)).value}
          value={typed.value}
          onChange={(text) => show({ ...typed, value: text })}
        />
      )}
    </>
  );
}

/**
 * Feet and inches travel as one value: each field copies the whole and replaces its own part.
 */
type FeetProps = { typed: TypedHeight; normalized?: string; onChange: (typed: TypedHeight) => void };

/**
 * The bounds hold for each field alone. 1 ft 5.5 in passes both and is still too small as a
 * height, so the total has to be checked in centimetres.
 */
const FeetAndInches = ({ typed, normalized, onChange }: FeetProps) => (
  <fieldset className="feet-and-inches">
    <legend>Height (feet and inches)</legend>
    <TextField
      label="Feet (ft)"
      type="number"
      min="1"
      max="8"
      step="1"
      placeholder="5"
      required
      value={typed.feet}
      onChange={(feet) => onChange({ ...typed, feet })}
    />
    <TextField
      label="Inches (in)"
      type="number"
      min="0"
      max="11.9"
      step="0.1"
      placeholder="5"
      required
      value={typed.inches}
      onChange={(inches) => onChange({ ...typed, inches })}
    />
    <small className="field__hint">{normalized ?? 'Example: 5 ft 5 in'}</small>
  </fieldset>
);

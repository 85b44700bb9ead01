/*
 * Draws the four number inputs of a geofence from one table. The draft stays with the caller:
 * values come in as props, and an edit goes out through onChange.
 */
import { TextField } from '@/app/ui/TextField';
import type { GeofenceDraft } from './geofenceDraft';

/**
 * The names must be keys of the draft, which `as const` lets the compiler check; min, max and step
 * pass straight to the input.
 */
const fields = [
  { name: 'latitude', label: 'Latitude', min: -90, max: 90, step: '0.0000001' },
  { name: 'longitude', label: 'Longitude', min: -180, max: 180, step: '0.0000001' },
  { name: 'radius_meters', label: 'Allowed radius (meters)', min: 50, max: 2000, step: '1' },
  { name: 'max_accuracy_meters', label: 'Maximum GPS error (meters)', min: 10, max: 500, step: '1' },
] as const;

type Props = {
  draft: GeofenceDraft;
  /** Other words for the fields. */
  labels?: Partial<Record<keyof GeofenceDraft, string>>;
  /** What the server says of a field. */
  refusals?: (name: keyof GeofenceDraft) => { error?: string; theirs?: unknown };
  /**
   * Receives just the edited field, such as { radius_meters: … }, so the caller must merge it into
   * the draft, not replace the draft with it.
   */
  onChange: (change: Partial<GeofenceDraft>) => void;
};

/** The browser checks them before they are saved. */
export function GeofenceFields({ draft, labels = {}, refusals, onChange }: Props) {
  return fields.map(({ name, label, ...field }) => (
    <TextField
      key={name}
      {...field}
      name={name}
      label={labels[name] ?? label}
      type="number"
      required
      error={refusals?.(name).error}
      theirs={refusals?.(name).theirs}
      value={draft[name]}
      onChange={(value) => onChange({ [name]: value })}
    />
  ));
}

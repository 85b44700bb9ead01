/*
 * Draws up to three fields that depend on each other and keeps no choice itself: the owner holds
 * the placement and gets a whole new one on each change. A new track starts from `noPlacement`,
 * which drops strand and specialization; a new strand keeps the track and drops the
 * specialization. Nothing chosen under one branch can therefore stay behind under another.
 */
import { useId } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import {
  type CurriculumFamily,
  codeAndName,
  hasSpecializations,
  hasStrands,
  noPlacement,
  type Placement,
  type PlacementOptions,
  type Specialization,
  specializationsFor,
  strandChoices,
  trackChoices,
  withSpecialization,
} from './placement';

type Props = {
  grade: number;
  family: CurriculumFamily;
  options: PlacementOptions;
  /** Left out, the placement may stay open. */
  required?: boolean;
  /** Stands under the specialization. */
  hint: string;
  placement: Placement;
  /** With the specialization whose name has just been typed or picked. */
  onChange: (placement: Placement, specialization?: Specialization) => void;
};

/** Leads over track and strand to the specialization, as far as the grade's curriculum has them. */
export function PlacementChoices(props: Props) {
  const { grade, family, options, required, hint, placement, onChange } = props;
  const { track_id, strand_id } = placement;
  // Where the grade has no strands, the specialization does not wait for one; where it has them,
  // the field stays disabled until a strand is chosen.
  const strands = hasStrands(grade, family);
  // One list serves both the suggestions and the matching of typed text, so what is suggested can
  // also be recognised.
  const offered = specializationsFor(options, family, strand_id);
  // Ties the input to its datalist, and stays unique when the fields stand on a page twice.
  const listId = useId();
  // Seen only where a placement is required; otherwise the blank choice reads 'No pathway
  // assigned'.
  const select = grade === 11 ? 'Select Academic or TechPro' : 'Select track';
  return (
    <>
      <ChoiceField
        label={grade === 11 ? 'SHS pathway' : 'Track'}
        required={required}
        disabled={options.tracks.length === 0}
        blank={required ? select : 'No pathway assigned'}
        choices={trackChoices(options.tracks, grade)}
        value={track_id}
        onChange={(chosen) => onChange({ ...noPlacement, track_id: chosen })}
      />
      {strands && (
        <ChoiceField
          label="Strand"
          required={required}
          disabled={!track_id}
          blank={required ? 'Select strand' : 'No strand assigned'}
          choices={strandChoices(options.strands, track_id)}
          value={strand_id}
          onChange={(chosen) => onChange({ ...noPlacement, track_id, strand_id: chosen })}
        />
      )}
      {hasSpecializations(options, placement) && (
        <>
          <TextField
            label="Specialization"
            required={required}
            disabled={strands && !strand_id}
            hint={hint}
            list={listId}
            placeholder="Type or select a specialization"
            autoComplete="off"
            value={placement.specialization}
            onChange={(text) => {
              // Runs on each keystroke. Text without a match still goes to the owner as typed,
              // with no specialization beside it.
              const typed = withSpecialization(placement, text, offered, family);
              onChange(typed.placement, typed.match);
            }}
          />
          <datalist id={listId}>
            {offered.map((entry) => (
              <option key={entry.id} value={codeAndName(entry)}>
                {entry.nc_level}
              </option>
            ))}
          </datalist>
        </>
      )}
    </>
  );
}

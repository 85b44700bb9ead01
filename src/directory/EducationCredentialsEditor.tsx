/*
 * Lets a teacher's degrees be added, changed and removed, grouped by level. The editor keeps no
 * state of its own: it parses `value` on each render, and every edit hands the parent a complete
 * new list through `onChange`. What the user sees therefore changes only once the parent passes
 * that list back. Adding a degree may also raise the highest education, which travels through a
 * separate callback.
 */
import { Plus, Trash2 } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { IconButton } from '@/app/ui/IconButton';
import { TextField } from '@/app/ui/TextField';
import { blankCredential, credentialLevels, parseCredentials, raisedBy } from './credentials';
import { degreeCatalogue, majorsForDegree } from './degrees';
import { KeywordCombobox } from './KeywordCombobox';
import type { EducationCredential } from './records';
import './EducationCredentialsEditor.css';

type Props = {
  /** A list, or the text in which older records keep it. */
  value: unknown;
  /**
   * Receives the whole list, not just the entry that changed.
   */
  onChange: (credentials: EducationCredential[]) => void;
  highestEducation?: string;
  onHighestEducationChange?: (highest: string) => void;
  disabled?: boolean;
};

/**
 * The values are what an entry stores; "completed" clears the units and "units" opens the field
 * for them.
 */
const progressChoices = [
  { value: 'completed', label: 'Degree completed' },
  { value: 'cars', label: 'C.A.R. / academic requirements completed' },
  { value: 'units', label: 'Units earned' },
] as const;

/** Every degree of a teacher, level by level. */
export function EducationCredentialsEditor({
  value,
  onChange,
  highestEducation = '',
  onHighestEducationChange,
  disabled,
}: Props) {
  // Whatever form the value came in, the code below works on a list, and the first edit hands it
  // back as one.
  const credentials = parseCredentials(value);
  // `place` is the index in the full list, not within a level. The groups below pair each entry
  // with its place before filtering, so the second master's degree may well have place 3.
  const replace = (changed: EducationCredential, place: number) =>
    onChange(credentials.map((entry, index) => (index === place ? changed : entry)));

  // The blank entry goes to the end of the full list and so comes last in its level. The highest
  // education is reported only when `raisedBy` returns a value, and only if the parent listens.
  function add(level: EducationCredential['level']) {
    onChange([...credentials, blankCredential(level)]);
    const raised = raisedBy(level, highestEducation);
    if (raised) onHighestEducationChange?.(raised);
  }

  return (
    <fieldset className="education-editor" disabled={disabled}>
      <legend>Educational background</legend>
      <p>Add every earned or ongoing degree. Search suggestions appear only after typing.</p>
      {credentialLevels.map(({ level, label }) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset in the fieldset would be read out with both legends
        <div key={level} role="group" aria-label={label}>
          {level === 'masters' && (
            <>
              <h4>Graduate studies</h4>
              <p>Add Master’s and Doctorate studies independently, including ongoing units or C.A.R.</p>
            </>
          )}
          {credentials
            .map((entry, place) => ({ entry, place }))
            .filter(({ entry }) => entry.level === level)
            .map(({ entry, place }, index) => (
              <Credential
                // Entries have no identity but their place.
                key={place}
                title={`${label} ${index + 1}`}
                label={label}
                entry={entry}
                onChange={(changed) => replace(changed, place)}
                onRemove={() => onChange(credentials.filter((_, other) => other !== place))}
              />
            ))}
          <Button size="sm" icon={Plus} onClick={() => add(level)}>
            Add {label.toLowerCase()}
          </Button>
        </div>
      ))}
    </fieldset>
  );
}

/**
 * `title` carries a number within the level, as in "label 2", while `label` is the bare name of
 * the level.
 */
type CredentialProps = {
  title: string;
  label: string;
  entry: EducationCredential;
  onChange: (entry: EducationCredential) => void;
  onRemove: () => void;
};

function Credential({ title, label, entry, onChange, onRemove }: CredentialProps) {
  // An entry without progress, or with an empty one, is shown as completed; the entry itself isn't
  // changed until the user chooses. Choosing "completed" empties the units, while the other
  // choices leave them as they are.
  const progress = entry.progress || 'completed';
  return (
    <div className="education-editor__entry">
      <h5>{title}</h5>
      <IconButton icon={Trash2} label={`Remove ${label}`} onClick={onRemove} />
      <div className="form-grid">
        <KeywordCombobox
          label="Degree / course"
          placeholder="Type BSEd, information technology, education…"
          options={degreeCatalogue[entry.level]}
          value={entry.degree ?? ''}
          onChange={(degree) => onChange({ ...entry, degree })}
        />
        <KeywordCombobox
          label="Major / specialization"
          placeholder="Type English, science, mathematics…"
          options={majorsForDegree(entry.degree)}
          value={entry.major ?? ''}
          onChange={(major) => onChange({ ...entry, major })}
        />
        {entry.level !== 'undergraduate' && (
          <ChoiceField
            label="Academic progress"
            choices={progressChoices}
            value={progress}
            onChange={(chosen) =>
              onChange({
                ...entry,
                progress: chosen,
                ...(chosen === 'completed' && { units_earned: '' }),
              })
            }
          />
        )}
        {progress === 'units' && (
          <TextField
            label="Units earned"
            type="number"
            required
            min={1}
            max={300}
            step={0.5}
            value={String(entry.units_earned ?? '')}
            onChange={(units_earned) => onChange({ ...entry, units_earned })}
          />
        )}
      </div>
    </div>
  );
}

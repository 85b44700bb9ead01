/*
 * Adds or edits a health service category in a dialog. SaveDialog holds the draft, starting from
 * the given category or from a blank one, and passes it to the save callback; the fields are bound
 * to the draft by name through field. Saving brings the grade into the form that the API takes.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { saveServiceCategory } from '../api';
import type { HealthServiceCategory } from '../records';

/**
 * Kept as const so that the values stay literal types rather than plain strings.
 */
const audiences = [
  { value: 'all', label: 'All learners' },
  { value: 'grade', label: 'Specific grade' },
] as const;
const modes = [
  { value: 'finding', label: 'Findings' },
  { value: 'completion', label: 'Completion' },
] as const;

/**
 * The id is optional because a new category has none until it is saved; an edited one carries its
 * id along to the API.
 */
type Details = Omit<HealthServiceCategory, 'id'> & { id?: number };

/**
 * The starting point of a new category: for all learners, hence without a grade.
 */
const blank: Details = {
  name: '',
  code: '',
  audience_type: 'all',
  grade_level: null,
  result_mode: 'finding',
  description: '',
};

type Props = {
  /** None to add one. */
  category?: HealthServiceCategory;
  onClose: () => void;
  onSaved: (category: HealthServiceCategory) => void;
};

export function CategoryDialog({ category, onClose, onSaved }: Props) {
  // The grade may come back from its input as text: '7' is sent as 7, while '' and null both
  // become 0 and then null. The name in keepAs contains the id, or "new", so that drafts of
  // different categories don't mix. The grade can be typed only for the audience "Specific grade",
  // where it is required.
  return (
    <SaveDialog<Details, HealthServiceCategory>
      eyebrow="Nurse / principal configuration"
      title={category ? 'Edit service category' : 'Add service category'}
      submitLabel="Save category"
      fallback="The service category could not be saved."
      keepAs={`health service ${category?.id ?? 'new'}`}
      record={category ?? blank}
      save={({ grade_level, ...entry }, options) =>
        saveServiceCategory({ ...entry, grade_level: Number(grade_level) || null }, options)
      }
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, { draft }) => (
        <>
          <TextField label="Name" required maxLength={100} {...field('name')} />
          <TextField label="Code" required maxLength={30} {...field('code')} />
          <ChoiceField label="Audience" choices={audiences} {...field('audience_type')} />
          <TextField
            label="Grade (if applicable)"
            type="number"
            min={1}
            max={12}
            disabled={draft.audience_type === 'all'}
            required={draft.audience_type === 'grade'}
            {...field('grade_level')}
          />
          <ChoiceField label="Result mode" choices={modes} {...field('result_mode')} />
          <TextAreaField label="Description" className="form-grid__wide" {...field('description')} />
        </>
      )}
    </SaveDialog>
  );
}

/*
 * Edits the optional rubric of a task inside the item form. It holds no state: every edit builds a
 * whole new rubric from the one it was given and puts it into the form, which hands it back for
 * the next render. While the rubric is on, its criteria can be added, changed and removed, and
 * their total is shown; while it is off, a note points to the direct score instead.
 */
import { Plus, Trash2 } from 'lucide-react';
import { type Dispatch, memo, type SetStateAction } from 'react';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { IconButton } from '@/app/ui/IconButton';
import { TextField } from '@/app/ui/TextField';
import { rubricTotal } from '../../rubrics';
import type { ItemForm } from '../items/itemForm';
import { type Rubric, withCriterion, withRubric } from './rubric';

/**
 * The component is memoized on these two props. Since form updates spread the old form, the rubric
 * stays the same object while other fields are typed, and the editor need not render again.
 */
type Props = { rubric: Rubric; setForm: Dispatch<SetStateAction<ItemForm>> };

/** The criteria by which a performance task is scored, if it is. */
export const RubricEditor = memo(function RubricEditor({ rubric, setForm }: Props) {
  const { enabled, criteria } = rubric;
  // Takes the latest form, so edits to its other fields survive, but replaces the rubric as a
  // whole. The next rubric must therefore carry over everything that should stay, which is why
  // callers spread the current one.
  const change = (next: Rubric) => setForm((was) => ({ ...was, rubric: next }));
  // Finds the criterion by id, because two criteria may have the same text or none yet. Only the
  // given fields change: passing new points keeps the description and the place in the list, and
  // the other criteria remain the same objects.
  const changeCriterion = (id: string, fields: Partial<Rubric['criteria'][number]>) =>
    change({
      ...rubric,
      criteria: criteria.map((criterion) => (criterion.id === id ? { ...criterion, ...fields } : criterion)),
    });

  // The switch goes through withRubric and not through a plain flag, so that function decides what
  // becomes of the criteria. Removing a criterion filters by id and can leave the list empty.
  return (
    <section className="arrangement form-grid__wide">
      <header>
        <p className="eyebrow">Performance scoring</p>
        <h3>Optional rubric</h3>
      </header>
      <Checkbox
        role="switch"
        label="Enable rubric"
        value={enabled}
        onChange={(on) => change(withRubric(rubric, on))}
      />
      {enabled ? (
        <>
          <p className="arrangement__note">
            Add criteria, points, and an optional description. The total rubric points become this task’s
            highest possible score.
          </p>
          {criteria.map(({ id, criterion, points, description }) => (
            <div key={id} className="rubric-editor__row">
              <TextField
                label="Criterion"
                required
                maxLength={500}
                placeholder="e.g. Accuracy"
                value={criterion}
                onChange={(text) => changeCriterion(id, { criterion: text })}
              />
              <TextField
                label="Points"
                required
                type="number"
                inputMode="decimal"
                min={0.01}
                max={10_000}
                step={0.01}
                value={points}
                onChange={(typed) => changeCriterion(id, { points: typed })}
              />
              <TextField
                label="Description (optional)"
                className="rubric-editor__description"
                maxLength={2000}
                placeholder="What demonstrates this criterion"
                value={description}
                onChange={(text) => changeCriterion(id, { description: text })}
              />
              <IconButton
                icon={Trash2}
                label={criterion ? `Remove ${criterion}` : 'Remove criterion'}
                onClick={() => change({ ...rubric, criteria: criteria.filter((one) => one.id !== id) })}
              />
            </div>
          ))}
          <div className="rubric-editor__foot">
            <Button icon={Plus} onClick={() => change(withCriterion(rubric))}>
              Add criterion
            </Button>
            <strong>Total: {rubricTotal(criteria)} points</strong>
          </div>
        </>
      ) : (
        <p className="arrangement__note">Score learners directly using the highest possible score below.</p>
      )}
    </section>
  );
});

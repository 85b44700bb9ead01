/*
 * Offers the learners of the chosen class and keeps the ids of those picked in the draft.
 * `choices.involved` decides how a pick works: radio buttons that replace one another, or
 * checkboxes that add and remove. The search narrows what is listed and leaves the picks alone, so
 * a learner it hides still counts in the legend.
 */
import { useState } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import type { FormPartProps } from './FormPart';
import { learnersOf } from './pickLists';
import '@/app/ui/Checkbox.css';
import './LearnerPicker.css';

/**
 * `as const` keeps the values as literals, which have to match `FormChoices['involved']`.
 */
const ways = [
  { value: 'individual', label: 'Individual learner' },
  { value: 'group', label: 'Group (two or more)' },
] as const;

/** Whom it concerns. Those of a saved record can't be changed. */
export function LearnerPicker({ options, edited, draft, change, choices, choose }: FormPartProps) {
  // Kept out of the draft, so the search is never sent with the report.
  const [search, setSearch] = useState('');
  const { section_id, student_ids: chosen } = draft;
  const isGroup = choices.involved === 'group';
  // A stored record shows its own learners, even when the options hold no students. For a new one,
  // an empty `section_id` matches no learner, and the hint below asks for a class.
  const offered = edited?.learners ?? learnersOf(options, section_id, search);

  // With 4 and 7 chosen in a group, toggling 4 leaves [7] and toggling 9 gives [4, 7, 9]. For an
  // individual, 9 replaces whoever was chosen.
  function toggle(id: number) {
    if (!isGroup) change({ student_ids: [id] });
    else if (chosen.includes(id)) change({ student_ids: chosen.filter((other) => other !== id) });
    else change({ student_ids: [...chosen, id] });
  }

  // Enter is stopped in the search field, because a browser can submit a form from a text input
  // that way.
  return (
    <>
      <ChoiceField
        label="Learner selection"
        choices={ways}
        value={choices.involved}
        disabled={Boolean(edited)}
        onChange={(involved) => {
          choose({ involved });
          // Emptied on a switch either way: three learners of a group could not all stand in a set
          // of radio buttons.
          change({ student_ids: [] });
        }}
      />
      {!edited && (
        <TextField
          label="Search learner"
          type="search"
          placeholder="Name or LRN"
          value={search}
          onChange={setSearch}
          onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
        />
      )}
      <fieldset className="learner-picker form-grid__wide" disabled={Boolean(edited)}>
        <legend className="field__label">Learners involved ({chosen.length} selected)</legend>
        {offered.length > 0 ? (
          <div className="learner-picker__list">
            {offered.map(({ id, name, lrn }) => (
              <label key={id} className="checkbox">
                <input
                  type={isGroup ? 'checkbox' : 'radio'}
                  // One stop for Tab; the arrow keys choose.
                  name={isGroup ? undefined : 'learner'}
                  checked={chosen.includes(id)}
                  onChange={() => toggle(id)}
                />
                <span>
                  {name}
                  <small>{lrn}</small>
                </span>
              </label>
            ))}
          </div>
        ) : (
          <p className="field__hint">
            {section_id
              ? 'No learners match your search in this class.'
              : 'Choose a class to display its learners.'}
          </p>
        )}
        {isGroup && chosen.length < 2 && (
          <p className="field__hint">Select at least two learners for a group record.</p>
        )}
      </fieldset>
    </>
  );
}

/*
 * Draws the searchable list of authorized sections and reports each new selection to its parent.
 * The selection itself lives in the parent: it comes in as `chosen` and goes out as a whole new
 * array through `onChange`, while only the search text and the grade are kept here. Both filters
 * narrow what is listed, not what is chosen, so a section that is filtered out stays selected and
 * counted.
 */
import { useState } from 'react';
import { finderOf } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { useLoadedWorkspace } from '../operations/store';

type Props = { chosen: readonly number[]; onChange: (sections: number[]) => void };

/** The sections that a contribution is asked of. */
export function SectionPicker({ chosen, onChange }: Props) {
  const { creator_sections: sections } = useLoadedWorkspace();
  const [search, setSearch] = useState('');
  const [grade, setGrade] = useState('');
  const matches = finderOf(search);
  // An empty `grade` lets all levels through. Levels are compared as text because the choice field
  // hands back strings.
  const visible = sections.filter(
    ({ name, base_name, grade_level }) =>
      (!grade || String(grade_level) === grade) && matches(name, base_name),
  );
  // Taken from all sections rather than the visible ones, so the choices don't shrink while
  // somebody filters. Without the comparison, sort goes by text and puts 10 before 7.
  const grades = [...new Set(sections.map(({ grade_level }) => grade_level))].sort(
    (one, other) => one - other,
  );
  const selected = new Set(chosen);
  // `every` is true of an empty list, so without the length check a search that finds nothing
  // would offer "Clear visible".
  const isAll = visible.length > 0 && visible.every(({ id }) => selected.has(id));
  // What the button must not touch. With 1, 2 and 3 chosen and 2, 3 and 4 visible, this is [1]:
  // the first press gives [1, 2, 3, 4], the next one [1]. Leaving the visible ones out here also
  // keeps them from being added twice.
  const others = chosen.filter((id) => !visible.some((section) => section.id === id));

  return (
    <fieldset className="payment-form">
      <legend>
        <strong>Choose sections</strong> {chosen.length} selected of {sections.length} authorized sections
      </legend>
      <Toolbar>
        <SearchBox
          label="Search authorized sections"
          placeholder="Search section name"
          value={search}
          onChange={setSearch}
        />
        <ChoiceField
          label="Filter sections by grade"
          blank="All grade levels"
          choices={grades.map((level) => ({ value: String(level), label: `Grade ${level}` }))}
          value={grade}
          onChange={setGrade}
        />
        <Button onClick={() => onChange(isAll ? others : [...others, ...visible.map(({ id }) => id)])}>
          {isAll ? 'Clear visible' : 'Select visible'}
        </Button>
      </Toolbar>
      <div className="payment-form__choices">
        {visible.map(({ id, name, grade_level }) => (
          <Checkbox
            key={id}
            value={selected.has(id)}
            onChange={() =>
              onChange(selected.has(id) ? chosen.filter((other) => other !== id) : [...chosen, id])
            }
            label={
              <>
                {name}{' '}
                <small>
                  Grade {grade_level} · {selected.has(id) ? 'Selected' : 'Available'}
                </small>
              </>
            }
          />
        ))}
        {visible.length === 0 && <p>No authorized sections match this search.</p>}
      </div>
      <p role="status">
        {chosen.length === 0
          ? 'Select at least one section.'
          : chosen.length === 1
            ? '1 section will receive this notice.'
            : `${chosen.length} sections will receive this notice.`}
      </p>
    </fieldset>
  );
}

import { useId } from 'react';
import { Card } from '@/app/ui/Card';
import { Field } from '@/app/ui/Field';
import { Select } from '@/app/ui/Select';
import { TextInput } from '@/app/ui/TextInput';
import { Toolbar } from '@/app/ui/Toolbar';
import type { Choice } from './programFilter';
import { teacherChoiceLabel } from './teacherChoices';
import type { ClassProgramState } from './useClassProgram';
import './ProgramFilters.css';

type Props = { page: ClassProgramState };

export function ProgramFilters({ page }: Props) {
  return (
    <Card className="program-filters">
      <Toolbar>
        {page.view === 'class' ? <ClassFilters page={page} /> : <TeacherField page={page} />}
        <Field label="Term">
          {(id) => (
            <Select id={id} value={page.term} onChange={(event) => page.setTerm(Number(event.target.value))}>
              {[1, 2, 3].map((term) => (
                <option key={term} value={term}>
                  Term {term}
                </option>
              ))}
            </Select>
          )}
        </Field>
      </Toolbar>
    </Card>
  );
}

function ClassFilters({ page }: Props) {
  const { filter, choices, choose, selectable } = page;
  return (
    <>
      {selectable && (
        <>
          <Filter
            label="Grade level"
            all="All grades"
            choices={choices.grades}
            value={filter.grade}
            onChange={(value) => choose('grade', value)}
          />
          <Filter
            label="Section"
            all="All sections"
            choices={choices.bases}
            value={filter.base}
            onChange={(value) => choose('base', value)}
          />
          <Filter
            label="Subsection"
            all="All subsections in section"
            choices={choices.subsections}
            value={filter.subsection}
            onChange={(value) => choose('subsection', value)}
          />
        </>
      )}
      <Filter
        label="Subject"
        all="All subjects"
        choices={choices.subjects}
        value={filter.subject}
        onChange={(value) => choose('subject', value)}
      />
    </>
  );
}

type FilterProps = {
  label: string;
  all: string;
  choices: readonly Choice[];
  value: string;
  onChange: (value: string) => void;
};

function Filter({ label, all, choices, value, onChange }: FilterProps) {
  return (
    <Field label={label}>
      {(id) => (
        <Select id={id} value={value} onChange={(event) => onChange(event.target.value)}>
          <option value="">{all}</option>
          {choices.map((choice) => (
            <option key={choice.value} value={choice.value}>
              {choice.label}
            </option>
          ))}
        </Select>
      )}
    </Field>
  );
}

function TeacherField({ page: { teacher } }: Props) {
  const listId = useId();
  return (
    <Field label="Teacher" className="program-filters__teacher">
      {(id) => (
        <>
          <TextInput
            id={id}
            type="search"
            list={listId}
            placeholder="Search teacher name or employee ID"
            value={teacher.text}
            disabled={!teacher.enabled}
            onChange={(event) => teacher.type(event.target.value)}
            onFocus={(event) => event.target.select()}
            onBlur={teacher.endTyping}
          />
          <datalist id={listId}>
            {teacher.choices.map((choice) => (
              <option key={choice.id} value={teacherChoiceLabel(choice)} />
            ))}
          </datalist>
        </>
      )}
    </Field>
  );
}

/*
 * Turns learners into the choices of a search field, and the text chosen there back into the
 * learner it stands for. Ids are compared as strings on both sides, since the field works with
 * text.
 */
import { useMemo } from 'react';
import { FindField } from '@/app/ui/FindField';
import type { HealthStudentOption } from './records';

type Learner = Pick<HealthStudentOption, 'id' | 'name' | 'section_name'>;

type Props<Option> = {
  label?: string;
  placeholder?: string;
  learners: Option[];
  value: number | string | null;
  error?: string;
  required?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
  /**
   * Gets `undefined` when the chosen text matches no id in `learners`, such as after the field is
   * emptied.
   */
  onChange: (learner: Option | undefined) => void;
};

/** Whom an entry is about, found among the learners of a whole school. */
export function LearnerField<Option extends Learner>({
  label = 'Learner',
  placeholder = 'Name or section',
  learners,
  value,
  onChange,
  ...field
}: Props<Option>) {
  // The same array is kept until `learners` itself is replaced.
  const choices = useMemo(
    () =>
      learners.map(({ id, name, section_name }) => ({
        value: String(id),
        label: `${name} · ${section_name}`,
      })),
    [learners],
  );
  return (
    <FindField
      {...field}
      label={label}
      name="student_id"
      placeholder={placeholder}
      choices={choices}
      value={String(value ?? '')}
      onChange={(chosen) => onChange(learners.find(({ id }) => String(id) === chosen))}
    />
  );
}

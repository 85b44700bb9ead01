/*
 * Lets the user choose sections by checkbox, with a filter by grade level. It keeps no state: the
 * choice and the filter both come in as props, and each change goes out as a complete new list of
 * ids or a new grade. The filter affects only what is listed, so sections chosen under one grade
 * stay chosen when another is shown.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { gradeChoices } from '@/directory/sectionChoices';
import type { CalendarSection } from '../calendarModel';
import './SectionPicker.css';

type Props = {
  sections: CalendarSection[];
  /** The only grade level that is listed, if one is chosen. */
  grade: number | null;
  /**
   * Gets null for all grade levels: the blank choice is an empty text, which `Number` turns into
   * 0.
   */
  onGrade: (grade: number | null) => void;
  /**
   * May hold ids that the filter hides at the moment.
   */
  chosen: number[];
  onChange: (ids: number[]) => void;
};

/** The sections that an event concerns; none for the whole school. */
export function SectionPicker({ sections, grade, onGrade, chosen, onChange }: Props) {
  // An account without a scope label enters events for the whole school. Only the wording depends
  // on this here; an empty choice is passed on either way.
  const entersForSchool = !useWorkspace().nimbraContext.scope_label;
  const visible = sections.filter(({ grade_level }) => !grade || grade_level === grade);

  // “Select visible” adds to the choice: with 71 chosen and 81 listed it gives 71 and 81, and the
  // set drops ids that were chosen already. Clearing also removes the hidden ones. The grade
  // choices come from all sections, so filtering does not shorten them.
  return (
    <>
      <ChoiceField
        label="Grade level filter"
        blank="All grade levels"
        choices={gradeChoices(sections.map(({ grade_level }) => grade_level))}
        value={String(grade ?? '')}
        onChange={(level) => onGrade(Number(level) || null)}
      />
      <fieldset className="section-picker form-grid__wide">
        <legend>Sections and subsections</legend>
        <p>
          {entersForSchool
            ? 'Leave every section unselected for a school-wide event. Mark one or more entries to scope attendance and SF2 calculations.'
            : 'Select the sections. Your account enters no school-wide events.'}
        </p>
        <div className="section-picker__actions">
          <Button
            size="sm"
            onClick={() => onChange([...new Set([...chosen, ...visible.map(({ id }) => id)])])}
          >
            Select visible
          </Button>
          <Button size="sm" onClick={() => onChange([])}>
            {entersForSchool ? 'Clear (school-wide)' : 'Clear'}
          </Button>
        </div>
        <div className="section-picker__list">
          {visible.map(({ id, grade_level, section_name, grade_name }) => (
            <Checkbox
              key={id}
              value={chosen.includes(id)}
              onChange={(checked) =>
                onChange(checked ? [...chosen, id] : chosen.filter((other) => other !== id))
              }
              label={
                <>
                  Grade {grade_level} · {section_name}
                  <small>{grade_name}</small>
                </>
              }
            />
          ))}
        </div>
      </fieldset>
    </>
  );
}

/*
 * Lets a manager give a teacher a position and, if wanted, the duty of coordinating a grade. All
 * fields live in one object of form values; choosing a teacher refills it from the loaded data,
 * and later edits are merged into it. Submitting converts the values for the request, and after a
 * successful save the form is emptied and the parent is told, so that it can fetch the data again.
 * The current coordinators listed below the form come from that data, not from the fields.
 */
import { Save } from 'lucide-react';
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Form } from '@/app/ui/Form';
import { saveManagementAssignment } from '../api';
import type { SchoolOrganizationData } from '../chartRecords';
import './ManagementAssignmentForm.css';

type Props = { data: SchoolOrganizationData; onSaved: (reply: unknown) => unknown };

/**
 * Both the starting state and the state after a save. Ids are strings here because the choice
 * fields compare and return strings; only the request turns them into numbers.
 */
const empty = { teacher_id: '', position: '', grade_level_id: '', is_grade_level_coordinator: false };

/** Gives a teacher a plantilla position and, for a coordinator, a grade. */
export function ManagementAssignmentForm({ data, onSaved }: Props) {
  const { teachers = [], position_options = [], grade_levels = [], grade_level_coordinators = [] } = data;
  const [fields, setFields] = useState(empty);
  const { busy, outcome, run } = useOperation();

  // Merges into the latest state, not the one of this render, so that changes made in quick
  // succession don't overwrite each other.
  const change = (part: Partial<typeof empty>) => setFields((was) => ({ ...was, ...part }));

  /** The form starts from what the teacher holds: saving one thing must not take away the other. */
  function chooseTeacher(teacher_id: string) {
    // Ids are compared as strings, since the field returns "12" where the record may hold 12. A
    // position that isn't among the options is blanked below, and the required field then asks for
    // a valid one.
    const position = teachers.find(({ id }) => String(id) === teacher_id)?.position ?? '';
    // A teacher without a duty clears the checkbox and grade, so nothing stays behind from the
    // teacher chosen before. One who coordinates the grade with id 3 gets the box ticked and "3"
    // as the grade.
    const duty = grade_level_coordinators.find((held) => String(held.teacher_id) === teacher_id);
    change({
      teacher_id,
      position: position_options.includes(position) ? position : '',
      is_grade_level_coordinator: Boolean(duty),
      grade_level_id: duty ? String(duty.grade_level_id) : '',
    });
  }

  function submit() {
    const { teacher_id, position, grade_level_id, is_grade_level_coordinator } = fields;
    void run(
      'save',
      async () => {
        // The grade counts only while the box is ticked. Unticking disables the field but keeps
        // its value, so a leftover "3" has to be sent as null; ticking the box again brings it
        // back. An empty grade also becomes null, because Number('') is 0.
        const reply = await saveManagementAssignment({
          teacher_id: Number(teacher_id),
          position,
          is_grade_level_coordinator,
          grade_level_id: is_grade_level_coordinator ? Number(grade_level_id) || null : null,
        });
        // Comes after the awaited request, so a failed save leaves the entries in place for
        // another try.
        setFields(empty);
        // Not awaited: the save is reported as done without waiting for the parent to refresh.
        void onSaved(reply);
        return 'Teacher management assignment saved and reflected in the organization chart.';
      },
      'The management assignment could not be saved.',
    );
  }

  return (
    <Card eyebrow="School-authorized management" title="Teacher management">
      <p>Assign a teacher, plantilla position, and (when applicable) a Grade Level Coordinator grade.</p>
      <Form className="management-form" outcome={outcome} onSubmit={submit}>
        <ChoiceField
          label="Teacher"
          name="teacher_id"
          required
          blank="Select teacher"
          disabled={busy !== null}
          choices={teachers.map(({ id, name, employee_id }) => ({
            value: String(id),
            label: employee_id ? `${name} · ${employee_id}` : name,
          }))}
          value={fields.teacher_id}
          onChange={chooseTeacher}
        />
        <ChoiceField
          label="Position"
          name="position"
          required
          blank="Select position"
          disabled={busy !== null}
          choices={position_options.map((title) => ({ value: title, label: title }))}
          value={fields.position}
          onChange={(position) => change({ position })}
        />
        <Checkbox
          label="Assign as Grade Level Coordinator"
          disabled={busy !== null}
          value={fields.is_grade_level_coordinator}
          onChange={(checked) => change({ is_grade_level_coordinator: checked })}
        />
        <ChoiceField
          label="Grade level"
          name="grade_level_id"
          required={fields.is_grade_level_coordinator}
          blank="Select grade level"
          disabled={busy !== null || !fields.is_grade_level_coordinator}
          choices={grade_levels.map(({ id, name, level }) => ({
            value: String(id),
            label: `${name} · Grade ${level}`,
          }))}
          value={fields.grade_level_id}
          onChange={(grade_level_id) => change({ grade_level_id })}
        />
        <Button type="submit" variant="primary" icon={Save} busy={busy !== null}>
          {busy ? 'Saving…' : 'Save management'}
        </Button>
      </Form>
      {grade_level_coordinators.length > 0 && (
        <div className="management-form__coordinators">
          <strong>Current Grade Level Coordinators</strong>
          {grade_level_coordinators.map(({ grade_level_id, grade_name, teacher_name }) => (
            <Badge key={`${grade_level_id} ${teacher_name}`}>
              {grade_name} · {teacher_name}
            </Badge>
          ))}
        </div>
      )}
    </Card>
  );
}

/*
 * Creates a learning-system course for a chosen subject through a save dialog. The form starts
 * with the first subject and its grade, and choosing another subject replaces the grade with that
 * subject's own. After saving, the id of the subject, not of the course, goes to onCreated.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import type { Subject } from '@/directory/records';
import { createQuilletCourse } from './api';

type Props = {
  /** At least one. */
  subjects: readonly Subject[];
  onClose: () => void;
  onCreated: (subject: number) => void;
};

/**
 * The form field holds text, so a grade of 7 becomes '7' and a missing one an empty text.
 */
const gradeOf = (subject: Subject | undefined) => String(subject?.grade_level ?? '');

/** Makes a course for a subject and links the two. */
export function CourseDialog({ subjects, onClose, onCreated }: Props) {
  const [first] = subjects;
  // The form holds the id as text, so ids are compared as text.
  const subjectOf = (id: string) => subjects.find((subject) => String(subject.id) === id);
  return (
    <SaveDialog
      eyebrow="Quillet course setup"
      title="Create course from subject"
      submitLabel="Create and link"
      keepAs="exam course"
      record={{ subject_id: String(first?.id ?? ''), grade_level: gradeOf(first) }}
      save={async ({ subject_id, grade_level }, options) => {
        // A typed grade wins. If only blanks were typed, the subject's grade is used, and if that
        // is missing too, null is sent: '  ' gives '7' for a subject of grade 7.
        const grade = grade_level.trim() || gradeOf(subjectOf(subject_id)) || null;
        await createQuilletCourse({ subject_id: Number(subject_id), grade_level: grade }, options);
        return Number(subject_id);
      }}
      fallback="The Quillet course could not be created."
      onSaved={onCreated}
      onClose={onClose}
    >
      {(field, { change }) => (
        <>
          <p className="form-grid__wide">
            A course can serve multiple sections within one grade level. Students are enrolled and grouped
            automatically when they open an available exam.
          </p>
          <ChoiceField
            {...field('subject_id')}
            label="Subject"
            choices={subjects.map((subject) => ({
              value: String(subject.id),
              label: `${subject.name} · Grade ${subject.grade_level ?? '—'}`,
            }))}
            onChange={(id) => change({ subject_id: id, grade_level: gradeOf(subjectOf(id)) })}
          />
          <TextField {...field('grade_level')} label="Grade level" placeholder="One grade level" />
        </>
      )}
    </SaveDialog>
  );
}

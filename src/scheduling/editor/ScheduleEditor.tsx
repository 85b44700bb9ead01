/*
 * Shows one class in a save dialog and sends it as one of three requests: a change to a stored
 * entry, a plan for several days, or a single new entry. The dialog holds the draft, and rulesFor
 * derives from it the grade, the subjects and teachers to choose from, and whether a plan or a
 * term offering applies. Title, fields and save all read these rules, so what is shown and what is
 * sent follow the same decision. Typed names and chosen suggestions go back into the draft through
 * change.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { withHeld } from '@/app/ui/heldChoice';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import type { FieldOf } from '@/app/ui/useSaveForm';
import { termChoices } from '../calendarModel';
import { sectionChoices } from '../program/programFilter';
import { roomChoices } from '../program/roomChoices';
import { findTeacher, poolProblem, teacherChoiceLabel } from '../program/teacherChoices';
import type { ClassProgramState } from '../program/useClassProgram';
import { type ProgramSubject, weekdayNames } from '../programEntries';
import { postSchedule, putSchedule, putSubjectPlan } from './api';
import {
  bodyOf,
  type EditedClass,
  levelGroup,
  offersSf9Terms,
  startOfSchoolYear,
  subjectsFor,
  suggestedFields,
  teachersFor,
  usesSubjectPlan,
} from './editedClass';
import { SuggestedTeachers } from './SuggestedTeachers';
import type { OpenedClass } from './useScheduleEditing';
import './ScheduleEditor.css';

type Props = {
  edited: OpenedClass;
  page: ClassProgramState;
  onSaved: (message: string) => void;
  onClose: () => void;
};

/** Adds a weekly class, changes one, or plans a subject for several days. */
export function ScheduleEditor({
  edited: { stored, subject: held, ...edited },
  page,
  onSaved,
  onClose,
}: Props) {
  // A label without a year gives 0, which counts as before 2027: no subject plan, and Grade 12
  // still follows the k12 curriculum.
  const yearStart = startOfSchoolYear(page.schoolYear);
  // Until the class program is there, empty lists let the form render without subjects or rooms.
  const references = page.classProgram?.references ?? { subjects: [], teachers: [], rooms: [] };

  /** What follows from the choices made so far. */
  function rulesFor(
    draft: Pick<EditedClass, 'id' | 'grade_level' | 'section_id' | 'subject_id' | 'teacher_id'>,
  ) {
    // Ids are numbers in the page's data but strings in the draft, because form fields hold text;
    // hence the conversion here and in the subject lookup.
    const section = page.sections.find(({ id }) => String(id) === draft.section_id);
    // The section's grade wins over the one picked in the form. With neither, Number('') makes it
    // 0, which falls into the jhs pool and the matatag curriculum.
    const grade = Number(section?.grade_level ?? draft.grade_level);
    // The held subject may be missing from the references. It is added for the lookup, so that its
    // curriculum and category still decide whether terms are offered; the list of choices below is
    // built from the references alone.
    const known = held ? [...references.subjects, held] : references.subjects;
    const subject = known.find(({ id }) => String(id) === draft.subject_id);
    return {
      grade,
      subjects: subjectsFor(references.subjects, grade, yearStart),
      teachers: teachersFor(page.teacher.choices, grade, draft.teacher_id),
      isPlan: !draft.id && usesSubjectPlan(subject, grade, yearStart),
      hasOffering: offersSf9Terms(subject, grade),
    };
  }

  return (
    <SaveDialog<EditedClass, string>
      eyebrow="Schedule and teaching load"
      title={(draft) => {
        // A stored entry is changed as a single class even if its subject would be planned as a
        // whole when new, so the plan title is only for drafts without an id.
        if (draft.id) return 'Edit schedule entry';
        return rulesFor(draft).isPlan ? 'Plan complete subject schedule' : 'Add schedule entry';
      }}
      submitLabel="Save and synchronize"
      keepAs={edited.id ? `class ${edited.id}` : `new class of section ${edited.section_id}`}
      record={edited}
      stored={stored}
      save={async (draft, options) => {
        // Worked out again from the draft being saved, since the section or subject may have
        // changed since the dialog was opened.
        const { isPlan, hasOffering } = rulesFor(draft);
        // Offered terms enter the body only if the subject has an offering; for others the
        // semester alone tells the term.
        const body = bodyOf(draft, page.schoolYearId, hasOffering);
        // An existing id takes precedence over the plan. A new sshs subject in Grade 11 in 2027
        // goes out as a plan with its days, while the same subject in 2026 is posted as one class.
        const { data } = edited.id
          ? await putSchedule(edited.id, body, options)
          : isPlan
            ? await putSubjectPlan({ ...body, days: draft.days }, options)
            : await postSchedule(body, options);
        // An empty message falls back to the fixed text too, not only a missing one.
        return data?.message || 'Class and teacher programs synchronized.';
      }}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, { draft, change }) => {
        // Runs for each rendering of the fields, so choosing a section or subject at once changes
        // the teachers listed, the term field, and whether one day or several are asked for.
        const { grade, subjects, teachers, isPlan, hasOffering } = rulesFor(draft);
        const group = levelGroup(grade);
        const pool = group.toUpperCase();
        // Only the grade narrows the sections here; the other filters are left blank. Picking
        // another grade also clears section and teacher, as both may not belong to the new one.
        const { grades, subsections } = sectionChoices(page.sections, {
          grade: draft.grade_level,
          base: '',
          subsection: '',
          subject: '',
        });
        // Text and id change together, so an earlier teacher's id can't stay behind a new name.
        // Text that matches nobody leaves the id empty, and that is what lets the pool message
        // appear.
        const typeTeacher = (text: string) =>
          change({ teacher_query: text, teacher_id: String(findTeacher(teachers, text)?.id ?? '') });
        return (
          <>
            <ChoiceField
              label="Grade level"
              blank="All grades"
              choices={grades}
              value={draft.grade_level || (grade ? String(grade) : '')}
              onChange={(grade_level) =>
                change({ grade_level, section_id: '', teacher_id: '', teacher_query: '' })
              }
            />
            <ChoiceField
              label="Section / subsection"
              blank="Select"
              required
              choices={subsections}
              {...field('section_id')}
            />
            {hasOffering ? (
              <OfferedTerms terms={draft.offered_terms} onChange={change} />
            ) : (
              <ChoiceField
                label="Term"
                choices={termChoices}
                {...field('semester')}
                onChange={(semester) => change({ semester, offered_terms: [Number(semester)] })}
              />
            )}
            {isPlan ? (
              <TeachingDays days={draft.days} onChange={(days) => change({ days })} />
            ) : (
              <ChoiceField
                label="Day"
                choices={weekdayNames.map((day) => ({ value: day, label: day }))}
                {...field('day_of_week')}
              />
            )}
            <ChoiceField
              label="Subject"
              blank="Select"
              required
              choices={withHeld(
                subjects.map((subject) => ({ value: String(subject.id), label: subjectLabel(subject) })),
                edited.subject_id,
                held && subjectLabel(held),
              )}
              {...field('subject_id')}
            />
            <TextField
              label="Teacher"
              required
              list="schedule-teachers"
              placeholder={`Search ${pool} teachers`}
              hint={`Searches only teachers with a current ${pool} teaching assignment.`}
              name="teacher_id"
              value={draft.teacher_query}
              error={
                (!draft.teacher_id &&
                  poolProblem(references.teachers, teachers, draft.teacher_query, group)) ||
                field('teacher_id').error
              }
              theirs={labelOf(field('teacher_id').theirs, page)}
              onChange={typeTeacher}
            />
            <datalist id="schedule-teachers">
              {teachers.map((teacher) => (
                <option key={teacher.id} value={teacherChoiceLabel(teacher)} />
              ))}
            </datalist>
            <ChoiceField
              label="Room / location"
              blank="TBA"
              choices={roomChoices(references.rooms, draft.room)}
              {...field('room')}
            />
            <Times field={field} />
            {page.isManager && !isPlan && (
              <SuggestedTeachers
                draft={draft}
                schoolYearId={page.schoolYearId}
                onChoose={(suggestion) => change(suggestedFields(suggestion, teachers))}
              />
            )}
            <DateField label="Effective start date" type="date" optional {...field('effective_start')} />
            <DateField
              label="Effective end date"
              type="date"
              optional
              min={draft.effective_start || undefined}
              {...field('effective_end')}
            />
            <Notice>
              Dates are optional. Leave them blank to follow the selected school year and term. Archive
              schedules to retain existing records.
            </Notice>
          </>
        );
      }}
    </SaveDialog>
  );
}

/**
 * Gives, for example, "SCI8 · Science 8". The held subject is labelled the same way as the listed
 * ones.
 */
const subjectLabel = ({ code, name }: ProgramSubject) => `${code} · ${name}`;

/**
 * Turns the teacher id of a conflicting value into a readable name. It searches all the page's
 * teachers, not just those of the grade, compares ids as text, and gives undefined if there is no
 * match.
 */
function labelOf(teacherId: unknown, { teacher }: ClassProgramState): string | undefined {
  const found = teacher.choices.find(({ id }) => String(id) === String(teacherId));
  return found && teacherChoiceLabel(found);
}

const Times = ({ field }: { field: FieldOf<EditedClass> }) => (
  <>
    <TextField label="Starts" type="time" required {...field('time_start')} />
    <TextField label="Ends" type="time" required {...field('time_end')} />
  </>
);

/**
 * Each value is a list of terms as join() writes it: ascending, with commas and no spaces. Another
 * spelling would not be recognized as the stored offering.
 */
const offerings = [
  { value: '1', label: 'Term 1 only' },
  { value: '1,2', label: 'Terms 1 and 2' },
  { value: '1,2,3', label: 'Terms 1, 2, and 3 (across terms)' },
];

/**
 * Both fields are handed over in one change, so the semester can't disagree with the offered
 * terms.
 */
type OfferedTermsProps = {
  terms: number[];
  onChange: (change: Pick<EditedClass, 'offered_terms' | 'semester'>) => void;
};

/**
 * A choice field holds a single string, so the list of terms is turned into text for display and
 * split again when a choice is made.
 */
function OfferedTerms({ terms, onChange }: OfferedTermsProps) {
  const value = terms.join();
  // Names an offering outside the fixed list: [2] becomes "Term 2 only", and [2, 3] becomes "Terms
  // 2 and 3".
  const own = { value, label: terms.length > 1 ? `Terms ${terms.join(' and ')}` : `Term ${value} only` };
  // An unlisted offering is put in front of the others, so the field can show what the class has
  // now. Once a listed one is chosen, the extra choice is gone.
  const isListed = offerings.some((offering) => offering.value === value);
  return (
    <ChoiceField
      label="SF9 term offering"
      hint="One save creates the teaching loads used by the Grade 12 SF9."
      choices={isListed ? offerings : [own, ...offerings]}
      value={value}
      onChange={(chosen) => {
        // Choosing "1,2,3" gives [1, 2, 3], and the semester becomes "1", the first of the terms.
        const offered_terms = chosen.split(',').map(Number);
        onChange({ offered_terms, semester: String(offered_terms[0]) });
      }}
    />
  );
}

/**
 * Keeps no state: each tick hands the whole new list to the form. Filtering weekdayNames rather
 * than appending keeps the days in that order without duplicates, so ticking Wednesday beside
 * Tuesday and Friday puts it between them. Boxes are shown for the first five names only, but a
 * later name already in the list survives a tick.
 */
function TeachingDays({ days, onChange }: { days: string[]; onChange: (days: string[]) => void }) {
  return (
    <fieldset className="schedule-editor__days">
      <legend className="field__label">Teaching days for this subject</legend>
      {weekdayNames.slice(0, 5).map((day) => (
        <Checkbox
          key={day}
          label={day}
          value={days.includes(day)}
          onChange={(ticked) =>
            onChange(weekdayNames.filter((name) => (name === day ? ticked : days.includes(name))))
          }
        />
      ))}
      <p className="field__hint">
        The same teacher, room, and initial time apply to every selected day. Conflicts receive the nearest
        available time while unchanged days stay fixed.
      </p>
    </fieldset>
  );
}

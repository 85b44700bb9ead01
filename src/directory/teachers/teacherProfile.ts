/*
 * Turns a teacher record into the short texts and the completion checklist of a profile. Role,
 * status, progress and time texts are plain functions of the fields passed in, with a fallback
 * where a value is empty. The checklist pairs labels with values and decides which fields are
 * visible, leaving the count of what is missing to its caller.
 */
import type { CompletionField } from '@/app/ui/completion';
import type { ScheduleEntry } from '@/scheduling/programEntries';
import { credentialLevelComplete } from '../credentials';
import { titleCaseText } from '../recordRules';
import type { EducationCredential, Teacher, TeacherProfile } from '../records';

/**
 * A stored employment status wins over the active flag. Number() lets 1, "1" and true all count as
 * active, while an absent flag gives NaN and reads "Inactive".
 */
export const statusText = ({ employment_status, is_active }: Teacher) =>
  titleCaseText(employment_status || (Number(is_active) === 1 ? 'active' : 'inactive'));

/** "Teacher III · School Principal", and the position alone where the designation says the same. */
export function roleText({ position, designation }: Teacher): string {
  const role = position || 'Teacher';
  return designation && designation !== position ? `${role} · ${designation}` : role;
}

/** What the record leaves out isn't for this reader, and so isn't missing. */
export function completionFields(teacher: TeacherProfile): CompletionField[] {
  // The test is for the key, not the value: a contact number of '' stays visible and counts as
  // missing, but a record without the key hides the field.
  const field = (label: string, key: keyof Teacher): CompletionField => ({
    label,
    value: teacher[key],
    visible: key in teacher,
  });
  // Without further arguments the degree applies to any teacher whose record has credentials.
  // Otherwise the highest education must be one of those named, so 'Masters' shows the master's
  // field but not the doctorate.
  const degree = (label: string, level: EducationCredential['level'], ...of: string[]): CompletionField => ({
    label,
    value: credentialLevelComplete(teacher.education_credentials, level),
    visible:
      'education_credentials' in teacher && (!of.length || of.includes(teacher.highest_education ?? '')),
  });
  // Entries written out without a visible flag apply to every record, even one that lacks the key.
  return [
    field('employee ID', 'employee_id'),
    { label: 'first name', value: teacher.firstname },
    { label: 'last name', value: teacher.lastname },
    field('sex', 'sex'),
    { label: 'position', value: teacher.position },
    field('designation', 'designation'),
    { label: 'employment status', value: teacher.employment_status || Number(teacher.is_active) === 1 },
    field('email', 'email'),
    { label: 'profile photo', value: Boolean(teacher.profile_photo_ready) },
    field('contact number', 'contact_number'),
    degree('undergraduate degree', 'undergraduate'),
    degree('master’s degree details', 'masters', 'Masters', 'Doctorate'),
    degree('doctorate degree details', 'doctorate', 'Doctorate'),
  ];
}

export function progressOf({ progress, units_earned }: EducationCredential): string {
  if (progress === 'cars') return 'C.A.R.';
  // Units that are null or 0 read "0 units earned"; any other progress, an absent one included,
  // reads "Completed".
  return progress === 'units' ? `${units_earned || 0} units earned` : 'Completed';
}

/**
 * With one time absent the other stands alone, without a dash; with neither, a lone dash is shown.
 */
export const timeText = ({ time_start, time_end }: Partial<ScheduleEntry>) =>
  [time_start, time_end].filter(Boolean).join('–') || '—';

import { useState } from 'react';
import type { AccessFlags } from '@/app/access/types';
import type { ReferenceTeacher } from '../programApi';
import type { ScheduleEntry } from '../programEntries';
import type { ClassProgram } from './sectionPrograms';
import { findTeacher, teacherChoiceLabel, teachersOf } from './teacherChoices';

export type TeacherSelection = {
  /** Empty while nobody is chosen. */
  id: string;
  choices: ReferenceTeacher[];
  /** What the field shows: the text being typed, else the chosen teacher. */
  text: string;
  /** A text that names a choice selects that teacher. */
  type: (text: string) => void;
  /** Drops a text that names nobody. */
  endTyping: () => void;
  enabled: boolean;
};

type Inputs = {
  access: AccessFlags;
  ownTeacherId: number | undefined;
  classProgram: ClassProgram | null;
  shownEntries: ScheduleEntry[];
};

/** Whose program the teacher view shows. Teachers who plan no schedules see their own, everyone else can choose. */
export function useTeacherSelection({
  access,
  ownTeacherId,
  classProgram,
  shownEntries,
}: Inputs): TeacherSelection {
  const { canManageSchedules, isStudent, isFamily } = access;
  const enabled = canManageSchedules || isStudent || isFamily || !ownTeacherId;
  const [chosen, setChosen] = useState(canManageSchedules ? '' : String(ownTeacherId ?? ''));
  const [typed, setTyped] = useState<string | null>(null);

  const references = classProgram?.references.teachers ?? [];
  const offered = canManageSchedules ? references : teachersOf(references, classProgram?.entries ?? []);
  const first = enabled ? String(offered[0]?.id ?? '') : '';
  // Kept from then on: the teacher must not change with the sections that are shown.
  if (!chosen && first) setChosen(first);

  const shownTeachers = new Set(teachersOf(references, shownEntries));
  const choices = references.filter(
    (teacher) =>
      canManageSchedules || shownTeachers.has(teacher) || (!enabled && teacher.id === ownTeacherId),
  );
  const selected = references.find(({ id }) => String(id) === chosen);

  return {
    id: chosen,
    choices,
    text: typed ?? (selected ? teacherChoiceLabel(selected) : ''),
    type: (text) => {
      const teacher = findTeacher(choices, text);
      setTyped(teacher ? null : text);
      if (teacher) setChosen(String(teacher.id));
    },
    endTyping: () => setTyped(null),
    enabled,
  };
}

import { useCallback, useEffect, useRef, useState } from 'react';
import { ShownError } from '@/app/http/reply';
import type { ProgramFilter } from '../program/programFilter';
import { teacherChoiceLabel } from '../program/teacherChoices';
import { getSectionProgram, type ProgramSection, type ReferenceTeacher } from '../programApi';
import { entrySubject, entryTeacherId, type ProgramSubject, type ScheduleEntry } from '../programEntries';
import type { ScheduleSuggestion } from './api';
import { blankClass, type EditedClass, editedClassOf, suggestedFields } from './editedClass';

/** `subject` is the one that a stored class has, which the school may offer no more. */
export type OpenedClass = EditedClass & { stored?: EditedClass; subject?: ProgramSubject };

export type ScheduleEditing = {
  /** What the editor is open on, and what is on record of it when that is something else. */
  edited: OpenedClass | null;
  addSchedule: () => void;
  openScheduleEditor: (entry: ScheduleEntry) => void;
  /** Opens the editor on one side of a conflict, with what was suggested for it. */
  reviewCorrection: (entry: ScheduleEntry, suggestion: ScheduleSuggestion) => Promise<void>;
  closeEditor: () => void;
  scheduleSaved: (message: string) => void;
};

type Inputs = {
  /** The entry that the address names. */
  linked: string;
  term: number;
  filter: ProgramFilter;
  /** Those that are shown. */
  sections: ProgramSection[];
  entries: ScheduleEntry[];
  teachers: ReferenceTeacher[];
  showSection: (id: number) => void;
  onSaved: (message: string) => void;
  onFailure: (failure: unknown) => void;
};

export function useScheduleEditing(page: Inputs): ScheduleEditing {
  const [edited, setEdited] = useState<ScheduleEditing['edited']>(null);
  // The timetables keep the operations that they were given.
  const latest = useRef(page);
  latest.current = page;

  const openScheduleEditor = useCallback((entry: ScheduleEntry) => {
    const { term, teachers, entries } = latest.current;
    const stored = entries.find(({ id }) => id === entry.id) ?? entry;
    setEdited({
      ...editedClassOf(stored, term, teacherTextOf(stored, teachers)),
      subject: entrySubject(stored),
    });
  }, []);

  const opened = useRef('');
  const linkedEntry = page.entries.find(({ id }) => String(id) === page.linked);
  useEffect(() => {
    if (!linkedEntry || opened.current === page.linked) return;
    opened.current = page.linked;
    openScheduleEditor(linkedEntry);
  }, [linkedEntry, page.linked, openScheduleEditor]);

  async function reviewCorrection(side: ScheduleEntry, suggestion: ScheduleSuggestion) {
    const section = Number(side.section_id);
    let stored: ScheduleEntry | undefined;
    try {
      // The list of conflicts doesn't have all of an entry, and what is missing would be saved as empty.
      stored = (await getSectionProgram(section, page.term)).entries.find(({ id }) => id === side.id);
      if (!stored)
        throw new ShownError('This class has changed meanwhile. Refresh the page and look at it again.');
    } catch (failure) {
      page.onFailure(failure);
      return;
    }
    page.showSection(section);
    const known = editedClassOf({ ...stored, section_id: section }, page.term, '');
    setEdited({
      ...known,
      stored: known,
      subject: entrySubject(stored),
      ...suggestedFields(suggestion, page.teachers),
    });
  }

  return {
    edited,
    addSchedule: () => {
      const { term, filter, sections } = page;
      const own = sections.find(({ id }) => String(id) === filter.subsection) ?? sections[0];
      setEdited(blankClass(term, own));
    },
    openScheduleEditor,
    reviewCorrection,
    closeEditor: () => setEdited(null),
    scheduleSaved: (message) => {
      setEdited(null);
      page.onSaved(message);
    },
  };
}

/** As the field offers the teacher; one who isn't offered is no choice, and a comma says so. */
function teacherTextOf(entry: ScheduleEntry, teachers: ReferenceTeacher[]): string {
  const id = entryTeacherId(entry);
  const known = teachers.find((teacher) => String(teacher.id) === String(id));
  if (known) return teacherChoiceLabel(known);
  return id && entry.teacher?.name ? `${entry.teacher.name}, ` : '';
}

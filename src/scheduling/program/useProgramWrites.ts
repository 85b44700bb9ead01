import { useCallback, useRef, useState } from 'react';
import { noteFailure, noteSuccess } from '@/app/http/lostAnswers';
import { describeRequestError } from '@/app/http/reply';
import { deleteSchedule } from '../programApi';
import { entrySectionName, entrySubject, type ScheduleEntry } from '../programEntries';

/** What the last operation of the page came to. */
type Outcome = { text: string; failed: boolean };

/** The class whose room is being changed. */
type LocatedClass = { id: number; room: string; subjectName: string; sections: string[] };

export type ProgramWrites = {
  outcome: Outcome | null;
  announce: (text: string) => void;
  /** For what has changed a program. */
  announceChange: (text: string) => void;
  refuse: (failure: unknown) => void;
  /** Another class is opened: what was said of the last one is over. */
  forget: () => void;
  /** Rises with every change that the page has made. */
  changes: number;
  locating: LocatedClass | null;
  openLocationDialog: (entry: ScheduleEntry & { section_names?: string[] }) => void;
  closeLocationDialog: () => void;
  classMoved: (text: string) => void;
  /** Asks first. */
  archiveScheduleEntry: (entry: ScheduleEntry) => Promise<void>;
};

type Question = { title: string; text: string; confirmLabel: string; danger: boolean };

/** The changes of schedule entries; each that succeeds has the programs read anew. */
export function useProgramWrites(
  confirmAction: (question: Question) => Promise<boolean>,
  reloadPrograms: () => void,
): ProgramWrites {
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const [locating, setLocating] = useState<LocatedClass | null>(null);
  const [changes, setChanges] = useState(0);

  // The programs are read as they are shown when the write is done. The timetables keep the operations they were given.
  const reload = useRef(reloadPrograms);
  reload.current = reloadPrograms;

  const announce = useCallback((text: string) => setOutcome({ text, failed: false }), []);
  const announceChange = useCallback(
    (text: string) => {
      announce(text);
      setChanges((count) => count + 1);
    },
    [announce],
  );
  const refuse = useCallback(
    (failure: unknown) => setOutcome({ text: describeRequestError(failure), failed: true }),
    [],
  );

  const forget = useCallback(() => setOutcome(null), []);

  const openLocationDialog = useCallback<ProgramWrites['openLocationDialog']>((entry) => {
    const { id, room, section_name, section_names } = entry;
    // Rows of an unpublished workbook have no number and nothing to change.
    if (typeof id !== 'number' || !Number.isFinite(id)) return;
    const section = section_name || section_names?.[0];
    setOutcome(null);
    setLocating({
      id,
      room: room ?? '',
      subjectName: entrySubject(entry).name ?? '',
      sections: section ? [section] : [],
    });
  }, []);

  const archiveScheduleEntry = useCallback<ProgramWrites['archiveScheduleEntry']>(
    async (entry) => {
      const agreed = await confirmAction({
        title: [entrySubject(entry).name, entrySectionName(entry)].filter(Boolean).join(' · '),
        text: 'Archive this schedule entry? Existing attendance and grades will be retained.',
        confirmLabel: 'Archive',
        danger: true,
      });
      if (!agreed) return;
      setOutcome(null);
      try {
        const note = await deleteSchedule(entry.id);
        noteSuccess(`archive class ${entry.id}`);
        announceChange(`Schedule entry removed. ${note}`.trim());
        reload.current();
      } catch (failure) {
        noteFailure(`archive class ${entry.id}`, failure);
        refuse(failure);
      }
    },
    [confirmAction, announceChange, refuse],
  );

  return {
    outcome,
    announce,
    announceChange,
    refuse,
    forget,
    changes,
    locating,
    openLocationDialog,
    closeLocationDialog: () => setLocating(null),
    classMoved: (text) => {
      setLocating(null);
      announceChange(text);
      reload.current();
    },
    archiveScheduleEntry,
  };
}

import { useCallback, useRef, useState } from 'react';
import { describeRequestError } from '@/app/http/reply';
import { deleteSchedule, patchScheduleLocation } from '../programApi';
import { entrySubject, type ScheduleEntry } from '../programEntries';

/** What the last operation of the page came to. */
type Outcome = { text: string; failed: boolean };

/** The class whose room is being changed. */
export type LocatedClass = { id: number; room: string; subjectName: string; sections: string[] };

export type ProgramWrites = {
  outcome: Outcome | null;
  announce: (text: string) => void;
  /** For what has changed a program. */
  announceChange: (text: string) => void;
  refuse: (failure: unknown) => void;
  /** Rises with every change that the page has made. */
  changes: number;
  locating: LocatedClass | null;
  openLocationDialog: (entry: ScheduleEntry & { section_names?: string[] }) => void;
  closeLocationDialog: () => void;
  /** An empty room takes the class out of its room. */
  saveScheduleLocation: (room: string, everyOccurrence: boolean) => Promise<void>;
  saving: boolean;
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
  const [saving, setSaving] = useState(false);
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

  const write = useCallback(
    async (send: () => Promise<string>): Promise<boolean> => {
      setOutcome(null);
      setSaving(true);
      try {
        announceChange(await send());
        reload.current();
        return true;
      } catch (failure) {
        refuse(failure);
        return false;
      } finally {
        setSaving(false);
      }
    },
    [announceChange, refuse],
  );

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
        title: 'Archive schedule entry',
        text: 'Archive this schedule entry? Existing attendance and grades will be retained.',
        confirmLabel: 'Archive',
        danger: true,
      });
      if (!agreed) return;
      await write(async () => {
        await deleteSchedule(entry.id);
        return 'Schedule entry removed.';
      });
    },
    [confirmAction, write],
  );

  return {
    outcome,
    announce,
    announceChange,
    refuse,
    changes,
    locating,
    openLocationDialog,
    closeLocationDialog: () => setLocating(null),
    saveScheduleLocation: async (room, everyOccurrence) => {
      if (!locating || saving) return;
      const change = { schedule_ids: [locating.id], room: room || null, apply_to_all: everyOccurrence };
      const saved = await write(async () => {
        const { data } = await patchScheduleLocation(change);
        return data?.message || 'The schedule location was updated.';
      });
      if (saved) setLocating(null);
    },
    saving,
    archiveScheduleEntry,
  };
}

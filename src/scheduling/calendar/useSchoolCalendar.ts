import { useCallback, useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { counted } from '@/app/ui/counted';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { type ChangedCalendar, deleteCalendarEvent, getSchoolCalendar } from '../calendarApi';
import type { CalendarEvent, CalendarEventDraft } from '../calendarModel';

/** A date that was opened in the card of a term. */
export type ChosenDate = { date: string; term: number };

const toldText = (changed: ChangedCalendar) =>
  changed?.told ? `Learners, families and teachers are told: ${counted(changed.told, 'account')}.` : '';

export type SchoolCalendarState = ReturnType<typeof useSchoolCalendar>;

/** The calendar of the selected school year, what is open over it, and the writes. */
export function useSchoolCalendar() {
  const { data: calendar, loading, error, reload } = useLoad(getSchoolCalendar, [], { keepAs: 'calendar' });
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'School calendar' });
  const [chosen, setChosen] = useState<ChosenDate | null>(null);
  const [editing, setEditing] = useState<CalendarEventDraft | null>(null);
  const [remark, setRemark] = useState<string | null>(null);
  const [gradeFilter, setGradeFilter] = useState<number | null>(null);
  const { busy, outcome, run, clear } = useOperation();

  // A calendar that could not be read again may be out of date: it stays away until it could.
  const loadError = useRef('');
  if (!loading) loadError.current = error;

  /** One dialog at a time, or none; what failed in the last one is over. */
  const show = useCallback(
    (next: { date?: ChosenDate; event?: CalendarEventDraft }) => {
      setChosen(next.date ?? null);
      setEditing(next.event ?? null);
      // A write that is still under way tells its end wherever the user is by then.
      if (!busy) clear();
    },
    [busy, clear],
  );

  function endSave(changed: ChangedCalendar) {
    setEditing(null);
    setRemark(changed?.remark ?? null);
    void run('save', async () => `School calendar updated. ${toldText(changed)}`.trim());
    void reload();
  }

  async function remove({ id, title }: CalendarEvent): Promise<void> {
    const question = { title, text: 'Remove this calendar event?', confirmLabel: 'Remove', danger: true };
    if (!(await confirmAction(question))) return;
    const removed = await run('remove', async () => {
      const changed = await deleteCalendarEvent(id);
      await reload();
      return toldText(changed);
    });
    // Another date may have been opened meanwhile.
    if (removed) setChosen((now) => (now === chosen ? null : now));
  }

  return {
    calendar,
    loading,
    loadError: loadError.current,
    reload,
    chosen,
    editing,
    show,
    /** Narrows the editor's list of sections, and stays from one event to the next. */
    gradeFilter,
    setGradeFilter,
    done: outcome?.failed ? null : outcome,
    /** Why the last write was refused; it is told where the write was asked for. */
    failure: outcome?.failed ? outcome.text : '',
    busy: busy !== null,
    /** What the last saved event has closed. */
    remark,
    endRemark: () => setRemark(null),
    endSave,
    remove,
    confirmationModal,
  };
}

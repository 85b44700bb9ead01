/*
 * Opens a dialog while the page state holds an insight. An insight with an entry shows that class
 * and its actions; one with only a title shows the table behind the figures.
 */
import { ModalDialog } from '@/app/ui/ModalDialog';
import { EntryActions, EntryInsight } from './EntryInsight';
import { ScheduleInsight } from './ScheduleInsight';
import type { ClassProgramState } from './useClassProgram';

/** What stands behind a figure of the page, or behind a class of a timetable. */
export function ProgramInsightDialog({ page }: { page: ClassProgramState }) {
  const { insight, closeInsight } = page;
  if (!insight) return null;
  // The two kinds of insight are told apart by the presence of the entry key, and null also leaves
  // the footer empty.
  const entry = 'entry' in insight ? insight.entry : null;
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Program analytics"
      title={'entry' in insight ? insight.entry.subject.name : insight.title}
      onClose={closeInsight}
      footer={entry && <EntryActions entry={entry} page={page} />}
    >
      {entry ? <EntryInsight entry={entry} page={page} /> : <ScheduleInsight page={page} />}
    </ModalDialog>
  );
}

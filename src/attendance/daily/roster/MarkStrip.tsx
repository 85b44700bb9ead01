/*
 * Counts a period's learners by mark and shows the figures as a strip, where a pressed figure
 * opens a dialog about it. The learners come from a store and pass `countsOnDay` first, so the
 * total, the marks and the dialog rest on the same list. Which figure is open is kept as a key,
 * not as a copy, so an open dialog follows later counts.
 */
import { useState } from 'react';
import { useStoredSoon } from '@/app/store';
import { CountStrip } from '@/app/ui/CountStrip';
import { countsOnDay } from '../../dailyRoster';
import { countMarks, palcMarks } from '../../marks';
import type { RowActions } from '../dailyAttendance';
import { MarkAnalytics, type TileKey } from '../dialogs/MarkAnalytics';
import type { Learners } from '../useRoster';
import '../../marks.css';

/** How many learners have each mark; a figure opens the list of them. */
export function MarkStrip({ learners: store, rows }: { learners: Learners; rows: RowActions }) {
  const [open, setOpen] = useState<TileKey | null>(null);
  const learners = useStoredSoon(store, (all) => all).filter(countsOnDay);
  const marks = countMarks(learners);
  const figures = [
    {
      key: 'learners' as const,
      label: learners.length === 1 ? 'Learner' : 'Learners',
      value: learners.length,
    },
    ...palcMarks.map(([key, , label]) => ({ key, label, value: marks[key] })),
  ];
  // Null matches no key, so with nothing open there is no dialog.
  const shown = figures.find(({ key }) => key === open);
  return (
    <>
      <CountStrip
        label="Marks of this period"
        counts={figures.map(({ key, ...figure }) => ({
          ...figure,
          mark: key === 'learners' ? undefined : key,
          onSelect: () => setOpen(key),
        }))}
      />
      {shown && (
        <MarkAnalytics
          tile={shown}
          learners={learners}
          counts={marks}
          onClose={() => setOpen(null)}
          onOpenLearner={(learner) => {
            setOpen(null);
            rows.openHistory(learner);
          }}
        />
      )}
    </>
  );
}

/*
 * Shows a roster's size and its number of learners per mark as tiles, and opens a dialog for the
 * tile that is pressed. The roster comes in as a prop and is counted whole on each render; the one
 * state is the key of the open tile.
 */
import { useState } from 'react';
import { MetricTile } from '@/app/ui/MetricTile';
import type { DailyRoster } from '../../dailyRoster';
import { countMarks, palcMarks } from '../../marks';
import type { RowActions } from '../dailyAttendance';
import { MarkAnalytics, type TileKey } from '../dialogs/MarkAnalytics';
import './MarkTiles.css';

/** How many learners have each mark; a tile opens the list of them. */
export function MarkTiles({ roster, rows }: { roster: DailyRoster; rows: RowActions }) {
  const [open, setOpen] = useState<TileKey | null>(null);
  const counts = countMarks(roster.students);
  const tiles = [
    { key: 'learners' as const, label: 'Learners', value: roster.students.length },
    ...palcMarks.map(([key, , label]) => ({ key, label, value: counts[key] })),
  ];
  // Looked up on each render, so the open dialog gets the current value of its tile.
  const shown = tiles.find(({ key }) => key === open);
  return (
    <div className="mark-tiles">
      {tiles.map(({ key, label, value }) => (
        <span key={key} data-mark={key}>
          <MetricTile label={label} value={value} onSelect={() => setOpen(key)} />
        </span>
      ))}
      {shown && (
        <MarkAnalytics
          tile={shown}
          learners={roster.students}
          counts={counts}
          onClose={() => setOpen(null)}
          onOpenLearner={(learner) => {
            setOpen(null);
            rows.openHistory(learner);
          }}
        />
      )}
    </div>
  );
}

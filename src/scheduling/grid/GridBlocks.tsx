import { formatProgramMinutes } from '../programClock';
import type { InstitutionalBlock } from '../programGrid';

type Props = {
  block: InstitutionalBlock;
  row: number;
  days: readonly string[];
  shownDay: string | undefined;
};

/** A fixed part of the school day: the opening is named by the day, the others go across the week. */
export function GridBlocks({ block, row, days, shownDay }: Props) {
  if (block.kind !== 'opening') {
    return (
      <div className="program-grid__block program-grid__block--week" style={{ gridRow: row }}>
        <strong>{block.label}</strong>
        <span>
          {formatProgramMinutes(block.start)}–{formatProgramMinutes(block.end)}
        </span>
      </div>
    );
  }
  return days.map((day, index) => (
    <div
      key={day}
      className="program-grid__block"
      data-day-shown={day === shownDay}
      style={{ gridRow: row, '--day-column': index + 2 }}
    >
      <strong>{day === 'Monday' ? 'Flag Ceremony' : 'Morning Opening'}</strong>
      <span>7:00–7:30 AM</span>
    </div>
  ));
}

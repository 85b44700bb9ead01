/*
 * Places a group of overlapping classes in its day column and rows, and draws a card for each with
 * the colours and position worked out from the group.
 */
import type { ProgramGroup } from '../programGrid';
import { cardColors } from './cardColors';
import { type ProgramActions, ProgramCard } from './ProgramCard';
import { cardStyle, stackLayout, stackStyle } from './stackLayout';
import './ProgramStack.css';

type Props = {
  group: ProgramGroup;
  /** The sections of a teacher's program; null in a class program. */
  sections: readonly string[] | null;
  column: number;
  shown: boolean;
  actions: ProgramActions;
};

/** The classes of one day that overlap. */
export function ProgramStack({ group, sections, column, shown, actions }: Props) {
  // Null decides, not emptiness: a teacher's program with an empty list of sections is still a
  // teacher's view.
  const teacherView = sections !== null;
  const layout = stackLayout(group, teacherView);
  // `startRow` counts from 0 and grid lines from 1, with one row ahead of the classes: a group at
  // 0 with a span of 3 gets "2 / span 3".
  return (
    <div
      className={`program-stack program-stack--${layout}`}
      data-day-shown={shown}
      style={{
        ...stackStyle(group),
        '--day-column': column,
        gridRow: `${group.startRow + 2} / span ${group.span}`,
      }}
    >
      {group.entries.map((entry, index) => (
        <ProgramCard
          key={`${entry.id} ${entry.is_async}`}
          entry={entry}
          colors={cardColors(entry, group, sections)}
          teacherView={teacherView}
          style={cardStyle(group, entry, index)}
          actions={actions}
        />
      ))}
    </div>
  );
}

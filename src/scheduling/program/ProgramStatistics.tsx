/*
 * Shows the program's key counts and a chart of entries per day. Selecting a count or the chart
 * opens an insight that carries only a title.
 */
import { CountStrip } from '@/app/ui/CountStrip';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import type { ClassProgramState } from './useClassProgram';
import './ProgramStatistics.css';

export function ProgramStatistics({ page }: { page: ClassProgramState }) {
  const { stats, entries, byDay, openInsight } = page;
  // Teachers and sections share one place: sections are used only when teachers is null or
  // undefined, so 0 teachers stays 0.
  const figures: [many: string, one: string, figure: number | undefined][] = [
    ['Schedule entries', 'Schedule entry', stats.schedule_entries],
    ['Subjects', 'Subject', stats.subjects],
    ['Teachers / sections', 'Teacher / section', stats.teachers ?? stats.sections],
    ['Rooms', 'Room', stats.rooms],
    ['Weekly minutes', 'Weekly minute', stats.weekly_minutes],
  ];
  return (
    <div className="figure-line program-statistics">
      <CountStrip
        label="Program figures"
        counts={figures.map(([many, one, figure]) => {
          // Only exactly 1 takes the singular: "Room: 1" but "Rooms: 0". A missing figure reads as
          // plural and 0.
          const label = figure === 1 ? one : many;
          const value = (figure ?? 0).toLocaleString();
          return { label, value, onSelect: () => openInsight({ title: `${label}: ${value}` }) };
        })}
      />
      <MiniBarChart
        beside
        title="Schedule entries by day"
        data={byDay}
        onSelect={() => openInsight({ title: `Schedule entries by day: ${entries.length.toLocaleString()}` })}
      />
    </div>
  );
}

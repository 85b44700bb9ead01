import { CountStrip } from '@/app/ui/CountStrip';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import type { ClassProgramState } from './useClassProgram';
import './ProgramStatistics.css';

export function ProgramStatistics({ page }: { page: ClassProgramState }) {
  const { stats, entries, byDay, openInsight } = page;
  const figures: [string, number | undefined][] = [
    ['Schedule entries', stats.schedule_entries],
    ['Subjects', stats.subjects],
    ['Teachers / sections', stats.teachers ?? stats.sections],
    ['Rooms', stats.rooms],
    ['Weekly minutes', stats.weekly_minutes],
  ];
  return (
    <div className="program-statistics">
      <CountStrip
        label="Program figures"
        counts={figures.map(([label, figure]) => {
          const value = (figure ?? 0).toLocaleString();
          return { label, value, onSelect: () => openInsight({ title: `${label}: ${value}` }) };
        })}
      />
      <MiniBarChart
        title="Schedule entries by day"
        data={byDay}
        onSelect={() => openInsight({ title: `Schedule entries by day: ${entries.length.toLocaleString()}` })}
      />
    </div>
  );
}

/*
 * Shows the share of a subject's tasks that is recorded, as a percentage with a bar.
 */
import { ProgressBar } from '@/app/ui/ProgressBar';
import type { OverviewSubject } from '../records';
import './RecordedTaskProgress.css';

export function RecordedTaskProgress({ progress }: Pick<OverviewSubject, 'progress'>) {
  // A rate of 0 is a real value and keeps its bar; only missing progress or a null rate reads as
  // no tasks.
  const rate = progress?.rate ?? null;
  return (
    <span className="task-progress">
      <span>Recorded tasks</span>
      <span>{rate === null ? 'No tasks yet' : `${rate}%`}</span>
      {rate !== null && <ProgressBar label="Recorded assessment completion" value={rate} />}
    </span>
  );
}

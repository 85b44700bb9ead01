import { useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { learnerSortName } from '@/papers/learnerOrder';
import type { DashboardDrilldown } from '../drilldown';
import { type RiskLearner, riskWeeks } from '../records';
import './AttendanceRiskPanel.css';

type Props = { learners: readonly RiskLearner[]; onOpen: (drilldown: DashboardDrilldown) => void };

const severityTones: Record<string, 'danger' | 'warning'> = { high: 'danger', moderate: 'warning' };

const columns: RecordColumn<RiskLearner>[] = [
  {
    label: 'Learner',
    cell: (learner) => (
      <PersonIdentityCell
        learnerId={learner.id}
        ready={learner.profile_photo_ready !== false}
        name={learnerSortName(learner)}
      />
    ),
  },
  { label: 'LRN', cell: ({ lrn }) => lrn || '—' },
  { label: 'Section', cell: ({ section }) => section || '—' },
  { label: 'Recorded days', cell: ({ recorded_days }) => recorded_days },
  { label: 'Attendance', cell: ({ attendance_rate }) => `${attendance_rate}%` },
  {
    label: 'Priority',
    cell: ({ attendance_rate, severity }) => (
      <Badge tone={severityTones[severity]}>{attendance_rate <= 75 ? '75% or below' : '76–80%'}</Badge>
    ),
  },
];

/** Learners who miss so many days that somebody should talk to them. */
export function AttendanceRiskPanel({ learners, onOpen }: Props) {
  const [page, setPage] = useState(1);
  const title = 'Learners at 80% attendance or below';
  return (
    <Card
      title={title}
      aside={
        <span>
          {counted(learners.length, 'learner')} · last {riskWeeks} weeks
        </span>
      }
    >
      <RecordTable
        className="attendance-risk"
        label={title}
        columns={columns}
        rows={learners}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={10}
        onOpen={(learner) => onOpen({ kind: 'learner', label: learner.name, learner, risk: learner })}
        empty={{ title: 'No learner is at 80% or below' }}
      />
    </Card>
  );
}

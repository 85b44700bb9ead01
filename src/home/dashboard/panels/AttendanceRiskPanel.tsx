/*
 * Shows the learners it is given as a card with a paged table, ten rows at a time. The list
 * arrives already chosen; nothing here filters or sorts it. The page number is local state, the
 * paging hook turns it into the visible rows, and the pagination bar sends a new number back.
 * Opening a row hands that learner to the caller as a drilldown, both as the learner and as the
 * risk record.
 */
import { useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { OpenableRow } from '@/app/ui/table/OpenableRow';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { learnerSortName } from '@/papers/learnerOrder';
import type { DashboardDrilldown } from '../drilldown';
import type { RiskLearner } from '../records';
import './AttendanceRiskPanel.css';

type Props = { learners: readonly RiskLearner[]; onOpen: (drilldown: DashboardDrilldown) => void };

const pageSize = 10;

/**
 * Keyed by the severity text of a learner; any other text gives undefined, so the badge then gets
 * no tone from here. The tone follows the severity, while the text in the badge follows the
 * attendance rate.
 */
const severityTones: Record<string, 'danger' | 'warning'> = { high: 'danger', moderate: 'warning' };

/** Learners who miss so many days that somebody should talk to them. */
export function AttendanceRiskPanel({ learners, onOpen }: Props) {
  // A changed list of learners does not set this back to 1 here.
  const [page, setPage] = useState(1);
  // The hook and the bar must get the same page size, or they would divide the list differently.
  // The bar also takes the hook's whole result, with the explicit props last so that they win.
  const shown = usePagedRows(learners, page, pageSize);
  return (
    <Card
      title="Learners at 80% attendance or below"
      aside={<span>{counted(learners.length, 'learner')}</span>}
    >
      <ResponsiveRecordTable className="attendance-risk" aria-label="Learners at 80% attendance or below">
        <thead>
          <tr>
            <th>Learner</th>
            <th>LRN</th>
            <th>Section</th>
            <th>Recorded days</th>
            <th>Attendance</th>
            <th>Priority</th>
          </tr>
        </thead>
        <tbody>
          {shown.rows.map((learner) => (
            <OpenableRow
              key={learner.id}
              onOpen={() => onOpen({ kind: 'learner', label: learner.name, learner, risk: learner })}
            >
              <td>
                <PersonIdentityCell
                  learnerId={learner.id}
                  ready={learner.profile_photo_ready !== false}
                  name={learnerSortName(learner)}
                />
              </td>
              <td>{learner.lrn || '—'}</td>
              <td>{learner.section || '—'}</td>
              <td>{learner.recorded_days}</td>
              <td>{learner.attendance_rate}%</td>
              <td>
                <Badge tone={severityTones[learner.severity]}>
                  {learner.attendance_rate <= 75 ? '75% or below' : '76–80%'}
                </Badge>
              </td>
            </OpenableRow>
          ))}
        </tbody>
      </ResponsiveRecordTable>
      <PaginationBar {...shown} pageSize={pageSize} onChange={setPage} />
    </Card>
  );
}

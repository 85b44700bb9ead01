/*
 * Lists a report's learners in one flat table with their absences and attended days, marked to
 * stay out of print. The buttons only describe what to open through `open`; the caller holds that
 * state and shows the dialog. The remark button needs both the permission and takesRemark. Late
 * counts as attended, so 18 present and 2 late show as 20.
 */
import { MessageSquareText } from 'lucide-react';
import { IconButton } from '@/app/ui/IconButton';
import { NameButton } from '@/app/ui/NameButton';
import { Table } from '@/app/ui/table/Table';
import type { Sf2Report } from '../api';
import { takesRemark } from './dayStatus';
import { learnerGroups } from './learnerGroups';
import type { SheetProps } from './sheetActions';
import './LearnerList.css';

/**
 * Picked from the sheet's own props, so a changed signature of `open` shows up here as a type
 * error.
 */
type Props = Pick<SheetProps, 'open' | 'canManageRemarks'> & { report: Sf2Report };

/** On a phone the sheet's cells are too small to press: its learners open from here. */
export function LearnerList({ report, canManageRemarks, open }: Props) {
  // Flattening drops the borders between groups but keeps the order in which learnerGroups returns
  // them.
  const learners = learnerGroups(report.students).flatMap((group) => group.learners);
  return (
    <Table data-print="hide" aria-label="Learners">
      <thead>
        <tr>
          <th scope="col">Name of Learner</th>
          <th scope="col">Absent</th>
          <th scope="col">Present</th>
        </tr>
      </thead>
      <tbody>
        {learners.map((learner) => (
          <tr key={learner.id}>
            <th scope="row">
              <NameButton className="sf2-learners__name" onClick={() => open({ what: 'learner', learner })}>
                <strong>{learner.name}</strong>
              </NameButton>
            </th>
            <td>
              {learner.absent ?? 0}
              {canManageRemarks && takesRemark(learner) && (
                <IconButton
                  icon={MessageSquareText}
                  label={`Edit SF2 remarks for ${learner.name}`}
                  onClick={() => open({ what: 'remarks', learner })}
                />
              )}
            </td>
            <td>{(learner.present ?? 0) + (learner.late ?? 0)}</td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

import type { ReactNode } from 'react';
import type { ReportSubject } from '../api';
import { groupReportSubjects } from '../rules/cardSubjects';

type Props = {
  subjects: readonly ReportSubject[];
  /** Whether they are grouped as the K-12 curriculum does. */
  k12: boolean;
  columnCount: number;
  /** The rows of a group. */
  children: (subjects: readonly ReportSubject[]) => ReactNode;
};

/** The subjects of a table, each group under its name. */
export function SubjectGroups({ subjects, k12, columnCount, children }: Props) {
  return groupReportSubjects(subjects, k12).map((group) => (
    <tbody key={group.key}>
      <tr className="card-group">
        <th colSpan={columnCount} scope="rowgroup">
          {group.label}
        </th>
      </tr>
      {children(group.subjects)}
    </tbody>
  ));
}

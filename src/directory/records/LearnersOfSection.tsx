/*
 * Shows the learners of one section as a table, under a chart and, where a section is split, a
 * card of its subsections. The caller supplies the records and the chart data; nothing is loaded
 * here. Learners are sorted first, and the group headings are then found from their places in that
 * order. Removal is left to the caller through a callback, whose presence also decides whether
 * there is an action column.
 */
import { UserMinus } from 'lucide-react';
import { Fragment } from 'react';
import { Card } from '@/app/ui/Card';
import { IconButton } from '@/app/ui/IconButton';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { learnerSortName, sexGroupHeaderAt, sortLearnersMaleFirst } from '@/papers/learnerOrder';
import { sectionBaseName, subsectionName } from '../recordRules';
import type { ChartData, Learner, Section } from '../records';
import { EmptyRow } from './EmptyRow';

export type SectionRelations = { learners: Learner[]; subsections: Section[]; chart: ChartData };

export type LearnerRemoval = {
  onRemoveLearner?: (learner: Learner) => void;
  /**
   * Disables the button of the learner with this id and leaves the others usable; null or
   * undefined disables none.
   */
  removingLearnerId?: number | null;
};

/** Nothing is known of what is not for the reader. */
const percent = (value: number | null | undefined) =>
  typeof value === 'number' ? `${value.toFixed(1)}%` : '—';

/**
 * The subsection card needs at least two subsections, since a single one says nothing about a
 * split.
 */
export function LearnersOfSection({
  learners,
  subsections,
  chart,
  onRemoveLearner,
  removingLearnerId,
}: SectionRelations & LearnerRemoval) {
  const sorted = sortLearnersMaleFirst(learners);
  // Its length is also the span of the group headings and of the empty row. That is 6 columns, or
  // 7 with onRemoveLearner, so a column added to the rows below needs its head here.
  const heads = [
    'Learner',
    'LRN',
    'Sex',
    'Status',
    'Profile',
    'Payments',
    ...(onRemoveLearner ? ['Action'] : []),
  ];
  return (
    <>
      {subsections.length > 1 && (
        <Card
          eyebrow="Section structure"
          title={`${sectionBaseName(subsections[0]?.section_name)} subsections`}
        >
          <ul className="related-records-panel__chips">
            {subsections.map(({ id, section_name, total_count }) => (
              <li key={id}>
                <strong>{subsectionName(section_name) || section_name}</strong> {total_count ?? 0} learners
              </li>
            ))}
          </ul>
        </Card>
      )}
      <MiniBarChart title="Learners by sex" tone="teal" data={chart} />
      <ResponsiveRecordTable>
        <thead>
          <tr>
            {heads.map((head) => (
              <th key={head}>{head}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {sorted.map((learner, index) => {
            // Takes the sorted list and not the learners as given, because index counts in the
            // sorted one. Without a group no heading row is drawn.
            const group = sexGroupHeaderAt(sorted, index);
            const name = learnerSortName(learner);
            return (
              <Fragment key={learner.id}>
                {group && (
                  <tr>
                    <th colSpan={heads.length}>{group}</th>
                  </tr>
                )}
                <tr>
                  <td>
                    <PersonIdentityCell
                      learnerId={learner.id}
                      ready={Boolean(learner.profile_photo_ready)}
                      name={name}
                    />
                  </td>
                  <td>{learner.lrn}</td>
                  <td>{learner.sex}</td>
                  <td>{(learner.enrollment_status || 'enrolled').replaceAll('_', ' ')}</td>
                  <td>{percent(learner.profile_completion_percentage)}</td>
                  <td>{percent(learner.payment_profile?.overall_percentage)}</td>
                  {onRemoveLearner && (
                    <td>
                      <IconButton
                        icon={UserMinus}
                        title="Remove learner from section"
                        label={`Remove ${name} from section`}
                        disabled={removingLearnerId === learner.id}
                        onClick={() => onRemoveLearner(learner)}
                      />
                    </td>
                  )}
                </tr>
              </Fragment>
            );
          })}
          {sorted.length === 0 && <EmptyRow columns={heads.length}>No linked records.</EmptyRow>}
        </tbody>
      </ResponsiveRecordTable>
    </>
  );
}

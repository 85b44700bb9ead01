/*
 * Renders the learners of a section: its subsections if there are at least two, a bar chart of the
 * counts handed in, and a table grouped by sex. It loads nothing and holds no state. The parent
 * supplies the learners and carries out a removal; this component only reports which learner was
 * picked.
 */
import { UserMinus } from 'lucide-react';
import { IconButton } from '@/app/ui/IconButton';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { learnerSortName, sexGroupOf, sortLearnersMaleFirst } from '@/papers/learnerOrder';
import { sectionBaseName, subsectionName } from '../recordRules';
import type { ChartData, Learner, Section } from '../records';
import '../records/LinkedChips.css';
import './LearnersOfSection.css';

type Props = {
  learners: Learner[];
  subsections: Section[];
  /**
   * Comes from the parent rather than from learners, because the counts may be known where the
   * learners themselves aren't shown to the reader.
   */
  chart: ChartData;
  /**
   * Left out when the reader doesn't keep the class list; the Action column then isn't built.
   */
  onRemoveLearner?: (learner: Learner) => void;
  /**
   * The learner whose removal is under way; that row's button alone is disabled.
   */
  removingLearnerId?: number | null;
};

/** Nothing is known of what is not for the reader. */
const percent = (value: number | null | undefined) =>
  typeof value === 'number' ? `${value.toFixed(1)}%` : '—';

export function LearnersOfSection({
  learners,
  subsections,
  chart,
  onRemoveLearner,
  removingLearnerId,
}: Props) {
  const columns: RecordColumn<Learner>[] = [
    {
      label: 'Learner',
      cell: (learner) => (
        <PersonIdentityCell
          learnerId={learner.id}
          ready={Boolean(learner.profile_photo_ready)}
          name={learnerSortName(learner)}
        />
      ),
    },
    { label: 'LRN', cell: ({ lrn }) => lrn },
    { label: 'Sex', cell: ({ sex }) => sex },
    {
      label: 'Status',
      // An empty or missing status reads as enrolled, and 'transferred_out' is shown as
      // 'transferred out'.
      cell: ({ enrollment_status }) => (enrollment_status || 'enrolled').replaceAll('_', ' '),
    },
    { label: 'Profile', cell: (learner) => percent(learner.profile_completion_percentage) },
    { label: 'Payments', cell: (learner) => percent(learner.payment_profile?.overall_percentage) },
  ];
  if (onRemoveLearner) {
    // The array is built anew on each render, so pushing to it can't add the column twice.
    columns.push({
      label: 'Action',
      screenOnly: true,
      // Dropouts stay on the class list.
      cell: (learner) =>
        learner.exit_type !== 'dropped_out' && (
          <IconButton
            icon={UserMinus}
            title="Remove learner from section"
            label={`Remove ${learnerSortName(learner)} from section`}
            disabled={removingLearnerId === learner.id}
            onClick={() => onRemoveLearner(learner)}
          />
        ),
    });
  }
  // A single member is the section itself, so the structure list would tell nothing new. Its
  // heading takes the base name from the first member, which relies on all members sharing it.
  return (
    <>
      {subsections.length > 1 && (
        <section className="section-structure">
          <p className="eyebrow">Section structure</p>
          <h2>{sectionBaseName(subsections[0]?.section_name)} subsections</h2>
          <ul className="linked-chips">
            {subsections.map(({ id, section_name, total_count }) => (
              <li key={id}>
                <strong>{subsectionName(section_name) || section_name}</strong> {total_count ?? 0} learners
              </li>
            ))}
          </ul>
        </section>
      )}
      <div className="learners-by-sex">
        <MiniBarChart title="Learners by sex" tone="teal" data={chart} />
      </div>
      <RecordTable
        columns={columns}
        rows={sortLearnersMaleFirst(learners)}
        keyOf={({ id }) => id}
        groupOf={sexGroupOf}
        empty="No linked records."
      />
    </>
  );
}

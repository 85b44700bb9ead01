import { UserMinus } from 'lucide-react';
import { Fragment } from 'react';
import { Link } from 'react-router';
import { formatTimeRange } from '@/app/dates/clockText';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { Pictogram } from '@/app/ui/Pictogram';
import { StatePanel } from '@/app/ui/StatePanel';
import { learnerSortName, sexGroupHeaderAt, sortLearnersMaleFirst } from '@/papers/learnerOrder';
import type { InventoryLocation } from '@/resources/api';
import { PersonIdentityCell } from '../PersonIdentityCell';
import { ResponsiveRecordTable } from '../ResponsiveRecordTable';
import { sectionBaseName, subsectionName } from '../recordRules';
import type { ChartData, Learner, RoomOccupancy, Section } from '../records';
import { SectionLabel } from '../SectionLabel';
import './RelatedRecordsPanel.css';

export type RelatedLearner = Learner & {
  profile_completion_percentage?: number | null;
  payment_profile?: { overall_percentage?: number | null } | null;
};

/** What is linked to a section or a room. */
export type RelatedRecords =
  | { type: 'sections'; learners: RelatedLearner[]; subsections: Section[]; chart: ChartData }
  | { type: 'rooms'; occupancy: RoomOccupancy; inventoryLocations: InventoryLocation[] };

type Props = {
  related: RelatedRecords;
  onRemoveLearner?: (learner: Learner) => void;
  removingLearnerId?: number | null;
};

export function RelatedRecordsPanel({ related, ...removal }: Props) {
  return related.type === 'sections' ? (
    <LearnersOfSection {...related} {...removal} />
  ) : (
    <UseOfRoom {...related} />
  );
}

const percent = (value: number | null | undefined) => `${(value ?? 0).toFixed(1)}%`;

type SectionProps = Extract<RelatedRecords, { type: 'sections' }> & Omit<Props, 'related'>;

function LearnersOfSection({
  learners,
  subsections,
  chart,
  onRemoveLearner,
  removingLearnerId,
}: SectionProps) {
  const sorted = sortLearnersMaleFirst(learners);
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

const assetIcons: Record<string, string> = { library: '📚', workshop: '🛠️', laboratory: '🔬' };

function UseOfRoom({ occupancy, inventoryLocations }: Extract<RelatedRecords, { type: 'rooms' }>) {
  const { home_sections, schedule_entries, summary } = occupancy;
  return (
    <>
      <MiniBarChart
        title="Sections assigned to this room"
        tone="teal"
        data={home_sections.map(({ section_name, total_count }) => ({
          label: section_name,
          total: total_count ?? 0,
        }))}
      />
      <Card eyebrow="Connected assets" title="Inventory, library & workshop locations">
        {inventoryLocations.length === 0 ? (
          <StatePanel
            type="empty"
            compact
            message="This room is not linked to an authorized inventory, library, or workshop location yet."
          />
        ) : (
          <ul className="related-records-panel__chips">
            {inventoryLocations.map((location) => (
              <li key={location.id}>
                <Link to={`/inventory/locations?${new URLSearchParams({ q: location.name })}`}>
                  <Pictogram>{assetIcons[location.room_type ?? ''] ?? '📦'}</Pictogram> {location.name}
                </Link>
                <small>
                  {location.room_type?.replaceAll('_', ' ') || 'Inventory location'} ·{' '}
                  {counted(location.item_count ?? 0, 'active item')} ·{' '}
                  {location.active_custodian_names || location.custodian_name || 'No custodian assigned'}
                </small>
              </li>
            ))}
          </ul>
        )}
      </Card>
      <Card
        eyebrow="Class program occupancy"
        title="Classes scheduled in this room"
        aside={
          <span>
            {summary.scheduled_classes} scheduled {summary.scheduled_classes === 1 ? 'class' : 'classes'}
          </span>
        }
      >
        <ResponsiveRecordTable>
          <thead>
            <tr>
              <th>Day / time</th>
              <th>Period</th>
              <th>Section / learners</th>
              <th>Subject</th>
              <th>Teacher</th>
            </tr>
          </thead>
          <tbody>
            {schedule_entries.map((entry) => (
              <tr key={entry.id}>
                <td>
                  {entry.day} {formatTimeRange(entry.time_start, entry.time_end)}
                </td>
                <td>Term {entry.period}</td>
                <td>
                  <SectionLabel name={entry.section_name} />
                  <small>
                    {entry.grade_name} · {entry.learner_count} learners
                  </small>
                </td>
                <td>
                  {entry.subject_name} <small>{entry.subject_code}</small>
                </td>
                <td>{entry.teacher_name || '—'}</td>
              </tr>
            ))}
            {schedule_entries.length === 0 && (
              <EmptyRow columns={5}>
                No active class-program entry is assigned to this room for the selected school year.
              </EmptyRow>
            )}
          </tbody>
        </ResponsiveRecordTable>
      </Card>
      <ResponsiveRecordTable>
        <thead>
          <tr>
            <th>Section</th>
            <th>Grade</th>
            <th>Learners</th>
            <th>Adviser</th>
          </tr>
        </thead>
        <tbody>
          {home_sections.map((section) => (
            <tr key={section.id}>
              <td>
                <SectionLabel name={section.section_name} />
              </td>
              <td>{section.grade_name}</td>
              <td>{section.total_count ?? 0}</td>
              <td>{section.adviser_name || '—'}</td>
            </tr>
          ))}
          {home_sections.length === 0 && <EmptyRow columns={4}>No linked records.</EmptyRow>}
        </tbody>
      </ResponsiveRecordTable>
    </>
  );
}

function EmptyRow({ columns, children }: { columns: number; children: string }) {
  return (
    <tr>
      <td colSpan={columns}>{children}</td>
    </tr>
  );
}

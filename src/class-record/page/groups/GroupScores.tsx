/*
 * Lays out the score cards of a pair or group task, one for each of its groups, under a line that
 * explains how the scores are shared. It holds no state: typed scores and the functions that store
 * or take them back come from the page and are passed on to the cards. Membership is not changed
 * here; the button opens the item's editor for that.
 */
import { Users } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import type { ClassRecord, GradeItem } from '../../types';
import type { ClassRecordPageState } from '../useClassRecord';
import { GroupScoreCard } from './GroupScoreCard';
import './groupScores.css';

type Props = { page: ClassRecordPageState; record: ClassRecord; item: GradeItem };

/** Scores each pair or group of a task at one stroke. */
export function GroupScores({ page, record, item }: Props) {
  // Only the first half of a sentence: the paragraph below completes it with “to every learner in
  // that assignment.” Both halves must be changed together.
  const task = item.rubric_enabled
    ? 'Enter rubric points once and apply them'
    : 'Enter one score and apply it';
  return (
    <section className="group-scores">
      <div className="item-scores__line">
        <div>
          <p className="eyebrow">{item.assignment_mode === 'pair' ? 'Pair scores' : 'Group scores'}</p>
          {record.can_edit && (
            <p>
              {task} to every learner in that assignment.{' '}
              {item.allow_individual_grading
                ? 'Individual member scores may be adjusted below.'
                : 'Equal points are enforced for all group members.'}
            </p>
          )}
        </div>
        {record.can_edit && (
          <Button size="sm" icon={Users} onClick={() => page.editItem(item)}>
            Add / remove group members
          </Button>
        )}
      </div>
      <div className="group-scores__cards">
        {item.assignment_groups?.map((group, position) => (
          <GroupScoreCard
            // biome-ignore lint/suspicious/noArrayIndexKey: two can have the same name
            key={position}
            group={group}
            item={item}
            record={record}
            typed={page.typed}
            putScores={page.putScores}
            takeBackScores={page.takeBackScores}
          />
        ))}
      </div>
    </section>
  );
}

/*
 * Scores one pair or group with a single set of fields. The record yields the members whose grades
 * are still open, what has been typed is laid over them, and the fields show the result. Entering,
 * typing, leaving and applying are all handled by the group typing hook, which also reports a
 * refusal or an outcome. The rest of the card explains exceptions: learners who left, finalized
 * grades, half-scored rubrics and members whose scores differ.
 */
import { useMemo } from 'react';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { hasLeftSchool } from '../../exits';
import type { AssignmentGroup, ClassRecord, GradeItem } from '../../types';
import { useTypedLearners } from '../typedScores';
import type { ClassRecordPageState } from '../useClassRecord';
import { PointsField } from './PointsField';
import { groupFields, halfScored, isHalfScored, isUnequal, membersIn, openMembersIn } from './sharedScores';
import { useGroupTyping } from './useGroupTyping';

type Props = Pick<ClassRecordPageState, 'typed' | 'putScores' | 'takeBackScores'> & {
  group: AssignmentGroup;
  item: GradeItem;
  record: ClassRecord;
};

/** What one pair or group has: the fields show its members' scores, and change all of them. */
export function GroupScoreCard({ group, item, record, typed, putScores, takeBackScores }: Props) {
  // Memoized so that the list keeps its identity until the record, the item or the group changes;
  // both hooks below receive this same list.
  const saved = useMemo(() => openMembersIn(record, item, group), [record, item, group]);
  const members = useTypedLearners(typed, saved);
  // The hook gets the saved members and the typed scores separately, not the merged members that
  // the fields show.
  const { textOf, isRefused, enter, type, leave, apply, outcome } = useGroupTyping({
    group,
    item,
    saved,
    typed,
    putScores,
    takeBackScores,
  });
  // A field with a criterion is labelled and hinted by it; one without is the plain score of the
  // group.
  const fields = groupFields(item);
  const all = membersIn(record, item, group);
  // Leavers are named only to someone who can edit, and only while the item has no date given.
  // Once that date is entered, the hint goes away.
  const gone = record.can_edit && !item.date_given ? all.filter(hasLeftSchool) : [];
  // With no open member left there is nobody to score, so the fields and the button are disabled
  // even for someone who may edit the record.
  const disabled = !record.can_edit || members.length === 0;
  const learners = counted(members.length, 'learner');
  // The first open member stands for the group. If the members have 7 and 9, the card shows 7, and
  // the note about differing scores tells the rest. Without a member or a score it shows 0.
  const score = members[0]?.scores?.[item.id] ?? 0;
  return (
    <section className="group-scores__card" aria-label={group.name}>
      <header>
        <h3>{group.name}</h3>
        <small>{counted(all.length, 'learner')}</small>
      </header>
      <p className="group-scores__names">{all.map(({ name }) => name).join(' · ')}</p>
      {gone.length > 0 && (
        <p className="group-scores__names">
          Not at this school any more: {gone.map(({ name }) => name).join(' · ')}. If they left before this
          work, enter its “Date given” first; then they get no score.
        </p>
      )}
      {all.length > members.length && (
        <p className="group-scores__names">
          The grades of {all.length - members.length} of them are finalized in another subsection and stay as
          they are.
        </p>
      )}
      <div className="group-scores__fields">
        {fields.map(({ key, max, criterion }) => (
          <PointsField
            key={key}
            name={`${group.name} ${criterion ?? 'score'}`}
            label={criterion ?? 'Score'}
            hint={criterion ? `Maximum ${max} points` : `Maximum ${max}`}
            error={isRefused(key) && `From 0 to ${max}`}
            value={textOf(members, key)}
            disabled={disabled}
            onEnter={() => enter(key)}
            onType={(text) => type(key, text)}
            onLeave={leave}
          />
        ))}
      </div>
      {members[0] && isHalfScored(members[0], item) && <p className="group-scores__names">{halfScored}</p>}
      {isUnequal(members, item) && (
        <p className="group-scores__names">The scores of these learners differ. Applying makes them equal.</p>
      )}
      <footer>
        {item.rubric_enabled && (
          <strong>
            Shared score {score} / {item.highest_possible_score}
          </strong>
        )}
        <Button size="sm" disabled={disabled} onClick={apply}>
          {item.rubric_enabled ? `Apply to ${learners}` : 'Apply score'}
        </Button>
      </footer>
      {outcome && (
        <p className={outcome.isRefusal ? 'field__error' : 'group-scores__names'} role="alert">
          {outcome.text}
        </p>
      )}
    </section>
  );
}

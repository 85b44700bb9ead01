import { memo } from 'react';
import { NameButton } from '@/app/ui/NameButton';
import { PersonIdentityCell } from '@/directory/PersonIdentityCell';
import { learnerSortName, sexOf } from '@/papers/learnerOrder';
import { PalcButtons } from '../../PalcButtons';
import { RecorderIcon } from '../../RecorderIcon';
import { isInScope, isUnmarked } from '../rosterMarks';
import { RemarksField, TimeInField } from './MarkFields';
import { MarkValue, RemarksValue, TimeInValue } from './MarkValues';
import type { LearnerEntry } from './RosterList';

/** A learner as a row of the table. */
export const RosterRow = memo(function RosterRow(props: LearnerEntry) {
  const { learner, number, selected, canEdit, windows, rows } = props;
  const name = learnerSortName(learner);
  const inScope = isInScope(learner);
  const editable = canEdit && inScope;
  const fields = { learner, name, rows };
  return (
    <tr
      id={`learner-${learner.id}`}
      className={inScope ? 'roster-row' : 'roster-row roster-row--outside'}
      data-unmarked={(canEdit && isUnmarked(learner)) || undefined}
    >
      {canEdit && (
        <td className="roster-row__tick">
          {inScope ? (
            <input
              type="checkbox"
              aria-label={`Select ${name}`}
              checked={selected}
              onChange={() => rows.toggleSelected(learner)}
            />
          ) : (
            <span title={`Attendance starts ${learner.attendance_scope_start ?? 'later'}`}>—</span>
          )}
        </td>
      )}
      <td>{number}</td>
      <td>
        <NameButton onClick={() => rows.openHistory(learner)}>
          <PersonIdentityCell
            learnerId={learner.id}
            ready={learner.profile_photo_ready !== false}
            name={name}
            meta="Open attendance history"
          />
        </NameButton>
      </td>
      <td>{learner.lrn}</td>
      <td>{sexOf(learner).charAt(0)}</td>
      <td>
        {editable && <TimeInField {...fields} windows={windows} />}
        <TimeInValue learner={learner} />
      </td>
      <td className="roster-row__remarks">
        {editable && learner.status !== 'present' && (
          <RemarksField {...fields} placeholder="SF2 reason / remarks" />
        )}
        <RemarksValue learner={learner} />
      </td>
      <td>
        {editable && (
          <PalcButtons value={learner.status} onChange={(mark) => rows.toggleMark(learner, mark)} />
        )}
        <MarkValue learner={learner} />
      </td>
      <td>
        <RecorderIcon approval={learner.approved_by ?? learner.recorded_by} />
      </td>
    </tr>
  );
});

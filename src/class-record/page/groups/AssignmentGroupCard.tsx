/*
 * Shows one pair or group of an arrangement that is still being edited: its name, its members and
 * how many places are taken. The card keeps no state of its own. Each edit is worked out from the
 * arrangement it was given and the group's position, and the result goes up through the change
 * callback; the card then shows whatever arrangement comes back down. Learners to add are ticked
 * elsewhere and reach the card as the arrangement's selection.
 */
import { Trash2, UserPlus, X } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { TextInput } from '@/app/ui/TextInput';
import { hasRightSize } from '../../assignmentGroups';
import { exitNote } from '../../exits';
import type { AssignmentGroup, RosterLearner } from '../../types';
import { type Arrangement, limitOf, withMembers, withName, withoutGroup, withoutMember } from './arrangement';

type Props = {
  group: AssignmentGroup;
  position: number;
  arrangement: Arrangement;
  roster: readonly RosterLearner[];
  /**
   * Takes the next arrangement, or a string that says why the edit was refused. The card passes
   * either on as it is and ignores the boolean that comes back.
   */
  change: (next: Arrangement | string) => boolean;
};

/** One pair or group of a task while it is being arranged. */
export function AssignmentGroupCard({ group, position, arrangement, roster, change }: Props) {
  const { name, student_ids } = group;
  const { mode, groupLimit, selected } = arrangement;
  const limit = limitOf(arrangement);
  // groupLimit is held as text, hence Number. A wrong size only marks the card and adds a hint;
  // the name and the members can still be edited.
  const isValid = hasRightSize(mode, Number(groupLimit), student_ids.length);
  return (
    <div className={`group-card ${isValid ? '' : 'group-card--invalid'}`}>
      <div className="group-card__head">
        <TextInput
          aria-label={`Name for ${name}`}
          maxLength={100}
          value={name}
          onChange={({ target }) => change(withName(arrangement, position, target.value))}
        />
        <IconButton
          icon={Trash2}
          label={name ? `Delete ${name}` : 'Delete group'}
          onClick={() => change(withoutGroup(arrangement, position))}
        />
      </div>
      <ul className="group-card__members">
        {student_ids.map((id) => {
          // Who has left the class still takes a place until the teacher gives it to someone else.
          const known = roster.find((one) => one.id === Number(id));
          // An id without a roster entry still gets a row and a remove button, so its place can be
          // freed. The exit note is asked for only when the learner was found.
          const learner = known?.name ?? 'No longer in this class';
          return (
            <li key={id}>
              {[learner, known && exitNote(known)].filter(Boolean).join(' · ')}
              <button
                type="button"
                aria-label={`Remove ${learner} from ${name}`}
                title={`Remove ${learner}`}
                onClick={() => change(withoutMember(arrangement, position, Number(id)))}
              >
                <X size={14} aria-hidden />
              </button>
            </li>
          );
        })}
        {student_ids.length === 0 && <li className="group-card__empty">No members yet</li>}
      </ul>
      <div className="group-card__foot">
        <small>
          {student_ids.length}/{limit} members{!isValid && ' · Add members before saving'}
        </small>
        <Button
          size="sm"
          icon={UserPlus}
          disabled={selected.length === 0 || student_ids.length + selected.length > limit}
          onClick={() => change(withMembers(arrangement, position))}
        >
          Add selected learners
        </Button>
      </div>
    </div>
  );
}

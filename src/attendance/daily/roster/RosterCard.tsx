/*
 * Draws one learner as a list item with a photo, a selection box, mark buttons, a time field and,
 * on request, a remarks field. Changes go out through `rows`, and the card shows what its props
 * hold; its own state is just whether the remarks field is open. The plain values at the end are
 * rendered whether or not the learner can be edited, beside the fields that edit them.
 */
import { memo, useState } from 'react';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { NameButton } from '@/app/ui/NameButton';
import { learnerSortName, sexOf } from '@/papers/learnerOrder';
import { PalcButtons } from '../../PalcButtons';
import { RecorderIcon } from '../../RecorderIcon';
import { isInScope, isUnmarked } from '../rosterMarks';
import { RemarksField, TimeInField } from './MarkFields';
import { MarkValue, RemarksValue, TimeInValue } from './MarkValues';
import type { LearnerEntry } from './RosterList';

/**
 * A learner as a card of a narrow screen. A mark never changes its height: the next learner's buttons must stay under
 * the thumb. The remarks field therefore opens only when it is asked for.
 */
export const RosterCard = memo(function RosterCard(props: LearnerEntry) {
  const { learner, number, selected, canEdit, windows, rows } = props;
  // Stays set when the mark changes: with the field open, going from late to present hides it, and
  // going back to late shows it again without a press.
  const [remarking, setRemarking] = useState(false);
  const { id, lrn, status, remarks } = learner;
  const name = learnerSortName(learner);
  const inScope = isInScope(learner);
  // A learner out of scope keeps the card, its number and its history button, but gets no fields
  // and no tick box.
  const editable = canEdit && inScope;
  const fields = { learner, name, rows };
  // An approval wins over the plain recording; with neither, no icon is drawn.
  const recorder = learner.approved_by ?? learner.recorded_by;
  // An unmarked or present learner has no reason to give. The button below shows the remark itself
  // once there is one, so that it can be read with the field closed.
  const takesRemarks = editable && status !== null && status !== 'present';
  return (
    <li
      id={`learner-${id}`}
      className={inScope ? 'roster-card' : 'roster-card roster-card--outside'}
      data-unmarked={(canEdit && isUnmarked(learner)) || undefined}
    >
      <span className="roster-card__number">
        {number}
        {editable && (
          <input
            type="checkbox"
            aria-label={`Select ${name}`}
            checked={selected}
            onChange={() => rows.toggleSelected(learner)}
          />
        )}
      </span>
      <NameButton onClick={() => rows.openHistory(learner)}>
        <LearnerPhoto studentId={id} ready={learner.profile_photo_ready !== false} name={name} />
        <span className="roster-card__learner">
          <strong>{name}</strong>
          <small>{[lrn, sexOf(learner).charAt(0)].filter(Boolean).join(' · ')}</small>
        </span>
      </NameButton>
      {recorder && <RecorderIcon approval={recorder} />}
      {takesRemarks && (
        <button
          type="button"
          className="roster-card__remark"
          aria-expanded={remarking}
          onClick={() => setRemarking(!remarking)}
        >
          {remarks || 'Add reason'}
        </button>
      )}
      {editable && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a row
        <div className="roster-card__marks" role="group" aria-label={`PALC of ${name}`}>
          <PalcButtons value={status} onChange={(mark) => rows.toggleMark(learner, mark)} />
          <TimeInField {...fields} windows={windows} />
        </div>
      )}
      {takesRemarks && remarking && (
        <div className="roster-card__remarks">
          <span>SF2 remarks</span>
          <RemarksField {...fields} placeholder="Reason / remarks" autoFocus />
        </div>
      )}
      <dl className="roster-card__values">
        <div>
          <dt>PALC</dt>
          <dd>
            <MarkValue learner={learner} />
          </dd>
        </div>
        <div>
          <dt>Time in</dt>
          <dd>
            <TimeInValue learner={learner} />
          </dd>
        </div>
        <div>
          <dt>SF2 remarks</dt>
          <dd>
            <RemarksValue learner={learner} />
          </dd>
        </div>
      </dl>
    </li>
  );
});

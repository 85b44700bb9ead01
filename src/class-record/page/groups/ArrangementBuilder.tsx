/*
 * Lets the user choose whether a performance task is done alone, in pairs or in groups, and put
 * the learners together. The arrangement belongs to the surrounding form. Each action works out
 * the next one, mostly with the functions of the arrangement module, whose answer is either a new
 * arrangement or a text saying why there is none. Both kinds go through change, which writes the
 * first into the form and passes on the second as a message. Only the search text and the note
 * about copied groups are kept here.
 */
import { Copy, Plus } from 'lucide-react';
import { type Dispatch, memo, type SetStateAction, useMemo, useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { TextField } from '@/app/ui/TextField';
import { findLearners } from '@/papers/learnerOrder';
import { exitNote, hasLeftSchool } from '../../exits';
import type { ClassRecord, GradeItem, RosterLearner } from '../../types';
import type { ItemForm } from '../items/itemForm';
import { AssignmentGroupCard } from './AssignmentGroupCard';
import {
  type Arrangement,
  groupedLearners,
  limitOf,
  rosterFor,
  withGroupsOf,
  withMode,
  withNewGroup,
  withSelection,
} from './arrangement';
import './arrangement.css';

/**
 * With as const the values keep their literal types, so a misspelt mode is caught by the type
 * check where a mode is expected.
 */
const modes = [
  { value: 'individual', label: 'Individual' },
  { value: 'pair', label: 'Pair' },
  { value: 'group', label: 'Group' },
] as const;

type Props = {
  arrangement: Arrangement;
  scope: ItemForm['scope'];
  record: ClassRecord;
  /** The task that is changed; null for a new one. */
  item: GradeItem | null;
  /**
   * Given an updater by change, which replaces the arrangement alone and leaves the other fields
   * of the form as they are.
   */
  setForm: Dispatch<SetStateAction<ItemForm>>;
  /**
   * Receives an empty string after each change that succeeds, not only the texts of those that
   * fail.
   */
  say: (message: string) => void;
};

/** Who does a performance task with whom. Typing in the rest of the form leaves it alone. */
export const ArrangementBuilder = memo(function ArrangementBuilder(props: Props) {
  const { arrangement, scope, record, item, setForm, say } = props;
  const { mode, groups } = arrangement;
  // Depends on the record and the scope only, so ticking learners does not build the list again.
  const roster = useMemo(() => rosterFor(record, scope), [record, scope]);
  const limit = limitOf(arrangement);

  /** Shows the next state, or why there is none. */
  function change(next: Arrangement | string) {
    // Called in both cases: the empty string takes the place of an earlier refusal once a change
    // goes through.
    say(typeof next === 'string' ? next : '');
    // The rest of the form is taken from its latest state, but next was worked out from the
    // arrangement of this render. Two calls in the same event would therefore both start from the
    // old arrangement, and the second would undo the first.
    if (typeof next !== 'string') setForm((was) => ({ ...was, arrangement: next }));
    // Tells the caller whether the state was taken; copying groups needs this to know if it may
    // announce success.
    return typeof next !== 'string';
  }

  // FormerGroups stands outside the choice by mode, so earlier groups are on offer even while the
  // task is set to individual. The cards are keyed by position: after a group is removed, the next
  // one takes over its card, and state kept inside a card would stay with the place and not with
  // the group.
  return (
    <section className="arrangement form-grid__wide">
      <header>
        <p className="eyebrow">Learner arrangement</p>
        <h3>Assign this performance task</h3>
      </header>
      <ChoiceField
        label="Mode"
        choices={modes}
        value={mode}
        onChange={(next) => change(withMode(arrangement, next))}
      />
      {item && mode !== 'individual' && (
        <p className="arrangement__note">
          Group changes apply only to {item.title}. Other performance activities keep their own groups and
          members.
        </p>
      )}
      <FormerGroups arrangement={arrangement} record={record} item={item} roster={roster} change={change} />
      {mode === 'individual' ? (
        <p className="arrangement__note">Every learner receives and is scored on this task individually.</p>
      ) : (
        <>
          {mode === 'group' && (
            <TextField
              label="Maximum learners per group"
              required
              type="number"
              inputMode="numeric"
              min={2}
              max={50}
              value={arrangement.groupLimit}
              onChange={(groupLimit) => change({ ...arrangement, groupLimit })}
            />
          )}
          <p>
            {mode === 'pair'
              ? 'Select exactly two unassigned learners, then create each pair.'
              : `Select 2 to ${limit} unassigned learners, then create each group.`}
          </p>
          <Learners arrangement={arrangement} roster={roster} change={change} />
          <Button icon={Plus} onClick={() => change(withNewGroup(arrangement))}>
            {mode === 'pair' ? 'Create pair' : 'Create group'}
          </Button>
          {groups.length > 0 && (
            <div className="arrangement__groups">
              {groups.map((group, position) => (
                <AssignmentGroupCard
                  // biome-ignore lint/suspicious/noArrayIndexKey: two can have the same name, or the one being typed
                  key={position}
                  group={group}
                  position={position}
                  arrangement={arrangement}
                  roster={roster}
                  change={change}
                />
              ))}
            </div>
          )}
          <Notice title="Shared grading is required">
            One direct score or rubric is applied equally to every learner in each pair or group.
          </Notice>
        </>
      )}
    </section>
  );
});

/**
 * The parts never write to the form themselves. They pass change a whole new arrangement or a
 * refusal, and get true back only for the first.
 */
type PartProps = {
  arrangement: Arrangement;
  roster: RosterLearner[];
  change: (next: Arrangement | string) => boolean;
};

/** Copies the groups of an earlier activity, which keeps its own. */
function FormerGroups({
  arrangement,
  roster,
  record,
  item,
  change,
}: PartProps & Pick<Props, 'record' | 'item'>) {
  // The note about the last copy; empty when there is none. It is shown only while a template is
  // chosen.
  const [copied, setCopied] = useState('');
  // A task is not offered its own groups. For a new task the id is undefined, so all templates
  // stay.
  const templates = (record.group_templates ?? []).filter(({ item_id }) => item_id !== item?.id);
  if (templates.length === 0) return null;
  const period = record.period.uses_terms ? 'Term' : 'Quarter';

  function copy() {
    // The choice field works with text, so the ids are compared as strings.
    const template = templates.find(({ item_id }) => String(item_id) === arrangement.template);
    const next = withGroupsOf(arrangement, template, roster);
    // A refusal counts as 0, but that number is never seen: change then returns false and the note
    // is left empty. Three copied pairs read as 3 pairs copied from the chosen title.
    const count = typeof next === 'string' ? 0 : next.groups.length;
    const kind = template?.assignment_mode === 'pair' ? 'pairs' : 'groups';
    setCopied(
      change(next)
        ? `${count} ${kind} copied from “${template?.title}”. This is a separate copy for the current activity; the source activity will not change.`
        : '',
    );
  }

  return (
    <div className="arrangement__former">
      <ChoiceField
        label="Reuse groups from a previous activity"
        blank="Choose a performance activity"
        choices={templates.map(({ item_id, title, period: of, date_given }) => ({
          value: String(item_id),
          label: [`${period} ${of}`, title, date_given && dateLabel(date_given)].filter(Boolean).join(' · '),
        }))}
        value={arrangement.template}
        onChange={(template) => {
          // The note names the activity copied before, so it has to go as soon as another one is
          // chosen.
          setCopied('');
          change({ ...arrangement, template });
        }}
      />
      <Button icon={Copy} disabled={!arrangement.template} onClick={copy}>
        Use these groups
      </Button>
      {copied && arrangement.template && <Notice tone="success">{copied}</Notice>}
    </div>
  );
}

/** Whoever is still free stands first; whoever is ticked stays in sight. */
function Learners({ arrangement, roster, change }: PartProps) {
  // The ids ticked for the next group. They are part of the arrangement, so they outlast a change
  // of the search text, which is kept here.
  const { selected } = arrangement;
  const [search, setSearch] = useState('');
  const found = new Set(findLearners(roster, search).map(({ id }) => id));
  const grouped = groupedLearners(arrangement);
  const isFull = selected.length >= limitOf(arrangement);
  const free = roster.filter(({ id }) => !grouped.has(id));
  // The three parts do not overlap, so nobody is listed twice: free and still at school, free but
  // gone, already in a group. Only then is the search applied, and each part keeps the order of
  // the roster.
  const inOrder = [
    ...free.filter((one) => !hasLeftSchool(one)),
    // A task may be entered after they have left.
    ...free.filter(hasLeftSchool),
    ...roster.filter(({ id }) => grouped.has(id)),
  ].filter(({ id }) => found.has(id) || selected.includes(id));
  // Once the limit is reached, those ticked must stay open, or nobody could be unticked. With a
  // limit of 2 and learners 5 and 8 ticked, both can still be changed, while a free learner 11 is
  // closed until one of them is released.
  const isClosed = (id: number) => grouped.has(id) || (isFull && !selected.includes(id));
  // The list can take the focus itself when all its boxes are closed. An empty list counts as such
  // too, since every is true when there is nothing to check, so this also holds for a search that
  // finds nobody.
  return (
    <fieldset className="arrangement__learners">
      <legend>Learners available for assignment</legend>
      <SearchBox label="Search learner or LRN" value={search} onChange={setSearch} />
      {/* With nobody left to tick, the keyboard scrolls the list itself. */}
      <div {...(inOrder.every(({ id }) => isClosed(id)) && { tabIndex: 0 })}>
        {inOrder.map((learner) => {
          const { id, name, lrn, section_name } = learner;
          const isSelected = selected.includes(id);
          // Whatever is missing or false drops out before joining, so no separator is left
          // standing alone.
          const notes = [lrn, section_name, exitNote(learner), grouped.has(id) && 'already in a group'];
          return (
            <Checkbox
              key={id}
              label={
                <>
                  {name}
                  <small>{notes.filter(Boolean).join(' · ')}</small>
                </>
              }
              value={isSelected}
              disabled={isClosed(id)}
              onChange={() => change(withSelection(arrangement, id))}
            />
          );
        })}
      </div>
    </fieldset>
  );
}

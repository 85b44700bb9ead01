/*
 * Shows a section's current learners, searchable by name or LRN, and lets the user tick their
 * information, record a movement or take them off the roster. Flags and removals run through
 * `learners.change` under a key made of the action and the learner's id. `busy` is compared with
 * the same keys to mark the row or button at work, while any value in it disables the controls of
 * all rows. The movement dialog saves by itself and passes only its closing text through
 * `learners.change`.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { saveLearnerFlag } from '@/app/prompts/api';
import { type LearnerFlag, learnerFlagOptions } from '@/app/prompts/learnerInformation';
import { finderOf } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { learnerSortName } from '@/papers/learnerOrder';
import { removeLearner } from '../api';
import type { Section } from '../records';
import type { RosterEntry } from '../rosterRecords';
import { LearnerMovementDialog } from './LearnerMovementDialog';
import { removalQuestion } from './removal';
import type { SectionLearners } from './useSectionLearners';

type Props = { section: Section; learners: SectionLearners };

/** The class list, with what each learner is entitled to and the way out of the section. */
export function CurrentRoster({ section, learners }: Props) {
  const { registry, roster, busy } = learners;
  const [search, setSearch] = useState('');
  // The learner whose movement dialog is open, as the row stood when its button was pressed; null
  // keeps the dialog closed.
  const [moving, setMoving] = useState<RosterEntry | null>(null);
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const matches = finderOf(search);
  // The full roster is kept beside the filtered one so that an empty table can tell its reason: 30
  // learners with none shown means the search matched nobody, while an empty roster means nobody
  // is tagged.
  const shown = roster.filter((learner) => matches(learnerSortName(learner), learner.lrn));
  // The loaded section goes before the one passed in, for the name in the removal question as for
  // the year in the profile links. With no year in either, the link carries an empty
  // school_year_id.
  const name = learners.section?.name ?? section.section_name;
  const year = learners.section?.school_year_id ?? section.school_year_id ?? '';

  // Sends the opposite of what the row holds, so a flag that is false is saved as true. The tick
  // is drawn from the roster and not from a state of its own, so it changes only once the roster
  // does. Disabling the boxes while busy keeps a second click from sending the same value again.
  const setFlag = (learner: RosterEntry, flag: LearnerFlag) =>
    learners.change(`flag ${learner.id}`, async () => {
      await saveLearnerFlag(learner.id, flag, !learner[flag]);
      return `${learnerSortName(learner)}: information saved.`;
    });

  // The question comes before `learners.change`, so a refusal sends nothing and the row isn't
  // marked as removing while the question stands.
  async function remove(learner: RosterEntry) {
    if (!(await confirmAction(removalQuestion(learner, name)))) return;
    await learners.change(`remove ${learner.id}`, () => removeLearner(section.id, learner.id));
  }

  // Comes before the loading check, since a failed load that left no section would otherwise look
  // like one still under way, with no way to retry. Both early returns must stay below the hooks,
  // which React needs to be called in the same order at each render.
  if (registry.error) {
    return <StatePanel type="error" compact message={registry.error} onRetry={registry.reload} />;
  }
  if (!learners.section) return <StatePanel compact title="Loading current section roster" />;
  // A learner who has dropped out gets no removal button, and the other one reads "Review
  // dropout". The row key in `aria-busy` and in "Saving…" must match the key given in `setFlag`
  // letter for letter, or the row won't show its save. The empty row spans the flag columns plus
  // two, for the learner and the actions.
  return (
    <div className="section-learners-dialog">
      <Notice title="Remove only an incorrect or ended section tag.">
        The learner profile and prior records remain available, while the learner is removed from this
        section's current class-record and attendance rosters.
      </Notice>
      <SearchBox label="Find a learner by name or LRN" value={search} onChange={setSearch} />
      <p>Tick to save each learner’s information.</p>
      <ResponsiveRecordTable aria-label="Learner roster and other information">
        <thead>
          <tr>
            <th>Learner</th>
            {learnerFlagOptions.map(([flag, label]) => (
              <th key={flag} title={label}>
                {label}
              </th>
            ))}
            <th>Actions</th>
          </tr>
        </thead>
        <tbody>
          {shown.map((learner) => (
            <tr key={learner.id} aria-busy={busy === `flag ${learner.id}`}>
              <td className="section-learners-dialog__learner">
                <Link to={`/students/${learner.id}?school_year_id=${year}`}>{learnerSortName(learner)}</Link>
                <small>
                  LRN {learner.lrn} · {learner.sex} ·{' '}
                  {(learner.enrollment_status ?? 'enrolled').replaceAll('_', ' ')}
                </small>
                {busy === `flag ${learner.id}` && <small>Saving…</small>}
              </td>
              {learnerFlagOptions.map(([flag, label]) => (
                <td key={flag}>
                  <Checkbox
                    label=""
                    aria-label={`${learnerSortName(learner)}: ${label}`}
                    value={learner[flag]}
                    disabled={busy !== null}
                    onChange={() => void setFlag(learner, flag)}
                  />
                </td>
              ))}
              <td>
                <Button size="sm" disabled={busy !== null} onClick={() => setMoving(learner)}>
                  {learner.exit_type === 'dropped_out' ? 'Review dropout' : 'Attendance / dropout'}
                </Button>
                {learner.exit_type !== 'dropped_out' && (
                  <Button
                    size="sm"
                    variant="quiet"
                    aria-label={`Remove learner ${learnerSortName(learner)}`}
                    disabled={busy !== null}
                    onClick={() => void remove(learner)}
                  >
                    {busy === `remove ${learner.id}` ? 'Removing…' : 'Remove incorrect tag'}
                  </Button>
                )}
              </td>
            </tr>
          ))}
          {shown.length === 0 && (
            <tr>
              <td colSpan={learnerFlagOptions.length + 2}>
                {roster.length > 0
                  ? 'No learners match your search.'
                  : 'No tagged learners. Add learners using the tabs above.'}
              </td>
            </tr>
          )}
        </tbody>
      </ResponsiveRecordTable>
      <p>Removing a tag keeps the learner profile and historical records.</p>
      {moving && (
        <LearnerMovementDialog
          learner={moving}
          section={section}
          onClose={() => setMoving(null)}
          onSaved={(text) => void learners.change('move', async () => text)}
        />
      )}
      {confirmationModal}
    </div>
  );
}

/*
 * Lets the user search for learners without a section, tick several and add them in one request.
 * The search text, the ticked learners and the first day live in the learners object, not here, so
 * they outlast this panel. Adding goes through learners.change; a success empties the choice, a
 * refusal keeps it. Refusals that point to a learner by position are rewritten with names on the
 * way, which works because the ids are sent in the order of chosen.
 */
import { groupedBy } from '@/app/groupedBy';
import { fieldErrors, ShownError } from '@/app/http/reply';
import { namedInLine } from '@/app/personNames';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { MoreToFind } from '@/app/ui/MoreToFind';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { TextField } from '@/app/ui/TextField';
import { learnerSortName } from '@/papers/learnerOrder';
import { addLearners } from '../api';
import type { Learner, Section } from '../records';
import { mostCandidates } from '../rosterRecords';
import type { SectionLearners } from './useSectionLearners';

type Props = { section: Section; learners: SectionLearners; autoFocus?: boolean };

/** Tags learners who have no section this year. */
export function SearchLearners({ section, learners, autoFocus }: Props) {
  const { access } = useWorkspace();
  const { registry, search, chosen, setChosen, firstDay, setFirstDay, asksForDay, busy } = learners;
  const count = chosen.length;
  // Compares ids, since a new search reply can bring another object for the same learner.
  const isIn = (list: readonly Learner[], { id }: Learner) => list.some((learner) => learner.id === id);
  // Empty until a reply is there. With Reyes and Cruz chosen and Cruz alone found, the list below
  // is Reyes, Cruz: the missing one goes on top and nobody appears twice.
  const found = registry.data?.candidates ?? [];
  // Whoever is chosen stays in sight: the search has gone on, or someone else has just added the learner.
  const listed = [...chosen.filter((learner) => !isIn(found, learner)), ...found];

  // Appends at the end, so chosen keeps the order of ticking, not that of the list.
  const toggle = (learner: Learner) =>
    setChosen((was) => (isIn(was, learner) ? was.filter(({ id }) => id !== learner.id) : [...was, learner]));

  async function add() {
    // The position in this array is what a refusal refers to, so the order must stay that of
    // chosen.
    const ids = chosen.map(({ id }) => id);
    const write = async () => {
      try {
        return (await addLearners(section.id, ids, firstDay || null)) ?? 'Learners added to the section.';
      } catch (failure) {
        // This is the chosen of the render that built ids, so the positions still fit if the
        // choice changes while the request runs.
        throw withNames(chosen, failure);
      }
    };
    // Learners stay ticked after a refusal, so the offending one can be unticked and the rest sent
    // again.
    if (await learners.change('add', write)) setChosen([]);
  }

  // An error is checked before the data, so a retry is offered even if an earlier reply is still
  // held. MoreToFind gets the length of found, because ticked learners added on top don't count
  // toward the limit.
  return (
    <>
      <Notice title="Duplicate-section protection is active.">
        Only learners without an active section in this school year appear here. The server checks again
        before saving.
      </Notice>
      <SearchBox
        label="Search by LRN, first name, or last name"
        autoFocus={autoFocus}
        value={search}
        onChange={learners.setSearch}
      />
      {registry.error ? (
        <StatePanel type="error" compact message={registry.error} onRetry={registry.reload} />
      ) : !registry.data ? (
        <StatePanel compact title="Searching learner registry" />
      ) : (
        <>
          {found.length === 0 && (
            <StatePanel
              type="empty"
              compact
              title={search.trim() ? 'No untagged learner found' : 'No learners available to tag'}
              message={`Try another name or LRN. Whoever is in another class isn’t listed: ${access.canManageRecords ? 'change their section in “Students”' : 'the registrar moves them'}. If the learner has no record yet, use Manual enrollment.`}
            />
          )}
          {listed.length > 0 && (
            <ul className="section-learners-dialog__candidates">
              {listed.map((learner) => (
                <li key={learner.id}>
                  <Checkbox
                    label={<Candidate learner={learner} />}
                    value={isIn(chosen, learner)}
                    onChange={() => toggle(learner)}
                  />
                </li>
              ))}
            </ul>
          )}
          <MoreToFind listed={found.length} most={mostCandidates} />
        </>
      )}
      <div className="section-learners-dialog__actions">
        <span>{count > 0 ? `${count} selected` : 'Select one or more untagged learners'}</span>
        {asksForDay && (
          <TextField label="First day in the class" type="date" value={firstDay} onChange={setFirstDay} />
        )}
        <Button variant="primary" disabled={busy !== null || count === 0} onClick={() => void add()}>
          {busy === 'add'
            ? 'Adding…'
            : `Add ${count > 0 ? `${count} ` : ''}${count === 1 ? 'learner' : 'learners'}`}
        </Button>
      </div>
    </>
  );
}

/** The school says of each learner by the place in the list why they can't be added, and names nobody. */
function withNames(learners: readonly Learner[], failure: unknown): unknown {
  const refusals = Object.entries(fieldErrors(failure)).flatMap(([field, text]) => {
    // For 'student_ids.1' this takes the second learner. Any other key, such as 'enrollment_date',
    // gives NaN as the index, so no learner, and is dropped.
    const learner = learners[Number(/^student_ids\.(\d+)$/.exec(field)?.[1])];
    return learner ? [{ name: learnerSortName(learner), text }] : [];
  });
  // Without a match the failure goes on untouched, so a message about something else, such as a
  // missing first day, isn't lost.
  if (!refusals.length) return failure;
  // Learners refused with the same text share one line; different texts get a line each, in the
  // order they first occur.
  const lines = [...groupedBy(refusals, ({ text }) => text)].map(
    ([text, of]) => `${namedInLine(of.map(({ name }) => name))}: ${text}`,
  );
  return new ShownError(lines.join(' '));
}

/**
 * The LRN and the sex always leave a text, while a missing birthdate is filtered out so that no
 * separator dangles.
 */
function Candidate({ learner }: { learner: Learner }) {
  return (
    <>
      <strong>{learnerSortName(learner)}</strong>
      <small>
        {[`LRN ${learner.lrn}`, learner.sex || 'Sex not recorded', learner.birthdate]
          .filter(Boolean)
          .join(' · ')}
      </small>
    </>
  );
}

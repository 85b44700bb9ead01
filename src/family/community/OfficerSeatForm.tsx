/*
 * Lets a manager search for people who fit one officer seat, pick one and save the choice. Typed
 * text becomes a request only when it is submitted, and the people found are reduced to the kind
 * this seat takes. The pick lives in the draft of the save form, not in the search result, so a
 * later search does not lose it. Saving posts the pick through assignOfficer, while removing the
 * present holder is handed to the parent through onRemove. Errors of saving take precedence over
 * the problem passed in.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { FormDialog } from '@/app/ui/FormDialog';
import { MoreToFind } from '@/app/ui/MoreToFind';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { TextField } from '@/app/ui/TextField';
import { useSaveForm } from '@/app/ui/useSaveForm';
import { assignOfficer, findCandidates } from './api';
import { mostCandidates } from './choices';
import type { OfficerSeat } from './officerSeats';
import type { PtaCandidate, PtaOfficer } from './records';

type Props = {
  seat: OfficerSeat;
  holder?: PtaOfficer;
  removing: boolean;
  problem: string;
  onRemove: (holder: PtaOfficer) => void;
  onSaved: () => void;
  onBack: () => void;
};

/**
 * Identifies a candidate by value, since each search brings new objects. The learner is part of
 * it: a parent with id 12 listed for learners 30 and 31 gives two keys, ending in 12:30 and 12:31,
 * so each is a choice of its own. Without a learner the key ends in 0.
 */
const identityOf = ({ candidate_type, parent_id, teacher_id, student_id }: PtaCandidate) =>
  `${candidate_type}:${parent_id ?? teacher_id}:${student_id ?? 0}`;

type Chosen = { holder: string; candidate: PtaCandidate | null };

/** Finds someone for a seat. Whom the server would let into it, its search alone tells. */
export function OfficerSeatForm({ seat, holder, removing, problem, onRemove, onSaved, onBack }: Props) {
  const { nimbraContext } = useWorkspace();
  const [typed, type] = useState('');
  // The text last searched for, apart from what is being typed, so that keystrokes send nothing.
  // Null means no search yet, while an empty string is a real search. Searching for the same text
  // again would not change this state, which is why the button then calls reload.
  const [asked, ask] = useState<string | null>(null);
  const found = useLoad(
    async (signal) => {
      const { parents = [], teachers = [] } = await findCandidates(asked ?? '', seat, signal);
      // Both lists may be absent from the reply, hence the empty defaults. One seat takes one kind
      // of candidate, so the other kind is dropped even if the server sends it.
      return [...parents, ...teachers].filter(({ candidate_type }) => candidate_type === seat.kind);
    },
    [seat.key, asked],
    { enabled: asked !== null },
  );
  // The server compares whom the form showed with whoever sits there by now.
  const record: Chosen = { holder: holder?.name ?? '', candidate: null };
  const form = useSaveForm({
    keepAs: null,
    record,
    // A draft without a candidate posts nothing. The submit button is disabled until someone is
    // chosen, and onSubmit checks the same again.
    save: async ({ candidate }, options) => {
      const year = { school_year_id: nimbraContext.school_year?.id };
      if (candidate) await assignOfficer(seat, candidate as PtaCandidate, year, options);
    },
    onSaved,
  });
  const chosen = form.draft.candidate as PtaCandidate | null;
  const listed = found.data ?? [];
  const isListed = chosen && listed.some((one) => identityOf(one) === identityOf(chosen));
  // A pick that the newest search does not contain is put first. Otherwise its radio button would
  // vanish while the form could still save it.
  const candidates = chosen && !isListed ? [chosen, ...listed] : listed;
  return (
    <FormDialog
      size="lg"
      eyebrow="PTA governance"
      title={`Assign ${seat.label}`}
      submitLabel="Save officer"
      cancelLabel="All positions"
      busy={form.busy}
      disabled={!chosen}
      dismissible={!form.busy}
      unsaved={chosen !== null}
      onClose={onBack}
      onSubmit={(element) => chosen && void form.submit(element)}
      problem={form.problem || problem}
    >
      {holder && (
        <p className="officer-search">
          <span>
            Selected position: <strong>{seat.label}</strong>
          </span>
          <Button size="sm" variant="danger" busy={removing} onClick={() => onRemove(holder)}>
            Remove {holder.name}
          </Button>
        </p>
      )}
      <div className="officer-search">
        <TextField
          label={`Search specifically for ${seat.label}`}
          value={typed}
          maxLength={120}
          onChange={type}
          onKeyDown={(event) => {
            // Enter starts the search here. Without preventDefault it would also submit the
            // surrounding form and could save an earlier pick.
            if (event.key !== 'Enter') return;
            event.preventDefault();
            ask(typed.trim());
          }}
        />
        <Button
          busy={found.loading}
          onClick={() => (asked === typed.trim() ? found.reload() : ask(typed.trim()))}
        >
          Search
        </Button>
      </div>
      {found.error && <StatePanel type="error" compact message={found.error} onRetry={found.reload} />}
      {candidates.length > 0 && (
        <fieldset className="officer-candidates" disabled={form.busy}>
          {candidates.map((candidate) => (
            <label key={identityOf(candidate)}>
              <input
                type="radio"
                name="candidate"
                checked={chosen !== null && identityOf(chosen) === identityOf(candidate)}
                onChange={() => form.change({ candidate })}
              />
              <span>
                <strong>{candidate.name}</strong>
                <small>
                  {[candidate.learner, candidate.lrn, candidate.section_name].filter(Boolean).join(' · ')}
                </small>
              </span>
            </label>
          ))}
        </fieldset>
      )}
      <MoreToFind listed={listed.length} most={mostCandidates} />
      {candidates.length === 0 && !found.error && (
        <Notice>
          {found.data
            ? 'Nobody who may hold this position has this name.'
            : 'Search to select a parent/guardian. Teachers appear only for Board Member positions.'}
        </Notice>
      )}
    </FormDialog>
  );
}

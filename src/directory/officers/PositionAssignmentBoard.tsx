/*
 * Shows positions as numbered buttons and opens a search dialog for the one that is clicked. The
 * board keeps only which position is open; who holds what comes in through assignments, and a pick
 * goes out through onChange, so a change appears once the parent passes new assignments back. The
 * same rendering of a person serves the buttons, the current holder and the search results.
 */
import { UserRound } from 'lucide-react';
import { useId, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { TextField } from '@/app/ui/TextField';
import type { OfficerCandidate } from '../governanceRecords';
import { candidatesFor, type OfficerSlot, slotOf } from './officerSlots';
import './PositionAssignmentBoard.css';

type Props = {
  /**
   * A plain string such as 'president' serves as both key and code, and its label is derived from
   * it; a slot object can bring its own label and a grade limit.
   */
  positions?: readonly (OfficerSlot | string)[];
  candidates?: readonly OfficerCandidate[];
  /** By slot key, the id of the person who holds it, as text. */
  assignments?: Readonly<Record<string, string>>;
  /** An empty id vacates the slot. */
  onChange?: (key: string, personId: string) => void;
  /**
   * Chooses between photo and icon, and the search hint. It does not filter the candidates.
   */
  candidateType?: 'student' | 'teacher';
  getCandidateLabel?: (candidate: OfficerCandidate) => string;
  getCandidateMeta?: (candidate: OfficerCandidate) => string;
};

const nameOf = ({ name }: OfficerCandidate) => name;
/**
 * Takes the first detail that is not empty, so one default serves learners and teachers.
 */
const metaOf = ({ lrn, designation, position }: OfficerCandidate) => lrn || designation || position || '';

/** Numbered positions, each to be given to one person; a person holds one of them. */
export function PositionAssignmentBoard({
  positions = [],
  candidates = [],
  assignments = {},
  onChange,
  candidateType = 'student',
  getCandidateLabel = nameOf,
  getCandidateMeta = metaOf,
}: Props) {
  // Holds the key rather than the slot, so an open dialog follows positions and assignments that
  // change under it.
  const [openKey, setOpenKey] = useState<string | null>(null);
  const slots = positions.map(slotOf);
  // Undefined when nothing is open or the open position has gone from the list; no dialog is
  // rendered then.
  const openSlot = slots.find(({ key }) => key === openKey);
  // Ids are compared as text. A vacated position holds '', which matches no candidate, so it comes
  // out as vacant just like a missing entry.
  const holderOf = (key: string) => candidates.find(({ id }) => String(id) === assignments[key]);
  const person = (candidate: OfficerCandidate) => (
    <Person
      candidate={candidate}
      isLearner={candidateType === 'student'}
      label={getCandidateLabel(candidate)}
      meta={getCandidateMeta(candidate)}
    />
  );

  // Receives both picks and removals from the dialog, a removal being the empty id, and closes the
  // dialog in either case.
  function assign(personId: string) {
    if (openKey) onChange?.(openKey, personId);
    setOpenKey(null);
  }

  return (
    <>
      <ol className="position-board">
        {slots.map(({ key, label }, index) => {
          // Without a holder the button offers the assignment and carries data-vacant; otherwise
          // undefined leaves that attribute out altogether.
          const holder = holderOf(key);
          return (
            <li key={key}>
              <button type="button" data-vacant={!holder || undefined} onClick={() => setOpenKey(key)}>
                <span className="position-board__number">{String(index + 1).padStart(2, '0')}</span>
                <strong className="position-board__position">{label}</strong>
                {holder ? (
                  person(holder)
                ) : (
                  <span className="position-board__person">
                    <strong>Vacant position</strong>
                    <small>Click to search and assign</small>
                  </span>
                )}
              </button>
            </li>
          );
        })}
      </ol>
      {openSlot && (
        <AssignmentDialog
          key={openSlot.key}
          slot={openSlot}
          holder={holderOf(openSlot.key)}
          candidates={candidates}
          isTaken={(id) =>
            Object.entries(assignments).some(([key, holder]) => key !== openSlot.key && holder === id)
          }
          candidateType={candidateType}
          person={person}
          onAssign={assign}
          onClose={() => setOpenKey(null)}
        />
      )}
    </>
  );
}

type PersonProps = { candidate: OfficerCandidate; isLearner: boolean; label: string; meta: string };

/**
 * Returns siblings without a wrapper, so picture and text become direct children of whichever
 * button or box shows the person.
 */
function Person({ candidate, isLearner, label, meta }: PersonProps) {
  return (
    <>
      {isLearner ? (
        <LearnerPhoto
          studentId={candidate.id}
          ready={candidate.profile_photo_ready === true}
          name={candidate.name}
        />
      ) : (
        <UserRound size={20} aria-hidden />
      )}
      <span className="position-board__person">
        <strong>{label}</strong>
        <small>{meta}</small>
      </span>
    </>
  );
}

type DialogProps = {
  /**
   * The label is required here because slotOf has already filled it in.
   */
  slot: OfficerSlot & { label: string };
  holder?: OfficerCandidate;
  candidates: readonly OfficerCandidate[];
  /** Whether the person holds another position of this board. */
  isTaken: (id: string) => boolean;
  candidateType: 'student' | 'teacher';
  person: (candidate: OfficerCandidate) => React.ReactNode;
  onAssign: (personId: string) => void;
  onClose: () => void;
};

/**
 * Does not change assignments itself: every pick or removal goes through onAssign. It is mounted
 * with the slot's key, so each position starts with an empty search instead of the words typed for
 * another one.
 */
function AssignmentDialog({
  slot,
  holder,
  candidates,
  isTaken,
  candidateType,
  person,
  onAssign,
  onClose,
}: DialogProps) {
  const [search, setSearch] = useState('');
  const listId = useId();
  // Runs again on each keystroke and yields at most sixty candidates, limited to the slot's grade
  // if it has one. Someone further down the list is reached by typing more words.
  const found = candidatesFor(slot, candidates, search);
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Position-specific assignment"
      title={`Assign ${slot.label}`}
      onClose={onClose}
    >
      {holder && (
        <div className="position-board__current">
          <span>Current assignment</span>
          {person(holder)}
          <Button variant="danger" size="sm" onClick={() => onAssign('')}>
            Remove
          </Button>
        </div>
      )}
      <TextField
        label={`Search for ${slot.label}`}
        type="search"
        autoFocus
        role="combobox"
        aria-expanded
        aria-controls={listId}
        placeholder={
          candidateType === 'student'
            ? 'LRN, lastname, firstname, or section'
            : 'Employee ID, name, rank, or designation'
        }
        value={search}
        onChange={setSearch}
      />
      <div
        id={listId}
        className="position-board__candidates"
        role="listbox"
        aria-label={`${slot.label} candidates`}
      >
        {found.map((candidate) => {
          const id = String(candidate.id);
          // Looks at the other positions only. The holder of this one therefore stays selectable,
          // while someone who holds another is listed but disabled, which keeps one person from
          // getting two positions here.
          const taken = isTaken(id);
          return (
            <button
              key={id}
              type="button"
              role="option"
              aria-selected={candidate.id === holder?.id}
              disabled={taken}
              onClick={() => onAssign(id)}
            >
              {person(candidate)}
              {taken && <small>Assigned elsewhere</small>}
            </button>
          );
        })}
        {found.length === 0 && <p>No eligible candidates match this position-specific search.</p>}
      </div>
    </ModalDialog>
  );
}

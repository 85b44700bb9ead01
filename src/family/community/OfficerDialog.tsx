/*
 * Switches between two screens: a grid of all officer seats and, once one is chosen, the form for
 * that seat. The seats are derived from the sections, and each holder is looked up among the
 * officers of the workspace. Removal is handled above both screens, so its busy state and any
 * problem survive the switch between them.
 */
import { useState } from 'react';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { OfficerSeatForm } from './OfficerSeatForm';
import { holderOf, type OfficerSeat, officerSeats } from './officerSeats';
import type { PtaWorkspace } from './records';
import { useOfficerRemoval } from './useOfficerRemoval';
import './OfficerDialog.css';

type Props = {
  workspace: PtaWorkspace;
  /** Someone has left a seat. */
  onRemoved: () => void;
  onAssigned: () => void;
  onClose: () => void;
};

/** All seats of the associations, and who sits in them. */
export function OfficerDialog({ workspace, onRemoved, onAssigned, onClose }: Props) {
  const { officers, sections } = workspace;
  // Only the seat is remembered, never its holder, so a refreshed workspace shows at once who sits
  // there now.
  const [seat, choose] = useState<OfficerSeat | null>(null);
  // Called before the branch below, as React requires the same hooks at each render. The
  // confirmation is rendered beside the form only, because that is where removals start.
  const { remove, busy, problem, confirmationModal } = useOfficerRemoval(onRemoved);
  if (seat) {
    // Undefined for a vacant seat. When the holder's id changes, so does the form's key, and React
    // mounts a fresh form without the earlier entries.
    const holder = holderOf(seat, officers);
    return (
      <>
        <OfficerSeatForm
          // Someone else may have taken or left the seat meanwhile.
          key={`${seat.key} ${holder?.id}`}
          seat={seat}
          holder={holder}
          removing={busy !== null}
          problem={problem}
          onRemove={remove}
          onSaved={onAssigned}
          onBack={() => choose(null)}
        />
        {confirmationModal}
      </>
    );
  }
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="PTA governance"
      title="PTA officer positions"
      onClose={onClose}
      footer={<CloseButton>Close</CloseButton>}
    >
      {problem && <Notice tone="danger">{problem}</Notice>}
      <div className="officer-seats">
        {officerSeats(sections).map((one) => {
          // A held seat shows the first of section names, section name or learner that is not
          // empty; a vacant one invites a search.
          const holder = holderOf(one, officers);
          return (
            <button
              key={one.key}
              type="button"
              className={`officer-seats__seat ${holder ? 'officer-seats__seat--held' : ''}`.trim()}
              onClick={() => choose(one)}
            >
              <small>{one.label}</small>
              <strong>{holder?.name ?? 'Vacant'}</strong>
              <small>
                {holder
                  ? holder.section_names || holder.section_name || holder.learner
                  : 'Click to search for this position'}
              </small>
            </button>
          );
        })}
      </div>
    </ModalDialog>
  );
}

/*
 * Explains one access decision in a dialog: outcome and request in the title, the reason as a
 * notice and the evidence as facts. Nothing is loaded; it all comes from the decision handed in.
 */
import { FactList } from '@/app/ui/FactList';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { linksOf } from './decisionLinks';
import type { AuthorizationDecision } from './records';
import { auditActionLabel } from './texts';

type Props = { decision: AuthorizationDecision; onClose: () => void };

/** Why a request was let to its records, or wasn't. */
export function DecisionDialog({ decision, onClose }: Props) {
  const { id, outcome, http_method, route, reason, work_mode, relationship_evidence } = decision;
  // The defaults keep the joins below working when the evidence lists no roles or designations;
  // the evidence object itself must be there.
  const { effective_on, roles = [], assigned_school_id, temporary_designations = [] } = relationship_evidence;
  const { section, load, person } = linksOf(decision);
  // A work mode wins over the roles, which are otherwise joined with commas. Joining no
  // designations gives an empty text, and that turns into "None used".
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Explainable authorization decision"
      title={`${auditActionLabel(outcome)} · ${http_method} ${route}`}
      onClose={onClose}
      footer={<CloseButton>Close</CloseButton>}
    >
      <Notice tone={outcome === 'denied' ? 'warning' : 'info'}>
        <strong>{reason}</strong>
      </Notice>
      <FactList
        facts={[
          ['Decision ID', id],
          ['Effective on', effective_on],
          ['Active role / mode', work_mode || roles.join(', ')],
          ['Assigned school', assigned_school_id],
          ['Section relationship', section],
          ['Teacher load', load],
          ['Learner / family', person],
          ['Temporary designation', temporary_designations.join(', ') || 'None used'],
        ]}
      />
    </ModalDialog>
  );
}

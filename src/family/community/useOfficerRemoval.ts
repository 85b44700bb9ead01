/*
 * Removes an officer after asking for confirmation. The caller has to render confirmationModal,
 * for remove waits there for the answer. A refusal ends it without a request; onRemoved follows
 * only when the operation reports success, and a failure comes back as the text in problem.
 */
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { codeWords } from '@/directory/recordRules';
import { removeOfficer } from './api';
import type { PtaOfficer } from './records';

export function useOfficerRemoval(onRemoved: () => void) {
  const { nimbraContext } = useWorkspace();
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();

  async function remove(officer: PtaOfficer) {
    const text = `Remove ${officer.name} as ${codeWords(officer.position)}?`;
    if (!(await confirmAction({ text, confirmLabel: 'Remove', danger: true }))) return;
    const year = { school_year_id: nimbraContext.school_year?.id };
    if (await run(officer.id, () => removeOfficer(officer, year))) onRemoved();
  }
  return { remove, busy, problem: outcome?.failed ? outcome.text : '', confirmationModal };
}

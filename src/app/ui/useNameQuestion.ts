import { isSomebodyElse, type PersonName, spokenName } from '../personNames';
import { useConfirmDialog } from './useConfirmDialog';

/** Asks before an account passes to somebody else by name: pages and papers name whoever did something by the account. */
export function useNameQuestion(former: PersonName | null) {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  return {
    nameQuestion: confirmationModal,
    mayRename: async (name: PersonName): Promise<boolean> =>
      !former ||
      !isSomebodyElse(former, name) ||
      confirmAction(
        `All that ${spokenName(former)} has done, also on receipts, will bear the new name. Somebody else gets a new account.`,
      ),
  };
}

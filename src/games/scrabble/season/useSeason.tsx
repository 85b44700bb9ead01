/*
 * Holds the detail of the open tournament and gives the caller functions to open and remove one,
 * with the dialogs to render. A null detail means that nothing is open. Opening, changes made in
 * the dialog and polling all replace the same state, and the id taken from it decides what is
 * polled.
 */
import { useCallback, useState } from 'react';
import { usePoll } from '@/app/http/usePoll';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { refreshScrabbleLobby } from '../lobbyData';
import { useScrabble } from '../ScrabbleContext';
import { deleteSeason, getSeason, type ScrabbleTournamentDetail } from './api';
import { SeasonDialog } from './SeasonDialog';

/** A tournament of the page's own kind in a dialog: shown, kept current, deleted. */
export function useSeason() {
  const scrabble = useScrabble();
  const [detail, setDetail] = useState<ScrabbleTournamentDetail | null>(null);
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const openId = detail?.tournament.id ?? null;

  const reload = useCallback(async () => {
    // A failed poll becomes null and is passed over, so the last good detail stays on view without
    // an error.
    const news = openId === null ? null : await getSeason(openId).catch(() => null);
    // Meanwhile it may have been closed.
    if (news) setDetail((shown) => (shown?.tournament.id === openId ? news : shown));
  }, [openId]);
  usePoll({ loading: openId === null, reload }, { every: 8_000 });

  // The detail is set only after a successful read; a failure goes to the store's `error` and
  // leaves the former dialog as it was.
  const open = (id: number) => scrabble.write(async () => setDetail(await getSeason(id)));

  async function remove({ id, name }: { id: number; name: string }): Promise<void> {
    const question = `Delete “${name}” and all its qualifying stages, linked games, rankings and awarded game XP? This cannot be undone.`;
    // Asked before `write` begins, so an open question doesn't keep the store busy.
    if (!(await confirmAction(question))) return;
    await scrabble.write(async () => {
      await deleteSeason(id);
      // Follows the deletion, so a refused one leaves the dialog open, and comes before the
      // refresh, so the deleted tournament isn't shown or polled meanwhile.
      setDetail(null);
      await refreshScrabbleLobby(scrabble);
      scrabble.set({ notice: 'Tournament and linked games deleted.' });
    });
  }

  const dialogs = (
    <>
      {detail && (
        <SeasonDialog
          key={detail.tournament.id}
          detail={detail}
          onChange={setDetail}
          onOpen={(id) => void open(id)}
          onDelete={() => void remove(detail.tournament)}
          onClose={() => setDetail(null)}
        />
      )}
      {confirmationModal}
    </>
  );
  return { open, remove, dialogs };
}

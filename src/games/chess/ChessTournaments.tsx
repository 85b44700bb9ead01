/*
 * Joins the tournament manager and the card of brackets, and wraps the bracket card's writes in
 * onWrite so that they share its busy state and messages. Games opened from either go to the same
 * onOpen.
 */
import { TournamentManager } from '../tournaments/TournamentManager';
import { type ChessBracket, changeChessBracket, createChessBracket } from './api';
import { BracketsCard } from './BracketsCard';

type Props = {
  userId: number;
  brackets: ChessBracket[];
  busy: boolean;
  onWrite: (key: string, work: () => Promise<unknown>) => Promise<boolean>;
  onRefresh: () => void;
  onOpen: (game: number) => void;
};

export function ChessTournaments({ userId, brackets, busy, onWrite, onRefresh, onOpen }: Props) {
  return (
    <>
      <TournamentManager kind="chess" userId={userId} onOpenGame={onOpen} />
      <BracketsCard
        brackets={brackets}
        userId={userId}
        busy={busy}
        onCreate={(name) =>
          onWrite('bracket', async () => {
            // Awaited but not returned, so the server's reply is not passed on as the result of
            // the work.
            await createChessBracket(name);
          })
        }
        onStep={({ id }, step) =>
          void onWrite(`${step} ${id}`, async () => {
            await changeChessBracket(id, step);
          })
        }
        onRefresh={onRefresh}
        onOpen={onOpen}
      />
    </>
  );
}

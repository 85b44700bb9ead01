/*
 * Shows the result of a finished game and, whenever the result is not showing, the message handed
 * in by the page. The store says whether the game is over, whether words are still being read and
 * whether there is an error or notice; local state remembers which results were closed and which
 * of the two is in sight. The texts come from the game, with the XP line chosen by how it ended.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { countsForPracticeXp } from '../../rules/scrabble/practice';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { CelebrationArt } from '../../table/result/CelebrationArt';
import { withoutWinner } from '../../table/result/gameResult';
import { closeScrabbleGame } from '../closeGame';
import { scrabbleResultText } from '../info/resultText';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice, mySeat, playerAt } from '../state';
import './GameOverDialog.css';

/**
 * The order of the checks matters: a match that never began or ended without a winner gets its own
 * reason before the four-round rule is looked at. XP is shown as 0 when the player's seat has none
 * recorded.
 */
function xpLine(game: ScrabbleGame): string {
  if (isPractice(game)) {
    return countsForPracticeXp(game)
      ? 'Bot practice XP is calculated from the selected difficulty, plus 25 XP for each bingo.'
      : 'This practice ended early, so no XP was recorded.';
  }
  if (!game.started_at) return 'This room was closed before the match began.';
  if (withoutWinner.includes(game.finish_reason ?? '')) {
    return 'This match ended without a result, so no XP was recorded.';
  }
  if (game.result_valid === false) {
    return 'Fewer than four full rounds were completed. This result and its XP are invalid.';
  }
  return `Official result · ${playerAt(game, mySeat(game))?.xp_earned ?? 0} XP earned`;
}

/** Once for each game, when the last play has been read. The result and the page's message take turns: the first one stays. */
export function GameOverDialog({ message }: { message: ReactNode }) {
  const scrabble = useScrabble();
  const game = useScrabbleState((state) => state.game);
  const isWaiting = useScrabbleState(
    ({ reviews, achievement }) => reviews.length > 0 || achievement !== null,
  );
  const hasMessage = useScrabbleState(({ error, notice }) => error !== '' || notice !== '');
  // Ids of the games whose result was closed. Without them the dialog would come back at once, as
  // the game stays finished while the player looks at the board.
  const [closed, setClosed] = useState<(string | number)[]>([]);
  const [isInSight, setIsInSight] = useState(false);
  const isDue = game?.status === 'finished' && !isWaiting && !closed.includes(game.id);
  // With a notice already up, isInSight is false and the result waits. Once the result is in
  // sight, hasMessage no longer counts, so a notice that arrives then cannot push it away.
  const isNext = isDue && (isInSight || !hasMessage);
  // State set during rendering makes React render again at once. The comparison keeps this from
  // looping, since the second pass finds both values equal.
  if (isNext !== isInSight) setIsInSight(isNext);
  if (!isNext) return message;
  const result = scrabbleResultText(game);
  const review = () => setClosed([...closed, game.id]);
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="GAME OVER"
      title={game.finish_reason === 'practice_ended' ? 'Practice stopped' : result || 'Game finished'}
      onClose={review}
      footer={
        <>
          <Button onClick={review}>Review board</Button>
          <Button
            variant="primary"
            onClick={() => {
              // Marks the result as closed first, so the dialog goes away without waiting for the
              // game to be closed.
              review();
              void closeScrabbleGame(scrabble);
            }}
          >
            Back to games
          </Button>
        </>
      }
    >
      <CelebrationArt draw={!result.startsWith('Winner')} />
      <ul className="final-scores">
        {game.players.map(({ name, score }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a player is known by the seat
          <li key={place} data-won={game.winner_seats?.includes(place) || undefined}>
            <span>{name}</span> <strong>{score} pts</strong>
          </li>
        ))}
      </ul>
      <p className="final-xp">{xpLine(game)}</p>
    </ModalDialog>
  );
}

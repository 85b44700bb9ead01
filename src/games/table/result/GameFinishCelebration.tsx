/*
 * Opens a dialog over the board when a game is finished and keeps it shut once it was closed.
 * `gameResult` supplies the words; a match that ended without a winner gets no confetti, just like
 * a draw.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { GameKind } from '../types';
import { CelebrationArt } from './CelebrationArt';
import { type FinishedGame, gameResult } from './gameResult';

/** `title` is the name of the game. */
type Props = { game: FinishedGame | null; kind: GameKind; title: string };

/** Announces the result once; the board is behind it. */
export function GameFinishCelebration({ game, kind, title }: Props) {
  // Holds the key of the game whose result was closed instead of a flag, so another game that
  // finishes in the same place is announced again.
  const [closed, setClosed] = useState('');
  if (game?.status !== 'finished') return null;
  // The kind is part of it, since games of two kinds could have the same id.
  const key = `${kind}:${game.id}`;
  const result = gameResult(game);
  const close = () => setClosed(key);
  return (
    <ModalDialog
      open={closed !== key}
      size="sm"
      eyebrow={`${title} · Final result`}
      title={result.title}
      onClose={close}
      footer={
        <Button variant="primary" onClick={close}>
          Review board
        </Button>
      }
    >
      <CelebrationArt draw={!result.isWon} />
      <p className="celebration-text">{result.message}</p>
      {result.detail && <p className="celebration-text celebration-text--detail">{result.detail}</p>}
    </ModalDialog>
  );
}

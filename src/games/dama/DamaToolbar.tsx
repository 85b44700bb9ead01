/*
 * Draws the row of buttons for a match, chosen by the viewer's seat and the game's status.
 * Joining, leaving, resigning and full screen are handed to the caller through callbacks, while
 * printing and the question before resigning are handled here. It keeps no copy of the game, so
 * the buttons follow the props.
 */
import { Button } from '@/app/ui/Button';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { printGameRecord } from '../print/PrintedGameRecord';
import type { DamaGame, DamaKind } from './api';
import { titles } from './texts';

export type ToolbarProps = {
  kind: DamaKind;
  game: DamaGame;
  /**
   * Disables leaving, joining and resigning. Full screen and printing stay usable because they do
   * not change the game.
   */
  isPending: boolean;
  fullscreen: boolean;
  onFullscreen: () => void;
  /** Takes the free seat of a room that was opened from the list. */
  onJoin: () => void;
  onResign: () => void;
  onLeave: () => void;
};

export function DamaToolbar(props: ToolbarProps) {
  const { kind, game, isPending, fullscreen, onFullscreen, onJoin, onResign, onLeave } = props;
  const { code, status, my_side } = game;
  const { confirmAction, confirmationModal } = useConfirmDialog();

  // The callback runs after the player has agreed; declining leaves the game as it is. The dialog
  // is the confirmationModal element, which must stay in the markup below for the question to
  // appear.
  async function resign(): Promise<void> {
    if (await confirmAction('Resign this game?')) onResign();
  }

  // Join needs an empty my_side in a waiting game, and Resign needs a seat in an active one, so
  // the two never show together. A finished game shows neither.
  return (
    <div className="match-buttons" data-print="hide">
      <Button size="sm" disabled={isPending} onClick={onLeave}>
        ← Lobby
      </Button>
      <span>
        <strong>
          {titles[kind]} · {code}
        </strong>{' '}
        {status}
      </span>
      {my_side === null && status === 'waiting' && (
        <Button size="sm" variant="primary" disabled={isPending} onClick={onJoin}>
          Join this room
        </Button>
      )}
      <Button size="sm" onClick={onFullscreen}>
        {fullscreen ? 'Exit full screen' : 'Full screen'}
      </Button>
      <Button size="sm" onClick={() => void printGameRecord()}>
        Print record
      </Button>
      {my_side !== null && status === 'active' && (
        <Button size="sm" disabled={isPending} onClick={() => void resign()}>
          Resign
        </Button>
      )}
      {confirmationModal}
    </div>
  );
}

import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { printGameRecord } from '../print/PrintedGameRecord';
import type { GameStatus } from './types';

/** What the page of a game does for its match. */
export type PageActions = { fullscreen: boolean; onFullscreen: () => void; onLeave: () => void };

type Props = PageActions & {
  /** Where the way out leads. */
  back: string;
  title: string;
  status: GameStatus;
  /** An action is on its way to the server. */
  isPending: boolean;
  /** What else this player can do. */
  children: ReactNode;
};

export function MatchToolbar(props: Props) {
  const { back, title, status, isPending, fullscreen, onFullscreen, onLeave, children } = props;
  return (
    <div className="match-buttons" data-print="hide">
      <div className="match-buttons__room">
        <Button size="sm" disabled={isPending} onClick={onLeave}>
          ← {back}
        </Button>
        <span>
          <strong>{title}</strong> {status}
        </span>
      </div>
      <Button size="sm" onClick={onFullscreen}>
        {fullscreen ? 'Exit full screen' : 'Full screen'}
      </Button>
      <Button size="sm" onClick={() => void printGameRecord()}>
        Print record
      </Button>
      {children}
    </div>
  );
}

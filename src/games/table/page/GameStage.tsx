import { Minimize2 } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect } from 'react';
import { Button } from '@/app/ui/Button';
import './GameStage.css';

type Props = {
  ref: RefObject<HTMLDivElement | null>;
  fullscreen: boolean;
  onExit: () => void;
  children: ReactNode;
};

/** The root of a game's page, which `useGameFullscreen` spreads over the whole screen. */
export function GameStage({ ref, fullscreen, onExit, children }: Props) {
  // The board is what the screen was asked for.
  useEffect(() => {
    if (fullscreen) ref.current?.querySelector('.match-layout')?.scrollIntoView({ block: 'start' });
  }, [fullscreen, ref]);
  return (
    <div ref={ref} className={fullscreen ? 'game-stage game-stage--full' : 'game-stage'}>
      {fullscreen && (
        <Button className="game-stage__exit" icon={Minimize2} onClick={onExit}>
          Exit full screen
        </Button>
      )}
      {children}
    </div>
  );
}

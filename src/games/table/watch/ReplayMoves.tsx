/*
 * Lists the opening and the moves of a game as buttons that report the chosen step to the parent.
 * The step comes back as a prop, which marks the current entry and brings it into view.
 */
import { useEffect, useRef } from 'react';
import { Card } from '@/app/ui/Card';
import { GeneralsInsignia } from '../insignia/GeneralsInsignia';
import type { BoardKind, OnlineGame } from '../types';
import { movesOf, recordedMove } from './replay';

type Props = { kind: BoardKind; game: OnlineGame; step: number; onChoose: (step: number) => void };

/** All moves of the game; each leads to its board. */
export function ReplayMoves({ kind, game, step, onChoose }: Props) {
  const list = useRef<HTMLOListElement>(null);
  useEffect(() => {
    // The opening is child 0, so the step is also the index of its entry. An entry 500 pixels down
    // a list 200 high scrolls it to 400, about the middle; near the top the negative result counts
    // as 0.
    const shown = list.current?.children[step] as HTMLElement | undefined;
    // Only the list scrolls: the board stays in sight.
    if (list.current && shown) list.current.scrollTop = shown.offsetTop - list.current.clientHeight / 2;
  }, [step]);

  return (
    <Card title="Move record">
      <ol className="replay-moves" ref={list}>
        <li>
          <button type="button" aria-current={step === 0 || undefined} onClick={() => onChoose(0)}>
            Opening formation
          </button>
        </li>
        {movesOf(game).map((move, index) => {
          // Index 0 is the first move and leads to step 1, as step 0 belongs to the opening.
          const { name, result } = recordedMove(move, kind, game);
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
            <li key={index}>
              <button
                type="button"
                aria-current={step === index + 1 || undefined}
                onClick={() => onChoose(index + 1)}
              >
                <span>{index + 1}</span>
                {kind === 'generals' && <GeneralsInsignia rank={'rank' in move ? move.rank : undefined} />}
                <strong>{name}</strong> {result}
              </button>
            </li>
          );
        })}
      </ol>
    </Card>
  );
}

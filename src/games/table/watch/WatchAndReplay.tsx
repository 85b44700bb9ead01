/*
 * Lists the matches of one board kind that can be watched and shows the picked one on a board that
 * can be stepped through. Picking a row sets `chosen`, which enables the second poll; its data
 * goes down to WatchedMatch as `game`. There useReplay turns the game and the viewer's place in it
 * into one `step`, which the board, the controls, the move line and the move list share, so that
 * they tell of the same position.
 */
import { useState } from 'react';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { type ListedMatch, listWatchable, readWatched } from '../api';
import { GameRow, GameRows } from '../GameRow';
import { MatchLayout } from '../MatchLayout';
import { MatchChat } from '../room/MatchChat';
import type { BoardKind, OnlineGame } from '../types';
import { usePolled } from '../usePolled';
import { ReplayBoard } from './ReplayBoard';
import { ReplayControls } from './ReplayControls';
import { ReplayMoves } from './ReplayMoves';
import { moveLine } from './replay';
import { useReplay } from './useReplay';
import './WatchAndReplay.css';

type Props = { kind: BoardKind; userId: number };
const interval = 6_000;

export const playersText = (players: readonly { name: string }[]) =>
  players.map(({ name }) => name).join(' vs ');

/** The school's matches, live and replayed. */
export function WatchAndReplay({ kind, userId }: Props) {
  const [chosen, setChosen] = useState<number | null>(null);
  /** Chosen once more, a match begins anew. */
  const [visit, setVisit] = useState(0);
  const list = usePolled((signal) => listWatchable(kind, signal), [kind], { every: interval });
  // `enabled` is false in just the case where `chosen ?? 0` would give 0, so the 0 only satisfies
  // the type.
  const match = usePolled((signal) => readWatched(kind, chosen ?? 0, signal), [kind, chosen], {
    every: interval,
    enabled: chosen !== null,
  });
  // One notice serves both polls; an error of the open match hides one of the list.
  const error = match.error || list.error;

  function choose(id: number): void {
    setChosen(id);
    // `visit` is part of WatchedMatch's key, so a new number remounts it and useReplay starts from
    // its initial state, even for the same match.
    setVisit(visit + 1);
    // The same id leaves the poll's dependencies unchanged, so fresh data has to be asked for
    // here.
    if (id === chosen) void match.reload();
  }

  return (
    <>
      <Card title="Watch and replay">
        <p>Follow school matches live. Select an earlier turn to replay the board.</p>
        {error && <Notice tone="danger">{error}</Notice>}
        {list.data && <MatchRows matches={list.data} chosen={chosen} onChoose={choose} />}
      </Card>
      {match.data && <WatchedMatch key={`${kind} ${visit}`} kind={kind} game={match.data} userId={userId} />}
      {match.loading && !match.data && <StatePanel type="loading" />}
    </>
  );
}

type RowsProps = { matches: ListedMatch[]; chosen: number | null; onChoose: (id: number) => void };

const MatchRows = ({ matches, chosen, onChoose }: RowsProps) => (
  <div className="watch-list">
    <GameRows empty="No school matches to watch yet.">
      {matches.map(({ id, code, players, status }) => (
        <GameRow
          key={id}
          title={code}
          detail={`${playersText(players)} · ${status}`}
          isCurrent={id === chosen}
          onOpen={() => onChoose(id)}
        />
      ))}
    </GameRows>
  </div>
);

type MatchProps = { kind: BoardKind; game: OnlineGame; userId: number };

function WatchedMatch({ kind, game, userId }: MatchProps) {
  const replay = useReplay(game);
  const { step, stopAt } = replay;
  // Number() lets the ids match whether they come as text or as numbers. Whoever plays in this
  // match gets no spectator chat here.
  const plays = game.players.some(({ id }) => Number(id) === Number(userId));
  return (
    <MatchLayout
      board={
        <>
          <h3 className="match-line">
            {playersText(game.players)} · {game.status}
          </h3>
          <ReplayBoard kind={kind} game={game} step={step} />
          <ReplayControls
            replay={replay}
            line={moveLine(game, kind, step)}
            isFinished={game.status === 'finished'}
          />
        </>
      }
    >
      <ReplayMoves kind={kind} game={game} step={step} onChoose={stopAt} />
      {!plays && <MatchChat kind={kind} id={game.id} channel="spectators" />}
    </MatchLayout>
  );
}

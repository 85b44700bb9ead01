/*
 * Lays out the play section: the board or its substitute on one side, and messages, invitation,
 * move record, chat and ways to a new game beside it. Practice games are built here from the
 * chosen setup and opened directly, while creating or joining a room goes through onWrite and
 * opens the match that the server returns. Props that this component does not use itself are
 * gathered in view and handed on to ChessMatchView.
 */
import type { ReactNode } from 'react';
import { StatePanel } from '@/app/ui/StatePanel';
import { MatchLayout } from '../table/MatchLayout';
import { PlayerChat } from '../table/room/MatchChat';
import { type ChessGhost, challengeToChess, createChessRoom, joinChessRoom } from './api';
import { ChessMatchView } from './ChessMatchView';
import { PastOpponents, SchoolGhosts } from './GhostCards';
import { InviteCard } from './InviteCard';
import { MoveRecord } from './MoveRecord';
import { type ChessSetup, NewGameCard } from './NewGameCard';
import { type Ghost, ghostMovesOf, newChessPractice } from './practice';
import type { OpenChessGame } from './useChessGame';

type Props = {
  open: OpenChessGame;
  /** What the player has chosen for the next games. */
  setup: ChessSetup;
  onSetup: (setup: ChessSetup) => void;
  /** What the page has to say. */
  messages: ReactNode;
  ghosts: ChessGhost[];
  /**
   * From 0 to 3, one step for every ten levels: level 10 gives 0, level 11 gives 1, and level 31
   * or more gives 3.
   */
  tier: number;
  busy: boolean;
  fullscreen: boolean;
  onFullscreen: () => void;
  /** One write at a time; answers whether it was done. */
  onWrite: (key: string, work: () => Promise<unknown>) => Promise<boolean>;
  onAct: (type: 'resign' | 'offer_draw' | 'accept_draw') => void;
  onNotice: (text: string) => void;
  /** A new practice game begins. */
  onStart: () => void;
  onLeave: () => void;
};

/** The board, and all ways to a new game beside it. */
export function ChessPlay({
  open,
  setup,
  onSetup,
  messages,
  ghosts,
  busy,
  onWrite,
  onStart,
  ...view
}: Props) {
  const { game, saved } = open;
  // Null for practice games, which have no code; invitation and chat depend on this.
  const match = game && 'code' in game ? game : null;

  function practise(ghost: Ghost | null = null): void {
    // Clears the messages of the last game before the new one opens.
    onStart();
    open.openPractice(newChessPractice(setup.level, setup.mode, setup.seconds, ghost, setup.first));
  }

  // A match has been chosen but has not arrived. After a sync error this is false, so the welcome
  // text takes the place of an endless loading panel.
  const isComing = !game && open.matchId !== null && !open.sync.error;
  const board = game ? (
    <ChessMatchView open={open} busy={busy} {...view} />
  ) : isComing ? (
    <StatePanel type="loading" />
  ) : (
    <div className="chess-welcome">
      <span aria-hidden="true">♚</span>
      <h2>Your next match starts here</h2>
      <p>Choose a mode, play a bot, or invite someone from school.</p>
    </div>
  );

  // The arrow around practise is needed: the card passes onPlayBot straight to a click handler,
  // and the click event would otherwise arrive as the ghost.
  const newGame = (
    <NewGameCard
      setup={setup}
      onSetup={onSetup}
      busy={busy}
      onPlayBot={() => practise()}
      onCreateRoom={() =>
        void onWrite('create', async () =>
          open.openMatch(
            await createChessRoom({
              mode: setup.mode,
              time_seconds: setup.seconds,
              first_player: setup.first,
            }),
          ),
        )
      }
      onJoin={(code) => onWrite('join', async () => open.openMatch(await joinChessRoom(code)))}
    />
  );

  // The key remounts everything inside when another game opens, so local state such as the invited
  // player's name does not carry over. The new game card stands first while no game is open and
  // moves below the chat once there is one.
  return (
    <MatchLayout key={game?.id} board={board} isEmpty={!game}>
      {messages}
      {!game && newGame}
      {match?.status === 'waiting' && match.my_color && (
        <InviteCard
          busy={busy}
          onChallenge={({ id }) => onWrite('challenge', () => challengeToChess(match.id, id))}
        />
      )}
      {game && <MoveRecord moves={game.moves} onCopied={view.onNotice} />}
      <PlayerChat kind="chess" game={match && { ...match, my_side: match.my_color === null ? null : 0 }} />
      {game && newGame}
      <SchoolGhosts ghosts={ghosts} onPlay={({ name, bot_level }) => practise({ name, bot_level })} />
      <PastOpponents
        saved={saved}
        onPlay={(old) => practise({ name: 'Past opponent', moves: ghostMovesOf(old) })}
      />
    </MatchLayout>
  );
}

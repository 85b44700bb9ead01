/*
 * Holds the state of the whole chess screen and shows one section of it at a time. The open game,
 * online or practice, comes from useChessGame and the lists from useChessData; the sections get
 * both as props and answer through callbacks. Writes such as resigning or creating a bracket go
 * through write, which clears old messages, runs the work and then reloads the lists. Opening a
 * game from another section calls forget first, so that the messages of the last game go and an
 * error raised by the opening itself stays.
 */
import { useEffect, useRef, useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { useAuth } from '@/app/session/useAuth';
import { Notice } from '@/app/ui/Notice';
import { GameLevelStrip } from '../table/page/GameLevelStrip';
import { GameSectionTabs } from '../table/page/GameSectionTabs';
import { GameStage } from '../table/page/GameStage';
import { LandscapeHint } from '../table/page/LandscapeHint';
import { SyncLine } from '../table/page/SyncLine';
import { useAddressedSection } from '../table/page/useAddressedSection';
import { useGameFullscreen } from '../table/page/useGameFullscreen';
import { GameFinishCelebration } from '../table/result/GameFinishCelebration';
import { RoomVotesPanel } from '../table/room/RoomVotesPanel';
import { useDismissEmptyRoom } from '../table/room/useDismissEmptyRoom';
import { GameAdminPanel } from '../table/watch/GameAdminPanel';
import { WatchAndReplay } from '../table/watch/WatchAndReplay';
import { actInChess } from './api';
import { ChessGuide } from './ChessGuide';
import { ChessPlay } from './ChessPlay';
import { ChessRecord } from './ChessRecord';
import { ChessTournaments } from './ChessTournaments';
import { LeadersSection } from './LeadersSection';
import { MatchesSection } from './MatchesSection';
import { usualSetup } from './NewGameCard';
import { syncChessPracticeXp, type XpNotice } from './practiceXp';
import { useChessData } from './useChessData';
import { useChessGame } from './useChessGame';

const sections = [
  ['play', 'Play'],
  ['matches', 'My matches'],
  ['tournaments', 'Tournaments'],
  ['leaders', 'Leaderboard'],
  ['watch', 'Watch & replay'],
  ['guide', 'Rules & guides'],
] as const;
/**
 * The admin tab stands apart from the list because it is added only when the stats say can_admin.
 * The panel tests that again when drawn, so the section value alone does not bring it up.
 */
type Section = (typeof sections)[number][0] | 'admin';

const guide =
  'Finished online and verified bot games earn 100 XP for a win, 40 for a draw, and 15 for a loss. Level N starts at 100 × (N−1)² XP. Bot results do not add online leaderboard wins. Resigned or interrupted bot games earn no XP.';

export function ChessPage() {
  const { user } = useAuth();
  // Without a user this is NaN, which counts as false in the effect below and keeps the practice
  // XP from being sent.
  const userId = Number(user?.id);
  const [section, setSection] = useAddressedSection<Section>();
  const [error, setError] = useState('');
  const [notice, setNotice] = useState('');
  // Kept here and not in ChessPlay, which is unmounted in the other sections and would forget the
  // player's choices.
  const [setup, setSetup] = useState(usualSetup);
  const data = useChessData();
  const open = useChessGame(userId, setError);
  const { game, matchId, sync, saved } = open;
  const { busy, outcome, run, clear } = useOperation();
  const stage = useRef<HTMLDivElement>(null);
  const { fullscreen, toggleFullscreen, exitFullscreen } = useGameFullscreen(stage);
  const leaveRoom = useDismissEmptyRoom('chess', game);
  // Until the stats have come, the player counts as level 1, which gives board tier 0.
  const level = data.stats?.my_profile.level ?? 1;

  // What was won is sent again when another game is finished.
  const finished = saved.filter(({ status }) => status === 'finished').length;
  // The effect below outlives many renders, so it calls through this ref, which each render points
  // at a fresh function. Without it the effect would go on using the data.reload of the render
  // that started it.
  const tell = useRef((_: XpNotice) => {});
  tell.current = ({ text, isRecorded }) => {
    setNotice(text);
    // Only recorded XP can have changed the profile, so other notices do not cause a reload.
    if (isRecorded) data.reload();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a finished game begins the cycle anew
  useEffect(
    () => (userId ? syncChessPracticeXp(userId, (told) => tell.current(told)) : undefined),
    [userId, finished],
  );

  /** Another game is opened: what was said of the last one goes. */
  function forget(): void {
    setError('');
    setNotice('');
    clear();
  }

  // Order matters here: the room is dealt with while the game is still open, and only then is the
  // game closed. Should leaveRoom reject, nothing after it runs and the board stays. The notice is
  // the one message that is not cleared.
  async function leave(): Promise<void> {
    await leaveRoom();
    exitFullscreen();
    // The XP of a finished game may be read in the lobby, too.
    setError('');
    clear();
    open.close();
    setSection('play');
  }

  // The reload comes after the awaited work, so work that throws skips it and the failure goes to
  // run. The answer is that of run, which lets callers such as the join form act on success alone.
  const write = (key: string, work: () => Promise<unknown>): Promise<boolean> => {
    setError('');
    setNotice('');
    return run(key, async () => {
      const told = await work();
      data.reload();
      return told;
    });
  };

  function act(type: 'resign' | 'offer_draw' | 'accept_draw'): void {
    if (!game) return;
    // Only online matches have a code. A practice game is resigned locally, and the two draw
    // actions do nothing in it.
    if (!('code' in game)) {
      if (type === 'resign') open.resignPractice();
      return;
    }
    void write(type, async () => {
      // The server is asked first, so a failed resignation leaves the board open. After a
      // successful one the game is closed; a draw offer or acceptance puts the returned match on
      // the board instead.
      const next = await actInChess(game.id, type);
      if (type === 'resign') await leave();
      else sync.setGame(next);
    });
  }

  function enter(id: number): void {
    forget();
    open.openMatchById(id);
    setSection('play');
  }

  // Built once and placed in one of two spots: above the tabs normally, but below the board while
  // a game is being played, so that it does not push the board down.
  const strip = <GameLevelStrip game="Chess" profile={data.stats?.my_profile} guide={guide} />;
  const isPlaying = section === 'play' && game !== null;
  // Above an open board they would be out of sight, or push its buttons out.
  const messages = (
    <>
      {sync.error && <Notice tone="danger">{sync.error}</Notice>}
      {matchId && game && <SyncLine sync={sync} />}
      {error && <Notice tone="danger">{error}</Notice>}
      {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
      {notice && <Notice>{notice}</Notice>}
      {matchId && <RoomVotesPanel kind="chess" game={game} />}
    </>
  );
  return (
    <GameStage ref={stage} fullscreen={fullscreen} onExit={exitFullscreen}>
      {!isPlaying && strip}
      <GameSectionTabs
        label="Chess sections"
        items={data.stats?.can_admin ? [...sections, ['admin', 'Admin']] : sections}
        value={section}
        onChange={setSection}
      />
      <LandscapeHint />
      {section !== 'play' && messages}
      {section === 'play' && (
        <ChessPlay
          open={open}
          setup={setup}
          onSetup={setSetup}
          messages={messages}
          ghosts={data.ghosts}
          tier={Math.min(3, Math.floor((level - 1) / 10))}
          busy={busy !== null}
          fullscreen={fullscreen}
          onFullscreen={() => void toggleFullscreen()}
          onWrite={write}
          onAct={act}
          onNotice={setNotice}
          onStart={forget}
          onLeave={() => void leave()}
        />
      )}
      {section === 'matches' && (
        <MatchesSection
          saved={saved}
          matches={data.matches}
          onSaved={(old) => {
            // Must come before resume: the other way round, it would wipe the error set when the
            // saved moves cannot be resumed.
            forget();
            if (open.resume(old)) setSection('play');
            else setError('This saved game has an invalid move record.');
          }}
          onMatch={(match) => {
            forget();
            open.openMatch(match);
            setSection('play');
          }}
          onRefresh={data.reload}
        />
      )}
      {section === 'tournaments' && (
        <ChessTournaments
          userId={userId}
          brackets={data.brackets}
          busy={busy !== null}
          onWrite={write}
          onRefresh={data.reload}
          onOpen={enter}
        />
      )}
      {section === 'leaders' && <LeadersSection stats={data.stats} />}
      {section === 'watch' && <WatchAndReplay kind="chess" userId={userId} />}
      {section === 'guide' && <ChessGuide />}
      {section === 'admin' && data.stats?.can_admin && <GameAdminPanel kind="chess" />}
      {isPlaying && strip}
      {game && user && <ChessRecord game={game} user={user} />}
      <GameFinishCelebration game={game} kind="chess" title="Chess" />
    </GameStage>
  );
}

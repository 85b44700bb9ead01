/*
 * Puts together the page of one game kind: section tabs, the lobby, the open match, statistics and
 * the printed record. useOpenGame holds the current game, and the lobby, the join button and the
 * tournament section all feed it. The section and the open game are independent, so a game stays
 * open while another tab is read. Setup and the join operation are kept here because the lobby and
 * the match replace each other. Leaving runs through one function that settles the room before the
 * game is closed.
 */
import { useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { useAuth } from '@/app/session/useAuth';
import { Card } from '@/app/ui/Card';
import { PrintedGameRecord } from '../print/PrintedGameRecord';
import { schoolOf } from '../print/schoolOf';
import { AwaitedMatch } from '../table/AwaitedMatch';
import { EarlierMatches } from '../table/earlierMatches/EarlierMatches';
import { GameRow, GameRows } from '../table/GameRow';
import { GameLevelStrip } from '../table/page/GameLevelStrip';
import { GameSectionTabs } from '../table/page/GameSectionTabs';
import { GameStage } from '../table/page/GameStage';
import { LandscapeHint } from '../table/page/LandscapeHint';
import { useAddressedSection } from '../table/page/useAddressedSection';
import { useGameFullscreen } from '../table/page/useGameFullscreen';
import { GameFinishCelebration } from '../table/result/GameFinishCelebration';
import { MatchMessages } from '../table/room/MatchMessages';
import { useDismissEmptyRoom } from '../table/room/useDismissEmptyRoom';
import { useOpenGame } from '../table/useOpenGame';
import { GameAdminPanel } from '../table/watch/GameAdminPanel';
import { WatchAndReplay } from '../table/watch/WatchAndReplay';
import { TournamentManager } from '../tournaments/TournamentManager';
import { type DamaGame, type DamaKind, getDamaStats, joinDama } from './api';
import { DamaGuide } from './DamaGuide';
import { DamaLobby, usualSetup } from './DamaLobby';
import { DamaMatch } from './DamaMatch';
import { damaResult, printedMove, titles } from './texts';

/**
 * `as const` keeps the keys as literal types, from which Section is derived. The order here is the
 * order of the tabs.
 */
const sections = [
  ['play', 'Play'],
  ['leaderboard', 'Leaderboard'],
  ['tournaments', 'Tournaments'],
  ['watch', 'Watch & replay'],
  ['guide', 'Rules & guide'],
] as const;
/**
 * The admin key is added by hand because its tab is not in the fixed list; it is appended when the
 * statistics report can_admin.
 */
type Section = (typeof sections)[number][0] | 'admin';

const levelGuide =
  'School matches earn XP and advance your level. Practice bot matches do not affect the school leaderboard.';

export function DamaPage({ kind }: { kind: DamaKind }) {
  const { user } = useAuth();
  // Without a user this is NaN, which equals no player's id, not even itself.
  const userId = Number(user?.id);
  const title = titles[kind];
  const { gameId, game, sync, open, openById, close } = useOpenGame<DamaGame>(kind, userId);
  const [section, setSection] = useAddressedSection<Section>();
  // Kept above the lobby, which is unmounted during a match; the player finds the same choices on
  // coming back.
  const [setup, setSetup] = useState(usualSetup);
  const { busy, outcome, run, clear } = useOperation();
  // The game's status is a dependency so that wins, XP and level are loaded again when a match
  // goes from active to finished.
  const { data: stats } = useLoad((signal) => getDamaStats(kind, signal), [kind, game?.status]);
  const stage = useRef<HTMLDivElement>(null);
  const { fullscreen, toggleFullscreen, exitFullscreen } = useGameFullscreen(stage);
  const leaveRoom = useDismissEmptyRoom(kind, game);
  // True as soon as an id is known, even before the game has loaded. Within the play section that
  // gives three cases: no id shows the lobby, an id without a game shows the waiting view, and
  // both together show the match.
  const isPlaying = section === 'play' && gameId !== null;

  // Used by the tournament section, where no match is rendered; opening the game without switching
  // the section would leave the player looking at the same tab.
  function enter(id: number): void {
    openById(id);
    setSection('play');
  }
  // The order matters: leaveRoom works on the game that is still open, so it is awaited before
  // close lets go of that game. Should it reject, the later steps do not run and the game stays
  // open.
  async function leave(): Promise<void> {
    await leaveRoom();
    exitFullscreen();
    clear();
    close();
  }

  // Built once and placed in one of two spots: inside the match while it is shown, otherwise below
  // the tabs. The two conditions in the markup are opposites, so the messages do not appear twice.
  const messages = gameId !== null && (
    <MatchMessages kind={kind} game={game} sync={sync} failure={outcome?.text} />
  );
  // Stands above the tabs normally and moves below the content during play, which leaves the top
  // of the page to the board.
  const strip = <GameLevelStrip game={title} profile={stats?.my_profile} guide={levelGuide} />;
  // The key on DamaMatch gives each game a fresh component, so a replay step chosen in one game is
  // not carried into the next. The admin section checks can_admin again, since the section value
  // alone does not prove the right to see it. The printed record lies outside the section
  // conditions and is therefore there on any tab while a game is loaded.
  return (
    <GameStage ref={stage} fullscreen={fullscreen} onExit={exitFullscreen}>
      {!isPlaying && strip}
      <GameSectionTabs
        label={`${title} sections`}
        items={stats?.can_admin ? [...sections, ['admin', 'Admin']] : sections}
        value={section}
        onChange={setSection}
      />
      {gameId !== null && <LandscapeHint />}
      {!(isPlaying && game) && messages}
      {isPlaying && game && (
        <DamaMatch
          key={game.id}
          kind={kind}
          game={game}
          sync={sync}
          busy={busy !== null}
          messages={messages}
          onJoin={() => void run('join', async () => open(await joinDama(kind, game.code)))}
          fullscreen={fullscreen}
          onFullscreen={() => void toggleFullscreen()}
          onLeave={() => void leave()}
        />
      )}
      {isPlaying && !game && <AwaitedMatch hasFailed={sync.error !== ''} back="Lobby" onLeave={close} />}
      {section === 'play' && gameId === null && (
        <DamaLobby kind={kind} setup={setup} onSetup={setSetup} onOpen={open} onOpenById={openById} />
      )}
      {section === 'leaderboard' && (
        <Card title="School leaderboard">
          <GameRows empty={stats ? 'No completed school matches yet.' : undefined}>
            {(stats?.top ?? []).map(({ user_id, name, wins, xp }, index) => (
              <GameRow key={user_id} title={`${index + 1}. ${name} · ${wins} wins · ${xp} XP`} />
            ))}
          </GameRows>
        </Card>
      )}
      {section === 'tournaments' && (
        <>
          <TournamentManager kind={kind} userId={userId} onOpenGame={enter} />
          <EarlierMatches kind={kind} userId={userId} settings={{ variant: setup.variant }} onOpen={enter}>
            Register two players. The winner of their match becomes champion.
          </EarlierMatches>
        </>
      )}
      {section === 'watch' && <WatchAndReplay kind={kind} userId={userId} />}
      {section === 'guide' && <DamaGuide kind={kind} />}
      {section === 'admin' && stats?.can_admin && <GameAdminPanel kind={kind} />}
      {isPlaying && strip}
      {game && (
        <PrintedGameRecord
          title={title}
          school={user ? schoolOf(user) : ''}
          room={game.code}
          players={game.players.map(({ name }) => name)}
          status={game.status}
          result={game.status === 'finished' ? damaResult(game) : ''}
          rows={game.state.moves.map((move) => printedMove(game, move))}
        />
      )}
      <GameFinishCelebration game={game} kind={kind} title={title} />
    </GameStage>
  );
}

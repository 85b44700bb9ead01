/*
 * Joins the parts of the game page: the section tabs, the lobby, the running match and the
 * dialogs. The open game comes from one hook and the section from another, and together they
 * decide what is drawn: the match when a game is open in the play section, the lobby when none is,
 * another section otherwise. Statistics are polled apart from the game and feed the level strip,
 * the admin tab and the other sections. Rules, messages and full screen are held here because they
 * serve more than one of these views.
 */
import { useRef, useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { AwaitedMatch } from '../table/AwaitedMatch';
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
import { usePolled } from '../table/usePolled';
import { type GeneralsGame, getGeneralsStats, joinGenerals } from './api';
import { GeneralsLobby, usualSetup } from './GeneralsLobby';
import { GeneralsMatch } from './GeneralsMatch';
import { GeneralsRecord } from './GeneralsRecord';
import { GeneralsSection } from './GeneralsSection';
import { RanksDialog } from './RanksDialog';
import './GeneralsPage.css';

const sections = [
  ['play', 'Play'],
  ['leaders', 'Leaderboard'],
  ['tournaments', 'Tournaments'],
  ['watch', 'Watch & replay'],
] as const;
/**
 * The admin section is missing from the list above because its tab is added only once the
 * statistics say that the user may administer.
 */
export type Section = (typeof sections)[number][0] | 'admin';

/**
 * By this formula level 10 starts at 50 × 9² = 4050 XP, which takes 41 wins at 100 XP.
 */
const guide =
  'School matches with at least eight moves earn 100 XP for a win and 20 XP for a loss. Resigned games and shorter games earn no XP. Level N starts at 50 × (N−1)² XP; ranks advance at levels 10, 20 and 30.';

/**
 * The match is keyed by the game's id, so moving to another game mounts it afresh and no selection
 * or other local state carries over.
 */
export function GeneralsPage() {
  const { user } = useAuth();
  // Without a user this is NaN, not 0, so it equals no id.
  const userId = Number(user?.id);
  const { gameId, game, sync, open, openById, close } = useOpenGame<GeneralsGame>('generals', userId);
  const [section, setSection] = useAddressedSection<Section>();
  // Kept here and not in the lobby, which unmounts while a game is open; the choices are still
  // there on return.
  const [setup, setSetup] = useState(usualSetup);
  const [showsRules, setShowsRules] = useState(false);
  const { data: stats } = usePolled(getGeneralsStats, [], { every: 12_000 });
  const { busy, outcome, run, clear } = useOperation();
  const stage = useRef<HTMLDivElement>(null);
  const { fullscreen, toggleFullscreen, exitFullscreen } = useGameFullscreen(stage);
  const leaveRoom = useDismissEmptyRoom('generals', game);
  // True as soon as an id is known, even while the game itself is loading. The drawing below
  // therefore also checks the game and shows the waiting view until it is there.
  const isPlaying = section === 'play' && gameId !== null;

  // Games can be opened from the tournaments, so the section has to change too, or the match would
  // stay out of sight.
  function enter(id: number): void {
    openById(id);
    setSection('play');
  }
  // The room is dealt with first, while the game is still open. If that step throws, the ones
  // after it don't run and the game stays on the screen.
  async function leave(): Promise<void> {
    await leaveRoom();
    exitFullscreen();
    clear();
    close();
  }

  // Drawn in one of two places: inside the match once the game is there, otherwise directly on the
  // page, so a failed load can still be read.
  const messages = gameId !== null && (
    <MatchMessages kind="generals" game={game} sync={sync} failure={outcome?.text} />
  );
  // Stands above the tabs outside a match and below the board during one.
  const strip = <GameLevelStrip game="Generals" profile={stats?.my_profile} guide={guide} />;
  return (
    <GameStage ref={stage} fullscreen={fullscreen} onExit={exitFullscreen}>
      {!isPlaying && strip}
      <div className="generals-head">
        <GameSectionTabs
          label="Generals sections"
          items={stats?.can_admin ? [...sections, ['admin', 'Admin']] : sections}
          value={section}
          onChange={setSection}
        />
        <Button size="sm" onClick={() => setShowsRules(true)}>
          Rules & ranks
        </Button>
      </div>
      <LandscapeHint />
      {!(isPlaying && game) && messages}
      {isPlaying && game && (
        <GeneralsMatch
          key={game.id}
          game={game}
          sync={sync}
          busy={busy !== null}
          messages={messages}
          fullscreen={fullscreen}
          onFullscreen={() => void toggleFullscreen()}
          onJoin={() => void run('join', async () => open(await joinGenerals(game.code)))}
          onLeave={() => void leave()}
          onRules={() => setShowsRules(true)}
        />
      )}
      {isPlaying && !game && <AwaitedMatch hasFailed={sync.error !== ''} back="Games" onLeave={close} />}
      {section === 'play' && gameId === null && (
        <GeneralsLobby setup={setup} onSetup={setSetup} onOpen={open} onOpenById={openById} />
      )}
      {section !== 'play' && (
        <GeneralsSection section={section} stats={stats} userId={userId} onOpenGame={enter} />
      )}
      {isPlaying && strip}
      {game && <GeneralsRecord game={game} user={user} />}
      <GameFinishCelebration game={game} kind="generals" title="Generals" />
      {showsRules && <RanksDialog onClose={() => setShowsRules(false)} />}
    </GameStage>
  );
}

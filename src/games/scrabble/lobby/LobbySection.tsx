/*
 * Lays out the lobby as a row of tabs above the cards of one section. The store holds `section`: a
 * tab writes it through `scrabble.set`, and the new value picks the entry of `cards` to show. The
 * tab counts and the admin tab come from `lobby` in the same store. The challenge dialog stands
 * outside the sections, so it stays mounted when the tab changes.
 */
import { useState } from 'react';
import { GameSectionTabs } from '../../table/page/GameSectionTabs';
import { TournamentManager } from '../../tournaments/TournamentManager';
import { AdminCard } from '../admin/AdminCard';
import { LettersCard, RulesCard, WordsCard } from '../guide/GuideCards';
import { AchievementsCard, HighScoresCard, SoloHistory, WatchCard } from '../guide/RecordCards';
import { WordProfileCard } from '../guide/WordProfileCard';
import { InterruptedPractice } from '../play/InterruptedPractice';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { SeasonCard } from '../season/SeasonCard';
import type { ScrabbleSection } from '../state';
import { ChallengeDialog } from './ChallengeDialog';
import { MatchCenter } from './MatchCenter';
import { AvailableRooms, MatchesInProgress, PlayTogetherCard, SoloPracticeCard } from './PlayCards';
import { PlayersCard } from './PlayersCard';
import './LobbySection.css';

/** Everything that the page has while no game is open. */
export function LobbySection({ onIntroduce }: { onIntroduce: () => void }) {
  const scrabble = useScrabble();
  const section = useScrabbleState((state) => state.section);
  // Missing stats count as no right, so the admin tab stays away until stats grant it.
  const canAdmin = useScrabbleState(({ lobby }) => Boolean(lobby.stats?.can_admin));
  // The selector returns the count because equal numbers compare as equal, while `filter` builds a
  // new array on each call.
  const live = useScrabbleState(
    ({ lobby }) => lobby.watch.filter(({ status }) => status === 'active').length,
  );
  const running = useScrabbleState(
    ({ lobby }) => lobby.tournaments.tournaments.filter(({ status }) => status === 'active').length,
  );
  // Held here because `HighScoresCard` unmounts when another tab is chosen, and the level would be
  // lost with it.
  const [botLevel, setBotLevel] = useState('college');
  const { userId } = scrabble.get();
  const tabs: [ScrabbleSection, string, number?][] = [
    ['play', 'Play'],
    ['players', 'Players'],
    ['guide', 'Guide & rules'],
    ['activity', 'Activity'],
    ['achievements', 'Achievements'],
    ['watch', 'Watch', live],
    ['tournaments', 'Tournaments', running],
    ['highscores', 'High scores'],
  ];
  // The admin entry of `cards` depends on the same flag. If `section` is 'admin' without the
  // right, the area stays empty, as the word profile is left out there too.
  if (canAdmin) tabs.push(['admin', 'Admin']);

  // All these elements are created on each render, but just the one for `section` is mounted, so
  // hooks in the other cards do not run. The `Record` type makes the compiler ask for an entry
  // here when a section is added.
  const cards: Record<ScrabbleSection, React.ReactNode> = {
    play: (
      <>
        <InterruptedPractice />
        <MatchesInProgress />
        <SoloPracticeCard />
        <PlayTogetherCard />
        <AvailableRooms />
      </>
    ),
    players: <PlayersCard />,
    guide: (
      <>
        <RulesCard onIntroduce={onIntroduce} />
        <WordsCard />
        <LettersCard />
      </>
    ),
    activity: (
      <>
        <SoloHistory />
        <MatchCenter />
      </>
    ),
    achievements: <AchievementsCard />,
    watch: <WatchCard />,
    tournaments: (
      <>
        <TournamentManager kind="scrabble" userId={userId} onOpenGame={(id) => void scrabble.openMatch(id)} />
        <SeasonCard />
      </>
    ),
    highscores: <HighScoresCard botLevel={botLevel} onBotLevel={setBotLevel} />,
    admin: canAdmin && <AdminCard />,
  };
  return (
    <>
      <GameSectionTabs
        label="Scrabble sections"
        items={tabs}
        value={section}
        onChange={(next) => scrabble.set({ section: next })}
      />
      <div className="scrabble-cards" data-section={section}>
        {cards[section]}
        {section !== 'admin' && <WordProfileCard />}
      </div>
      <ChallengeDialog />
    </>
  );
}

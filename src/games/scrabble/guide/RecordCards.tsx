/*
 * Draws the cards about past play: solo games, word achievements, matches to watch, and the high
 * scores with their record book. Solo figures come from the practice store by user id, while
 * school figures come from the lobby part of the shared state and may still be missing. The high
 * score card writes the chosen board, format and clock into the shared choices, and its inner list
 * of leaders reads them back from there. The bot level alone is held by the caller and passed
 * through.
 */
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { ChoiceButtons } from '@/app/ui/ChoiceButtons';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Pictogram } from '@/app/ui/Pictogram';
import { achievementThresholds } from '../../rules/scrabble/achievements';
import { scrabbleBotLevels } from '../../rules/scrabble/bots';
import { GameRow, GameRows } from '../../table/GameRow';
import type { ScrabbleStats } from '../api';
import { scrabbleResultText } from '../info/resultText';
import { ScrabbleLeaderboard } from '../info/ScrabbleLeaderboard';
import { formatLocalDateTime } from '../info/times';
import { soloAchievements } from '../play/achievements';
import { soloHistory } from '../play/practiceStore';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import type { ScrabbleChoices } from '../state';
import { watchMatch } from '../watch/watching';

/**
 * Lists the practice games stored for this user, and leaves out the whole card when there are
 * none.
 */
export function SoloHistory() {
  const { userId } = useScrabble().get();
  const games = soloHistory(userId);
  if (games.length === 0) return null;
  // The reason for ending is tested before the scores: a practice broken off at 120–80 reads
  // "Practice ended" and not "Winner: You". Only games that ended some other way are decided by
  // comparing points.
  const outcome = ({ finish_reason, score, bot_score }: (typeof games)[number]) => {
    if (finish_reason === 'practice_ended') return 'Practice ended';
    // Whoever forfeits loses, however many points they had.
    if (finish_reason === 'focus_forfeit') return 'Winner: Bot';
    if (score === bot_score) return 'Draw';
    return score > bot_score ? 'Winner: You' : 'Winner: Bot';
  };
  return (
    <Card title="Solo history">
      <GameRows>
        {games.map((game) => (
          <GameRow
            key={game.id}
            title={`${game.score}–${game.bot_score} (top bot)`}
            detail={`${outcome(game)} · ${formatLocalDateTime(game.played_at)} · Best play ${game.highest_play} pts`}
          />
        ))}
      </GameRows>
    </Card>
  );
}

/**
 * Shows school and solo counts under the same thresholds, so the two lists line up. School counts
 * fall back to an empty object until there are stats, and a threshold without a count reads 0.
 */
export function AchievementsCard() {
  const { userId } = useScrabble().get();
  const school = useScrabbleState(({ lobby }) => lobby.stats?.my_word_achievements) ?? {};
  const rows = [
    ['School matches', school],
    ['Solo practice on this device', soloAchievements(userId)],
  ] as const;
  return (
    <Card eyebrow="YOUR WORD PROFILE" title="Word achievements">
      {rows.map(([title, counts]) => (
        <section key={title}>
          <h3>{title}</h3>
          <ul className="letter-counts">
            {achievementThresholds.map((threshold) => (
              <li key={threshold}>
                <strong>{threshold}+</strong>
                <br />
                {counts[threshold] ?? 0} words
              </li>
            ))}
          </ul>
        </section>
      ))}
    </Card>
  );
}

/**
 * Lists the lobby's matches, each of which opens for watching. A finished match shows its result;
 * for others the result text is empty, so the number of watchers takes its place.
 */
export function WatchCard() {
  const scrabble = useScrabble();
  const matches = useScrabbleState(({ lobby }) => lobby.watch);
  return (
    <Card eyebrow="SCHOOL MATCHES" title="Watch and replay">
      <p>
        Follow active boards live or review completed matches turn by turn. Player racks stay private.
        Spectators can study words and discuss live games.
      </p>
      <GameRows empty="No active or completed school matches yet.">
        {matches.map((match) => {
          // A match may come without players or a watcher count, so both get defaults before they
          // are counted and joined.
          const { id, code, status, play_mode, players = [], watchers_count = 0 } = match;
          const people = play_mode === 'team' ? '2 vs 2 teams' : `${players.length} players`;
          return (
            <GameRow
              key={id}
              title={
                <>
                  <Badge tone={status === 'active' ? 'danger' : 'neutral'}>
                    {status === 'active' ? '● Live' : 'Replay'}
                  </Badge>{' '}
                  Room {code}
                </>
              }
              detail={`${people} · ${players.map(({ name }) => name).join(' · ')} · ${scrabbleResultText(match) || `${watchers_count} watching`}`}
              onOpen={() => void watchMatch(scrabble, id)}
            />
          );
        })}
      </GameRows>
    </Card>
  );
}

/**
 * Each value is stored as the leaderboard choice, and Leaders compares with 'bots' and
 * 'tournament' by name, so these must change together.
 */
const boards = [
  { value: 'classic', label: 'Classic' },
  { value: 'bots', label: 'Bots / ghosts' },
  { value: 'ranked', label: 'Ranked' },
  { value: 'tournament', label: 'Tournament' },
] as const;
const formats = [
  { value: 'individual', label: 'Individual' },
  { value: 'team', label: '2 vs 2 teams' },
] as const;
/**
 * 'classic' exists only in this field. The card turns it into an empty choice when storing and
 * back again when showing, while the minutes are stored as text, such as '3'.
 */
const clocks = [
  { value: 'all', label: 'All clocks' },
  { value: 'classic', label: 'Classic · no clock' },
  ...[1, 2, 3, 5].map((minutes) => ({
    value: String(minutes),
    label: minutes === 1 ? '1 minute' : `${minutes} minutes`,
  })),
];
/**
 * The levels must be ids that scrabbleBotLevels knows, since the icon is looked up there. The
 * label is made from the id itself: 'college' becomes "College" with the icon in front.
 */
const botBoards = ['college', 'professional', 'expert'].map((level) => {
  const icon = scrabbleBotLevels.find(({ id }) => id === level)?.icon;
  return { value: level, label: `${icon} ${level.charAt(0).toUpperCase()}${level.slice(1)}` };
});

/**
 * The bot level picker appears only on the bots board, but the level stays with the caller, so
 * switching boards doesn't lose it here.
 */
export function HighScoresCard({
  botLevel,
  onBotLevel,
}: {
  botLevel: string;
  onBotLevel: (level: string) => void;
}) {
  const scrabble = useScrabble();
  const choices = useScrabbleState((state) => state.choices);
  const stats = useScrabbleState(({ lobby }) => lobby.stats);
  const { leaderboard, scoreFormat, scoreClock } = choices;
  // Spreads the present choices first, so that changing the clock, say, keeps the board and the
  // format.
  const choose = (part: Partial<ScrabbleChoices>) => scrabble.set({ choices: { ...choices, ...part } });
  const isTeam = scoreFormat === 'team';
  // A choice of '3' reads "3 minute timed games". An empty choice means no clock and must be told
  // apart from 'all', which is why 'all' is tested first.
  const clockLine =
    scoreClock === 'all'
      ? 'All game clocks'
      : scoreClock
        ? `${scoreClock} minute timed games`
        : 'Classic games';
  return (
    <Card eyebrow="TOP 10" title={isTeam ? 'Team leaderboard' : 'School leaderboard'} className="game-setup">
      <ChoiceButtons
        label="Leaderboard"
        choices={boards}
        value={leaderboard}
        onChange={(board) => choose({ leaderboard: board })}
      />
      {leaderboard === 'bots' && (
        <ChoiceButtons label="Bot level" choices={botBoards} value={botLevel} onChange={onBotLevel} />
      )}
      <ChoiceField
        label="Format"
        choices={formats}
        value={scoreFormat}
        onChange={(format) => choose({ scoreFormat: format })}
      />
      <ChoiceField
        label="Clock"
        choices={clocks}
        value={scoreClock || 'classic'}
        onChange={(clock) =>
          choose({ scoreClock: (clock === 'classic' ? '' : clock) as ScrabbleChoices['scoreClock'] })
        }
      />
      <p>
        {isTeam && '2 versus 2 · '}
        {clockLine}
      </p>
      <Leaders botLevel={botLevel} />
      <RecordBook stats={stats} isTeam={isTeam} />
    </Card>
  );
}

/**
 * Picks the list for the chosen board, the first case that fits. Tournament and bot boards return
 * before the format is looked at, so the team choice affects only the remaining boards.
 */
function Leaders({ botLevel }: { botLevel: string }) {
  const { leaderboard, scoreFormat } = useScrabbleState((state) => state.choices);
  const { stats, tournaments } = useScrabbleState((state) => state.lobby);
  if (leaderboard === 'tournament') {
    // Full rankings are preferred, and the champions are used only when there are no rankings at
    // all; the two are never mixed.
    const honours = tournaments.rankings.length > 0 ? tournaments.rankings : tournaments.champions;
    return (
      <GameRows empty="Tournament champions will appear here.">
        {honours.map(({ id, final_rank, player, champion, name, scope_type, format }, index) => {
          // An entry without final_rank is numbered by its place in the list but still called a
          // champion: the third such entry reads "3." and "Champion". With final_rank 2 it reads
          // "2." and "Rank 2" wherever it stands. The rank is also part of the key, so one id may
          // appear with several ranks.
          const rank = final_rank ?? index + 1;
          const honour = (final_rank ?? 1) === 1 ? 'Champion' : `Rank ${final_rank}`;
          return (
            <GameRow
              key={`${id} ${rank}`}
              title={
                <>
                  {rank === 1 && <Pictogram>🏆</Pictogram>} {rank}. {player ?? champion}
                </>
              }
              detail={`${name} · ${scope_type} · ${format} · ${honour}`}
            />
          );
        })}
      </GameRows>
    );
  }
  if (leaderboard === 'bots') {
    return (
      <GameRows empty="Completed bot games at this level will appear here.">
        {(stats?.bot_leaderboards?.[botLevel] ?? []).map(({ user_id, name, total_xp }, index) => (
          <GameRow key={user_id} title={`${index + 1}. ${name}`} detail={`${total_xp} XP`} />
        ))}
      </GameRows>
    );
  }
  // Without any team rows this falls through to the player leaderboard, which has its own text for
  // an empty list.
  const teams = stats?.top_teams ?? [];
  if (scoreFormat === 'team' && teams.length > 0) {
    return (
      <GameRows>
        {teams.map(({ names, total_score }, index) => {
          // The number in front keeps the key unique even if two rows carry the same names.
          const place = `${index + 1}. ${names}`;
          return <GameRow key={place} title={place} detail={`${total_score} pts`} />;
        })}
      </GameRows>
    );
  }
  return <ScrabbleLeaderboard stats={stats} />;
}

/**
 * Shows whichever records the stats contain. The team record appears only in the team format,
 * while the player, word and play records appear in both.
 */
function RecordBook({ stats, isTeam }: { stats: ScrabbleStats | null; isTeam: boolean }) {
  const { highest_game, highest_team_game, highest_word, highest_play, longest_words = [] } = stats ?? {};
  // Each record is a title, a value and its holder. Missing ones become null and are filtered out
  // before drawing; the longest words are cut to five and name no holder.
  const records = [
    isTeam && highest_team_game
      ? ['Highest team game', `${highest_team_game.score} pts`, highest_team_game.names]
      : null,
    highest_game ? ['Highest player game', `${highest_game.score} pts`, highest_game.name] : null,
    highest_word
      ? ['Highest word', `${highest_word.word} · ${highest_word.points} pts`, highest_word.name]
      : null,
    highest_play
      ? ['Highest single play', `${highest_play.words} · ${highest_play.points} pts`, highest_play.name]
      : null,
    longest_words.length > 0
      ? [
          'Longest words',
          longest_words
            .slice(0, 5)
            .map(({ word }) => word)
            .join(' · '),
          '',
        ]
      : null,
  ].filter((record) => record !== null);
  return (
    <section>
      <p className="eyebrow">RECORD BOOK</p>
      <h3>Highest game and words</h3>
      {!highest_game && !highest_team_game && <p>Completed games in this category will appear here.</p>}
      <GameRows>
        {records.map(([title, value, name]) => (
          <GameRow key={title} title={`${title}: ${value}`} detail={name} />
        ))}
      </GameRows>
    </section>
  );
}

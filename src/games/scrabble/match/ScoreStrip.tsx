/*
 * Shows each player's portrait, name and score, and for team games the sum of each side. Both
 * parts take the team from the seat's parity: even seats are A and odd ones B, so partners sit
 * opposite each other. A click on a portrait only notes the seat in the store as `profiledSeat`.
 */
import { botLevelOf } from '../../rules/scrabble/bots';
import { scrabbleLevelFromXp } from '../../rules/scrabble/levels';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice, mySeat } from '../state';
import { isBotSeat, SeatPortrait } from './SeatPortrait';
import './ScoreStrip.css';

/** Everyone's score, and whose turn it is. */
export function ScoreStrip({ game }: { game: ScrabbleGame }) {
  const scrabble = useScrabble();
  const ownProfile = useScrabbleState(({ lobby }) => lobby.stats?.my_profile);
  const own = mySeat(game);
  const isTeam = !isPractice(game) && game.play_mode === 'team';
  return (
    <ul className="score-strip" data-many={game.players.length > 2 || undefined}>
      {game.players.map((player, place) => {
        // The place in the list stands in for a missing seat. `??` keeps a real seat 0, which `||`
        // would overwrite.
        const seat = player.seat ?? place;
        const { name, score, resigned, resigned_at, level } = player;
        const bot = isBotSeat(game, seat);
        // In practice the person in seat 0 gets the profile from the lobby's figures, or one for 0
        // XP until those have arrived. Everyone else shows what the game carries.
        const profile =
          isPractice(game) && seat === 0 ? (ownProfile ?? scrabbleLevelFromXp(0)) : player.profile;
        const hasLeft = resigned || Boolean(resigned_at);
        // Parts that don't apply are false or undefined and are filtered out. A person in seat 1
        // with level 4 reads 'Seat 2 · Lv 4 · clockwise', in a team game 'Team B · opposite
        // partner · Lv 4'.
        const line = [
          isTeam ? `Team ${seat % 2 ? 'B' : 'A'} · opposite partner` : `Seat ${seat + 1}`,
          profile && `Lv ${profile.level}`,
          bot && botLevelOf(level).label,
          !bot && !isTeam && 'clockwise',
        ].filter(Boolean);
        return (
          <li
            key={seat}
            data-turn={(game.status === 'active' && game.turn === seat) || undefined}
            data-team={isTeam ? seat % 2 : undefined}
            data-resigned={hasLeft || undefined}
          >
            <button
              type="button"
              aria-label={`Show ${name} profile`}
              onClick={() => scrabble.set({ profiledSeat: seat })}
            >
              <SeatPortrait game={game} seat={seat} />
            </button>
            <div>
              <small title={profile ? `${profile.title} · ${profile.xp} XP` : undefined}>
                {line.join(' · ')}
              </small>
              <strong>
                {name}
                {seat === own && ' (you)'}
                {hasLeft && ' · resigned'}
              </strong>
            </div>
            <b>{score}</b>
          </li>
        );
      })}
    </ul>
  );
}

/** The sums of two teams of two. */
export function TeamTotals({ game }: { game: ScrabbleGame }) {
  if (isPractice(game) || game.play_mode !== 'team') return null;
  return (
    <div className="team-totals">
      {['A', 'B'].map((team, parity) => {
        // Parity 0 gathers seats 0 and 2, parity 1 seats 1 and 3.
        const players = game.players.filter((player, place) => (player.seat ?? place) % 2 === parity);
        // Whoever resigned drops out of the sum but keeps their name beside it: 120 and a resigned
        // 80 give 120.
        const total = players
          .filter(({ resigned, resigned_at }) => !resigned && !resigned_at)
          .reduce((sum, { score }) => sum + score, 0);
        // A side without players joins to an empty text, which gives way to the waiting line.
        const names = players.map(({ name }) => name).join(' + ') || 'Waiting for partner';
        return (
          <div key={team} data-turn={(game.status === 'active' && game.turn % 2 === parity) || undefined}>
            <strong>Team {team}</strong> <span>{names}</span> <b>{total}</b>
          </div>
        );
      })}
    </div>
  );
}

/*
 * Shows a dialog about the player in the seat held in the shared profiledSeat, and shows nothing
 * while there is no game or no such player. Closing sets that seat back to null, which is what
 * takes the dialog away. Everything shown comes from the player's entry in the game, except for
 * the solo word counts of the person practising.
 */
import { ModalDialog } from '@/app/ui/ModalDialog';
import { achievementThresholds } from '../../rules/scrabble/achievements';
import { OwnPhoto } from '../info/OwnPhoto';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { BotSign } from '../match/SeatPortrait';
import { soloAchievements } from '../play/achievements';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice, playerAt } from '../state';

export function PlayerProfileDialog() {
  const scrabble = useScrabble();
  const game = useScrabbleState((state) => state.game);
  const seat = useScrabbleState((state) => state.profiledSeat);
  // Seat 0 is a real seat, so the seat is compared with null and not tested for being truthy.
  const player = game && seat !== null ? playerAt(game, seat) : undefined;
  if (!game || !player) return null;
  const { name, level, user_id, grade_level, section, age, profile, word_achievements } = player;
  // Only seat 0 of a practice game counts as the viewer. In online matches the viewer's own seat
  // is shown like any other, with the photo asked for by match.
  const isSelf = isPractice(game) && seat === 0;
  // Joined into one line: grade 7 and age 12 without a section give "Grade 7 · Age 12". "Scrabble
  // player" stands in when both grade and section are missing, and the filter removes the parts
  // that don't apply.
  const place = [
    grade_level != null && `Grade ${grade_level}`,
    section,
    grade_level == null && !section && 'Scrabble player',
    age != null && `Age ${age}`,
  ].filter(Boolean);
  // Counts that came with the player go first, even for the viewer. Null, as for a bot without
  // counts, hides the whole section.
  const words = word_achievements ?? (isSelf ? soloAchievements(scrabble.get().userId) : null);
  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="PLAYER PROFILE"
      title={name || 'Player'}
      onClose={() => scrabble.set({ profiledSeat: null })}
    >
      {level && !user_id ? (
        <BotSign level={level} />
      ) : isSelf ? (
        <OwnPhoto name={name} />
      ) : (
        <ScrabblePhoto id={user_id} name={name} match={isPractice(game) ? undefined : game.id} />
      )}
      <p>{place.join(' · ')}</p>
      {profile && (
        <p>
          <strong>Level {profile.level}</strong> · {profile.title}
        </p>
      )}
      {words && (
        <section>
          <h3>Word achievements</h3>
          <ul className="letter-counts">
            {achievementThresholds.map((threshold) => (
              <li key={threshold}>
                <strong>{threshold}+</strong> {words[threshold] ?? 0}
              </li>
            ))}
          </ul>
        </section>
      )}
    </ModalDialog>
  );
}

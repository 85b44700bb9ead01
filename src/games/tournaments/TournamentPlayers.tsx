/*
 * Lists the participants of a tournament with their state and, while registration lasts, the
 * organiser's controls for teams and removal. Team names being typed are held here; a change is
 * handed to `onChange`, and the roster shown comes from the tournament the parent passes in.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { TextInput } from '@/app/ui/TextInput';
import { GameRow, GameRows } from '../table/GameRow';
import type { GameTournament, TournamentParticipant } from './api';
import { asWords, emailText } from './progress';

/**
 * The buttons send either a `team` or `remove`, not both; a null team means that the player has
 * none.
 */
type PlayerChange = { id: number; team?: string | null; remove?: true };

type Props = { tournament: GameTournament; busy: boolean; onChange: (change: PlayerChange) => void };

/** Who was invited and who has accepted; the organiser forms teams and takes people off again. */
export function TournamentPlayers({ tournament, busy, onChange }: Props) {
  // Drafts of team names by user id. A player without a draft shows the team from the roster.
  const [teams, setTeams] = useState<Record<number, string>>({});
  const { participants, phase, settings, can_manage } = tournament;
  // Once registration is over the rows lose their buttons and only tell the state.
  const mayChange = can_manage && phase === 'registration';

  // `filter(Boolean)` drops what doesn't apply, so no stray dots remain: "accepted · Online now ·
  // Team A" for one player, plain "accepted" for another who is offline and has no team.
  const stateOf = ({ status, online, team }: TournamentParticipant) =>
    [asWords(status), online && 'Online now', team && `Team ${team}`].filter(Boolean).join(' · ');

  return (
    <GameRows>
      {participants.map((player) => {
        const { user_id: id, name, status, team } = player;
        // `??` keeps an emptied draft empty; with `||` the old name would jump back into the field
        // while it is being cleared. Assigning a blank draft sends the saved team again, or null
        // if there is none.
        const typed = teams[id] ?? team ?? '';
        return (
          <GameRow
            key={id}
            title={name}
            detail={
              <>
                {stateOf(player)}
                {can_manage && status === 'invited' && player.email_status && ` · ${emailText(player)}`}
              </>
            }
            actions={
              mayChange && (
                <>
                  {settings.format === 'doubles' && (
                    <>
                      <TextInput
                        aria-label={`Team name of ${name}`}
                        placeholder="Team name"
                        maxLength={40}
                        value={typed}
                        onChange={({ target }) => setTeams({ ...teams, [id]: target.value })}
                      />
                      <Button
                        size="sm"
                        disabled={busy}
                        onClick={() => onChange({ id, team: typed.trim() || team || null })}
                      >
                        Assign team
                      </Button>
                    </>
                  )}
                  <Button size="sm" disabled={busy} onClick={() => onChange({ id, remove: true })}>
                    Remove from roster
                  </Button>
                </>
              )
            }
          />
        );
      })}
    </GameRows>
  );
}

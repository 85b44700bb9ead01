/*
 * Lists people who can be selected or challenged, either in groups or, for search results, as one
 * plain list. The component holds no state: the selected ids come in from the caller, and ticking
 * a box only reports the id through onToggle. What the rows need is passed on to them unchanged.
 */
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import type { ScrabbleOnlinePlayer } from '../api';
import { playerGroups } from '../lobby/players';
import { placeOf } from './ScrabbleLeaderboard';
import { ScrabblePhoto } from './ScrabblePhoto';
import './ScrabbleRoster.css';

type Props = {
  players: readonly ScrabbleOnlinePlayer[];
  selected: readonly number[];
  busy: boolean;
  /** People who were searched for and may be anywhere. */
  offline?: boolean;
  view?: 'list' | 'grid';
  onToggle: (id: number) => void;
  onChallenge?: (player: ScrabbleOnlinePlayer) => void;
};

/**
 * What is left in row is selected, busy, onToggle and onChallenge. The list uses players and view
 * itself, and offline goes to both.
 */
export function ScrabbleRoster({ players, offline = false, view = 'list', ...row }: Props) {
  if (players.length === 0) {
    return (
      <p>
        {offline
          ? 'No matching offline users.'
          : 'No players online now. Keep this lobby open and the list will update.'}
      </p>
    );
  }
  const list = (people: readonly ScrabbleOnlinePlayer[]) => (
    <ul className="scrabble-roster" data-view={view}>
      {people.map((player) => (
        <Player key={player.id} player={player} offline={offline} {...row} />
      ))}
    </ul>
  );
  // Offline results are not grouped, so they appear in the order given.
  if (offline) return list(players);
  // The order of playerGroups sets the order of the sections. A player is shown only if their
  // group is one of its values, and a group without members gets no heading.
  return playerGroups.map(({ value, heading }) => {
    const members = players.filter(({ group }) => group === value);
    return (
      members.length > 0 && (
        <section key={value}>
          <h3>
            {heading} <small>{members.length}</small>
          </h3>
          {list(members)}
        </section>
      )
    );
  });
}

type RowProps = Omit<Props, 'players' | 'view'> & { player: ScrabbleOnlinePlayer };

/**
 * One row. Without onChallenge there is no button, and busy blocks only the button, so the box can
 * still be ticked.
 */
function Player({ player, selected, busy, offline, onToggle, onChallenge }: RowProps) {
  const { id, name, level = 1, high_score = 0 } = player;
  // Level and best score are left out for people who are offline, as is the online mark beside the
  // photo.
  const line = offline ? placeOf(player) : `${placeOf(player)} · Lv ${level} · Best ${high_score} pts`;
  return (
    <li>
      <Checkbox
        label={
          <span className="scrabble-roster__person">
            {!offline && <i aria-hidden="true" />}
            <ScrabblePhoto id={id} name={name} />
            <span>
              <strong>{name}</strong>
              <small>{line}</small>
            </span>
          </span>
        }
        value={selected.includes(id)}
        onChange={() => onToggle(id)}
      />
      {onChallenge && (
        <Button size="sm" disabled={busy} onClick={() => onChallenge(player)}>
          Challenge
        </Button>
      )}
    </li>
  );
}

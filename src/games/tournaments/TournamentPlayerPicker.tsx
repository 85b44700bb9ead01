/*
 * Lets an organiser search for eligible players, collect them over several pages and invite them
 * together. The filters and the page number feed one request, whose answer fills the list and the
 * page controls. The choice is held apart from that answer, so it outlives a new search. Those
 * already in the tournament are taken out of it on each render, and what is left goes to `onAdd`.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { type Candidate, findCandidates, type GameTournament } from './api';
import { ChosenPlayers } from './ChosenPlayers';

const schoolLevels = [
  { value: 'all', label: 'All · JHS and SHS' },
  { value: 'jhs', label: 'JHS · Grades 7–10' },
  { value: 'shs', label: 'SHS · Grades 11–12' },
] as const;
/**
 * The choice field works with text, so the sizes are kept as strings, as `perPage` is.
 */
const pageSizes = [10, 25, 50, 100].map((size) => ({ value: String(size), label: String(size) }));

type Props = {
  base: string;
  tournament: GameTournament;
  busy: boolean;
  /** Answers whether the invitations were sent. */
  onAdd: (players: { id: number }[]) => Promise<boolean>;
};

export function TournamentPlayerPicker({ base, tournament, busy, onAdd }: Props) {
  const [search, setSearch] = useState('');
  const [level, setLevel] = useState<'all' | 'jhs' | 'shs'>('all');
  const [perPage, setPerPage] = useState('25');
  const [page, setPage] = useState(1);
  // Whole candidates rather than ids, because a chosen player need not be on the page that is
  // loaded now.
  const [chosen, setChosen] = useState<readonly Candidate[]>([]);
  const [notice, setNotice] = useState('');
  // Trimmed first, so that spaces around a name don't make another search of it. The request and
  // the "for this search" text both use this value, not what stands in the field.
  const q = useSettled(search.trim());
  const { scope_type, section_id, grade_level_id, settings, participants } = tournament;
  // What the tournament itself says about who may be invited. Its values are spread into the list
  // below because this object is a new one on each render, while the values stay equal as long as
  // the tournament does.
  const asked = { scope_type, section_id, grade_level_id, eligibility: settings.eligibility };
  const { data, error, loading } = useLoad(
    (signal) => findCandidates(base, { ...asked, q, school_level: level, page, per_page: perPage }, signal),
    [q, level, page, perPage, ...Object.values(asked)],
  );

  // Anyone on the roster counts, whatever their status, so someone who was invited and hasn't
  // answered can't be picked again.
  const entered = new Set(participants.map(({ user_id }) => Number(user_id)));
  // Worked out from the roster instead of being stored: when the tournament comes back with the
  // new players on it, they drop out of the selection by themselves.
  const selected = chosen.filter(({ id }) => !entered.has(Number(id)));
  const { players = [], total = 0, last_page = 1 } = data ?? {};
  // The page the answer speaks of, which need not be the one just asked for. The range is built
  // from it, so that the numbers fit the players on screen.
  const shown = data?.page ?? 1;
  // With 25 per page and 60 players, page 2 begins at (2 - 1) * 25 + 1 = 26 and ends at 50; page 3
  // begins at 51 and ends at 60, as `Math.min` holds it to the total.
  const first = (shown - 1) * (data?.per_page ?? 0) + 1;
  // An empty list has its own text, since the sum above would give it a first player 1.
  const range =
    total > 0
      ? `${first}–${Math.min(shown * (data?.per_page ?? 0), total)} of ${total} players · Page ${shown} of ${last_page}`
      : `0 players · Page ${shown} of ${last_page}`;

  /** Another list begins on its first page. */
  const filtering =
    <Value,>(set: (value: Value) => void) =>
    (value: Value) => {
      // A page number left from a longer list could lie past the end of the new one. Both setters
      // run in the same event, so no request goes out for the new filter with the old page.
      set(value);
      setPage(1);
    };

  // When `onAdd` answers false the selection stays as it is, ready for another try. Ids alone are
  // sent, though the selection holds whole candidates.
  async function add() {
    const count = selected.length;
    if (!(await onAdd(selected.map(({ id }) => ({ id }))))) return;
    setChosen([]);
    setNotice(`${count} player${count === 1 ? '' : 's'} invited. They must accept before playing.`);
  }

  return (
    <section className="tournament-picker">
      <h4>Add players</h4>
      <p>
        Select from eligible players below, or search by first and last name. Your selections stay selected
        when you search, filter, or change pages.
      </p>
      <div className="tournament-form">
        <TextField
          label="Search players"
          placeholder="Type a player’s name…"
          value={search}
          onChange={filtering(setSearch)}
        />
        <ChoiceField
          label="School level"
          choices={schoolLevels}
          value={level}
          onChange={filtering(setLevel)}
        />
        <ChoiceField
          label="Players per page"
          choices={pageSizes}
          value={perPage}
          onChange={filtering(setPerPage)}
        />
      </div>
      {error && <Notice tone="danger">{error}</Notice>}
      {loading && !data && <p>Loading eligible players…</p>}
      {data && players.length === 0 && <p>No eligible players found{q && ' for this search'}.</p>}
      <ul className="tournament-picker__players">
        {players.map((player) => {
          const { id, name, participant_role } = player;
          // Someone already entered is shown ticked and locked, so the box can't take them off the
          // roster.
          const isEntered = entered.has(Number(id));
          return (
            <li key={id}>
              <Checkbox
                label={`${name} · ${participant_role ?? 'Player'}${isEntered ? ' · Already in tournament' : ''}`}
                value={isEntered || selected.some((other) => other.id === id)}
                disabled={isEntered}
                onChange={(isChosen) => {
                  // The player is taken out first and then put back if ticked, so nobody can be in
                  // the selection twice.
                  const others = selected.filter((other) => other.id !== id);
                  setChosen(isChosen ? [...others, player] : others);
                }}
              />
            </li>
          );
        })}
      </ul>
      <div className="game-setup__buttons">
        <Button size="sm" disabled={loading || page <= 1} onClick={() => setPage(page - 1)}>
          Previous
        </Button>
        <span>{range}</span>
        <Button size="sm" disabled={loading || page >= last_page} onClick={() => setPage(page + 1)}>
          Next
        </Button>
      </div>
      <ChosenPlayers
        chosen={selected}
        page={players.filter(({ id }) => !entered.has(Number(id)))}
        onChange={setChosen}
      />
      <Button variant="primary" disabled={busy || selected.length === 0} onClick={() => void add()}>
        Add selected to tournament ({selected.length})
      </Button>
      {notice && <Notice tone="success">{notice}</Notice>}
      <p className="tournament-form__note">
        Eligibility follows this tournament’s scope and student/teacher setting. JHS/SHS uses student
        enrollments and teacher assignments or teaching pools. Adding sends invitations; it does not accept on
        a player’s behalf.
      </p>
    </section>
  );
}

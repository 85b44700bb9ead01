/*
 * Gives two rosters that select into one shared list, `invitees`, so a tick in either is seen
 * wherever that list is read. Online players are already in the store and are narrowed here by
 * `playerFilter`, which is kept there as well. Offline players are requested by search text, which
 * is local to its component and lost when that unmounts. Both rosters change the selection through
 * `useToggle`.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SearchBox } from '@/app/ui/SearchBox';
import { readScrabble, type ScrabbleOnlinePlayer } from '../api';
import { ScrabbleRoster } from '../info/ScrabbleRoster';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { filteredPlayers, playerGroups, type ScrabblePlayerFilter } from './players';

/**
 * Longer text is cut to this many characters in both search boxes, not refused.
 */
const longestSearch = 60;
const groups = [{ value: '', label: 'All groups' }, ...playerGroups];
/**
 * Zero is falsy and so gets the label 'Any level', while 5 becomes 'Level 5+'. The values are text
 * for the field and go back through `Number` before they are stored.
 */
const levels = [0, 5, 10, 15, 20, 50, 100].map((level) => ({
  value: String(level),
  label: level ? `Level ${level}+` : 'Any level',
}));
const scores = [0, 50, 100, 200, 300, 400].map((score) => ({
  value: String(score),
  label: score ? `${score}+ pts` : 'Any score',
}));
const sorts = [
  { value: 'recommended', label: 'Recommended' },
  { value: 'level', label: 'Highest level' },
  { value: 'score', label: 'Highest score' },
  { value: 'name', label: 'Name' },
] as const;

/**
 * Returns a handler that adds an id, or removes it if it is already chosen, so the list gets no
 * duplicates from here. It sets no upper limit on the selection.
 */
function useToggle(): (id: number) => void {
  const scrabble = useScrabble();
  return (id) => {
    // Read at the click and not from the last render, so two quick toggles both count.
    const { invitees } = scrabble.get();
    const isChosen = invitees.includes(id);
    scrabble.set({ invitees: isChosen ? invitees.filter((other) => other !== id) : [...invitees, id] });
  };
}

/**
 * The invite dialog leaves out `onChallenge` and `view`, as it just selects players. The players
 * card passes both to the online roster.
 */
type Props = {
  searchLabel: string;
  view?: 'list' | 'grid';
  onChallenge?: (player: ScrabbleOnlinePlayer) => void;
};

/** Who is here now, to be chosen. */
export function OnlinePlayers({ searchLabel, view, onChallenge }: Props) {
  const scrabble = useScrabble();
  const online = useScrabbleState(({ lobby }) => lobby.lobby.online);
  const filter = useScrabbleState((state) => state.playerFilter);
  const choices = useScrabbleState((state) => state.choices);
  const invitees = useScrabbleState((state) => state.invitees);
  const busy = useScrabbleState((state) => state.busy);
  const toggle = useToggle();
  // Copies the other filters, so that changing one does not reset the rest.
  const change = (part: Partial<ScrabblePlayerFilter>) =>
    scrabble.set({ playerFilter: { ...filter, ...part } });
  // The full list stays untouched, which lets the line below compare the number shown with the
  // number online.
  const shown = filteredPlayers(online, filter);
  return (
    <>
      <SearchBox
        label={searchLabel}
        value={choices.search}
        onChange={(text) => scrabble.set({ choices: { ...choices, search: text.slice(0, longestSearch) } })}
      />
      <div className="game-filters">
        <ChoiceField
          label="Group"
          choices={groups}
          value={filter.group}
          onChange={(group) => change({ group })}
        />
        <ChoiceField
          label="Minimum level"
          choices={levels}
          value={String(filter.level)}
          onChange={(level) => change({ level: Number(level) })}
        />
        <ChoiceField
          label="Best game"
          choices={scores}
          value={String(filter.score)}
          onChange={(score) => change({ score: Number(score) })}
        />
        <ChoiceField label="Sort" choices={sorts} value={filter.sort} onChange={(sort) => change({ sort })} />
      </div>
      <p>
        Showing {shown.length} of {online.length} online players
      </p>
      <ScrabbleRoster
        players={shown}
        selected={invitees}
        busy={busy}
        view={view}
        onToggle={toggle}
        onChallenge={onChallenge}
      />
    </>
  );
}

/** Anyone of the school, by name. */
export function OfflinePlayers({ searchLabel, onChallenge }: Omit<Props, 'view'>) {
  const [text, setText] = useState('');
  // Trimming comes first, so a space typed at the end does not make a new search.
  const search = useSettled(text.trim());
  const invitees = useScrabbleState((state) => state.invitees);
  const busy = useScrabbleState((state) => state.busy);
  const toggle = useToggle();
  // Short text sends no request. The flag is tested again when rendering, so shortening the text
  // hides the roster even if `data` still holds a result.
  const isLongEnough = search.length >= 2;
  // The signal goes to the request so that a search can be aborted, and a change of `search`
  // starts the next one.
  const { data } = useLoad(
    (signal) => readScrabble<ScrabbleOnlinePlayer[]>('players', { signal, params: { q: search } }),
    [search],
    { enabled: isLongEnough },
  );
  return (
    <>
      <SearchBox
        label={searchLabel}
        value={text}
        onChange={(typed) => setText(typed.slice(0, longestSearch))}
      />
      {isLongEnough && data && (
        <ScrabbleRoster
          players={data}
          selected={invitees}
          busy={busy}
          offline
          onToggle={toggle}
          onChallenge={onChallenge}
        />
      )}
    </>
  );
}

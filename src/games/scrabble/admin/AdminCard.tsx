/*
 * The card shows one of three administration panels and mounts only the chosen one. Games and the
 * dictionary key load their own data and do so again when `round` goes up; tournaments are read
 * from the lobby in the shared store. Changes to the key run through the store's `write`, and its
 * `busy` state blocks the buttons meanwhile.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Field } from '@/app/ui/Field';
import { Notice } from '@/app/ui/Notice';
import { PasswordInput } from '@/app/ui/PasswordInput';
import { Tabs } from '@/app/ui/Tabs';
import { GameRow, GameRows } from '../../table/GameRow';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { useSeason } from '../season/useSeason';
import { AdminGames } from './AdminGames';
import { hasDictionaryKey, saveDictionaryKey } from './api';

/**
 * `as const` keeps the keys as literal types, from which the state below takes its type: a
 * mistyped tab won't compile.
 */
const tabs = [
  { key: 'games', label: 'Games' },
  { key: 'tournaments', label: 'Tournaments' },
  { key: 'dictionary', label: 'Dictionary' },
] as const;

export function AdminCard() {
  const [tab, setTab] = useState<(typeof tabs)[number]['key']>('games');
  // The number itself means nothing. It is a dependency of the panels' loads, so a new value makes
  // them ask again.
  const [round, setRound] = useState(0);
  return (
    <Card
      eyebrow="GAME ADMINISTRATION"
      title="Manage Scrabble"
      actions={
        <Button size="sm" onClick={() => setRound(round + 1)}>
          Refresh
        </Button>
      }
    >
      <Tabs label="Scrabble administration" items={tabs} value={tab} onChange={setTab} />
      {tab === 'games' && <AdminGames round={round} />}
      {tab === 'tournaments' && <AdminTournaments />}
      {tab === 'dictionary' && <DictionaryKey round={round} />}
    </Card>
  );
}

function AdminTournaments() {
  const tournaments = useScrabbleState(({ lobby }) => lobby.tournaments.tournaments);
  const busy = useScrabbleState((state) => state.busy);
  // The season hook brings its dialogs along, and they must be rendered here for `open` and
  // `remove` to have somewhere to show them.
  const { open, remove, dialogs } = useSeason();
  return (
    <section>
      <h3>Tournaments</h3>
      <GameRows empty="No tournaments have been scheduled.">
        {tournaments.map((tournament) => (
          <GameRow
            key={tournament.id}
            title={tournament.name}
            detail={`${tournament.scope_type} · ${tournament.status}`}
            actions={
              <>
                <Button size="sm" disabled={busy} onClick={() => void open(tournament.id)}>
                  View
                </Button>
                <Button size="sm" disabled={busy} onClick={() => void remove(tournament)}>
                  Delete tournament
                </Button>
              </>
            }
          />
        ))}
      </GameRows>
      {dialogs}
    </section>
  );
}

function DictionaryKey({ round }: { round: number }) {
  const scrabble = useScrabble();
  const busy = useScrabbleState((state) => state.busy);
  // The answer serves only as a yes or no for the placeholder. The field starts empty even when a
  // key is set.
  const status = useLoad(hasDictionaryKey, [round]);
  const [typed, setTyped] = useState('');
  // Spaces around a pasted key are dropped, and a field with nothing but spaces counts as empty.
  const key = typed.trim();
  return (
    <form
      className="game-setup"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        void scrabble.write(async () => {
          if (!key) return;
          // The reply goes straight into the loaded status, so the placeholder changes without
          // another request. If saving throws, the lines after it don't run, and the typed key
          // stays for another try.
          status.setData(await saveDictionaryKey(key));
          setTyped('');
          scrabble.set({ notice: 'OpenAI dictionary key updated securely.' });
        });
      }}
    >
      {status.error && <Notice tone="danger">{status.error}</Notice>}
      <Field label="OpenAI dictionary API key">
        {(id) => (
          <PasswordInput
            id={id}
            autoComplete="new-password"
            placeholder={status.data ? 'Configured · enter a replacement' : 'Enter project API key'}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
        )}
      </Field>
      <Button type="submit" disabled={busy || !key}>
        Save encrypted key
      </Button>
      <p>
        The key is encrypted on the server and is never returned to this screen. AI and web results are saved
        for reuse.
      </p>
    </form>
  );
}

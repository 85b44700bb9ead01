/*
 * Lists a game's two-player matches and lets the viewer create, join, start or open one. The list
 * is polled, and each change goes through `write`, which sends and then reloads, so rows and
 * buttons follow the server's answer and not a local guess. `offersOf` decides the buttons of a
 * match: an offer with a `step` is sent to the server, one without it opens the game.
 */
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { GameRow, GameRows } from '../GameRow';
import type { BoardKind } from '../types';
import { usePolled } from '../usePolled';
import { changeEarlierMatch, createEarlierMatch, type EarlierMatch, listEarlierMatches } from './api';
import '../gameSetup.css';

type Props = {
  kind: BoardKind;
  userId: number;
  /** What the game needs beside the name. */
  settings?: object;
  onOpen: (game: number) => void;
  /** Says how such a match goes. */
  children: string;
};

/** Matches for a title between two players; in sight only while there are any. */
export function EarlierMatches({ kind, userId, settings, onOpen, children }: Props) {
  const { data, reload } = usePolled((signal) => listEarlierMatches(kind, signal), [kind], { every: 12_000 });
  const { busy, outcome, run } = useOperation();
  const [typed, setTyped] = useState('');
  const name = typed.trim();
  // Stands below the hooks, which have to run on every render. The form goes with the card, so
  // nothing can be created here while the list is empty.
  if (!data || data.length === 0) return null;

  // A send that fails skips the reload. The key names the operation for `run`; while one is busy,
  // the buttons are disabled.
  const write = (key: string, send: () => Promise<unknown>) =>
    void run(key, async () => {
      await send();
      await reload();
    });
  return (
    <Card title="Earlier two-player matches" className="game-setup">
      <p>{children}</p>
      {outcome && <Notice tone="danger">{outcome.text}</Notice>}
      <form
        className="game-setup__join"
        onSubmit={(event) => {
          event.preventDefault();
          // `name` belongs to this render, so emptying the field first doesn't change what is
          // sent; a failed send doesn't bring the text back.
          setTyped('');
          write('create', () => createEarlierMatch(kind, name, settings));
        }}
      >
        <TextField
          label="Tournament name"
          placeholder="Tournament name"
          maxLength={100}
          value={typed}
          onChange={setTyped}
        />
        <Button type="submit" disabled={busy !== null || name.length < 3}>
          Create tournament
        </Button>
      </form>
      <GameRows>
        {data.map((match) => (
          <GameRow
            key={match.id}
            title={match.name}
            detail={standingOf(match)}
            actions={offersOf(match, userId).map(({ label, step }) => (
              <Button
                key={label}
                size="sm"
                disabled={busy !== null}
                onClick={() =>
                  step
                    ? write(`${step} ${match.id}`, () => changeEarlierMatch(kind, match.id, step))
                    : onOpen(Number(match.game_id))
                }
              >
                {label}
              </Button>
            ))}
          />
        ))}
      </GameRows>
    </Card>
  );
}

function standingOf({ status, challenger_id, champion_id }: EarlierMatch): string {
  const champion = champion_id ? ` · Champion #${champion_id}` : '';
  // The host counts from the start: 1/2 without a challenger, 2/2 with one.
  return `${status} · ${challenger_id ? 2 : 1}/2 registered${champion}`;
}

type Offer = { label: string; step?: 'registration' | 'start' };

/** What this player can do about a match. */
export function offersOf(match: EarlierMatch, userId: number): Offer[] {
  const { status, host_id, challenger_id, game_id } = match;
  const isHost = Number(host_id) === Number(userId);
  // Ids are compared as numbers, so one that arrives as text matches too. Number(null) is 0, hence
  // the check for null before it.
  const isPlayer = isHost || (challenger_id !== null && Number(challenger_id) === Number(userId));
  const offers: Offer[] = [];
  if (status === 'registration' && !isHost && !challenger_id) {
    offers.push({ label: 'Register', step: 'registration' });
  }
  if (status === 'registration' && isHost && challenger_id) {
    offers.push({ label: 'Start match', step: 'start' });
  }
  // Hangs on the game and not on the status, so its two players can open it whatever the status
  // says.
  if (game_id && isPlayer) offers.push({ label: 'Open match' });
  return offers;
}

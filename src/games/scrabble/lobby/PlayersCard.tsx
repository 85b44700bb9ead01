/*
 * Shows whom a player can challenge or invite, and turns a selection into a private room. Ticks in
 * the two rosters change `invitees` in the store, which `BulkInvite` reads to appear above them. A
 * challenge to one player takes another path and goes into `challenged` without touching the
 * selection. The choice between list and grid is kept in local storage, so it lasts beyond this
 * visit.
 */
import { useState } from 'react';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceButtons } from '@/app/ui/ChoiceButtons';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { type RoomClock, type RoomFormat, rankedLevel, roomClocks, roomFormats, seatsOf } from './formats';
import { OfflinePlayers, OnlinePlayers } from './PlayerChoice';
import { createScrabbleRoom } from './rooms';

const viewKey = 'nimbra:scrabble:online-view';
const views = [
  { value: 'list', label: 'List' },
  { value: 'grid', label: 'Grid' },
] as const;
const shortFormats = roomFormats.map(({ value, short }) => ({ value, label: short }));
/**
 * The classic clock's value is falsy, so this field uses 'classic' for it. The invite button turns
 * that back before the room is created.
 */
const shortClocks = roomClocks.map(({ value, short }) => ({ value: value || 'classic', label: short }));

export function PlayersCard() {
  const scrabble = useScrabble();
  const count = useScrabbleState(({ lobby }) => lobby.lobby.online.length);
  // Anything but a stored 'grid' means the list, so a missing or unknown value cannot reach the
  // roster.
  const [view, setView] = useState<'list' | 'grid'>(
    readStorageSafely(pageStorage('local'), viewKey) === 'grid' ? 'grid' : 'list',
  );
  // The state changes the page now, and the stored value serves the next time the card is mounted.
  const show = (next: 'list' | 'grid') => {
    setView(next);
    writeStorageSafely(pageStorage('local'), viewKey, next);
  };
  // Spread into both rosters, so they share one handler. Its parameter type is taken from
  // `scrabble.set` and follows the store.
  const challenge = {
    onChallenge: (challenged: Parameters<typeof scrabble.set>[0]['challenged']) =>
      scrabble.set({ challenged }),
  };
  return (
    <Card
      eyebrow="LIVE SCHOOL LOBBY"
      title={
        <>
          Players online <Badge>{count}</Badge>
        </>
      }
      aside={<Badge tone="success">● Live</Badge>}
      actions={<ChoiceButtons label="Online player view" choices={views} value={view} onChange={show} />}
    >
      <p>
        Classmates in your section appear first, followed by your grade, shared teachers, other teachers, and
        the school.
      </p>
      <BulkInvite />
      <OnlinePlayers searchLabel="Find an online player" view={view} {...challenge} />
      <details>
        <summary>Invite someone who is offline</summary>
        <OfflinePlayers searchLabel="Search Tavrel name or username" {...challenge} />
      </details>
    </Card>
  );
}

/** For the people who are ticked below. */
function BulkInvite() {
  const scrabble = useScrabble();
  const invitees = useScrabbleState((state) => state.invitees);
  const busy = useScrabbleState((state) => state.busy);
  const level = useScrabbleState(({ lobby }) => lobby.stats?.my_profile?.level ?? 1);
  const [format, setFormat] = useState<RoomFormat>('2');
  const [clock, setClock] = useState('3');
  // This comes after the hooks because React needs them in the same order on each render. The
  // chosen format and clock also survive an emptied selection, since the component stays mounted.
  if (invitees.length === 0) return null;
  const ranked = clock === 'ranked';
  // 'ranked' is an extra value of this field, not a `RoomClock`. The button sends it as clock '1'
  // with `ranked` set.
  const clocks =
    level >= rankedLevel ? [...shortClocks, { value: 'ranked', label: 'Ranked · 1 min' }] : shortClocks;
  // One seat is taken off for the player who invites: format '3' has three seats, so two invitees
  // fit and three do not. Fewer than the free seats are allowed. A ranked room also needs format
  // '2' and exactly one invitee, so choosing ranked with '3' disables the button.
  const fits =
    invitees.length <= seatsOf(format) - 1 && (!ranked || (format === '2' && invitees.length === 1));
  return (
    <div className="game-setup">
      <strong>{invitees.length} selected</strong>
      <p>Invite up to three players into one private room.</p>
      <ChoiceField label="Invitation format" choices={shortFormats} value={format} onChange={setFormat} />
      <ChoiceField label="Invitation game mode" choices={clocks} value={clock} onChange={setClock} />
      <Button
        variant="primary"
        disabled={busy || !fits}
        onClick={() =>
          void createScrabbleRoom(scrabble, {
            format,
            clock: ranked ? '1' : clock === 'classic' ? '' : (clock as RoomClock),
            invitees,
            listed: false,
            ranked,
          })
        }
      >
        Invite selected
      </Button>
    </div>
  );
}

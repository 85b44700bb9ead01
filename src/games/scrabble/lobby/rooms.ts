/*
 * Creates, joins, fills and starts rooms on the server, lets the host step out of one, and sets up
 * practice games on the spot. What changes a room runs inside `scrabble.write` and puts the
 * answered match into the store by `open` or `update`. Where the lobby is refreshed afterwards,
 * nobody waits for it.
 */
import { nowIso } from '@/app/dates/clock';
import { describeRequestError } from '@/app/http/reply';
import { newUuid } from '@/app/uuid';
import { scrabbleBotLevels } from '../../rules/scrabble/bots';
import { newScrabblePractice } from '../../rules/scrabble/practice';
import type { ScrabbleMatch } from '../../rules/scrabble/types';
import { getScrabbleMatch, type ScrabbleGhostPlayer, writeScrabble } from '../api';
import { closeScrabbleGame } from '../closeGame';
import { refreshScrabbleLobby } from '../lobbyData';
import type { Scrabble } from '../scrabbleStore';
import { isPractice } from '../state';
import { type RoomClock, type RoomFormat, seatsOf } from './formats';

export type RoomPlan = {
  format: RoomFormat;
  clock: RoomClock | '1';
  invitees?: number[];
  listed?: boolean;
  ranked?: boolean;
};

export async function createScrabbleRoom(scrabble: Scrabble, plan: RoomPlan): Promise<boolean> {
  // Without invitees a room is listed, with them it isn't, unless the plan says otherwise.
  const { format, clock, invitees = [], listed = invitees.length === 0, ranked = false } = plan;
  const players = seatsOf(format);
  // One seat is the host's own: with four seats, three invitees pass and a fourth stops everything
  // before a request is sent.
  if (invitees.length > players - 1) {
    scrabble.set({ error: 'Select no more classmates than open seats.' });
    return false;
  }
  return scrabble.write(async () => {
    // An empty clock is sent as null, '1' as the number 1.
    const room = await writeScrabble<ScrabbleMatch>('', {
      players,
      play_mode: format === 'team' ? 'team' : 'individual',
      turn_minutes: clock ? Number(clock) : null,
      listed,
      game_type: ranked ? 'ranked' : 'classic',
    });
    // Opened before the invitations go out, so the host is in the room even if they fail.
    scrabble.open(room);
    if (invitees.length > 0) await inviteAfterwards(scrabble, room.id, invitees);
    else {
      scrabble.set({ notice: 'Your room is listed in the school lobby until it fills or you close it.' });
    }
    void refreshScrabbleLobby(scrabble);
  });
}

/** The room is there, whatever becomes of its invitations. */
async function inviteAfterwards(scrabble: Scrabble, room: number, user_ids: number[]): Promise<void> {
  // A failure is caught here, or it would reach `scrabble.write` as if no room had been created.
  // The chosen invitees are cleared only on success.
  try {
    await writeScrabble(`${room}/invitations`, { user_ids });
    scrabble.set({ invitees: [], notice: `${user_ids.length} challenge sent.` });
  } catch (failure) {
    scrabble.set({ error: `Game created, but invitations were not sent: ${describeRequestError(failure)}` });
  }
}

export const joinScrabbleRoom = (scrabble: Scrabble, code: string): Promise<boolean> =>
  scrabble.write(async () => {
    scrabble.open(await writeScrabble<ScrabbleMatch>('join', { code }));
    scrabble.set({ invitees: [] });
    void refreshScrabbleLobby(scrabble);
  });

export const inviteToScrabbleRoom = (scrabble: Scrabble, room: number): Promise<boolean> =>
  scrabble.write(async () => {
    // Read once before the request, so the notice counts those who were sent, even if the choice
    // changes meanwhile.
    const { invitees } = scrabble.get();
    await writeScrabble(`${room}/invitations`, { user_ids: invitees });
    scrabble.set({ invitees: [], notice: `${invitees.length} challenge sent.` });
    // The invitations are out by now, so a failed reading mustn't fail the whole step; the room
    // just stays as it was.
    const news = await getScrabbleMatch(room).catch(() => null);
    if (news) scrabble.update(news);
  });

export const startScrabbleRoomEarly = (scrabble: Scrabble, room: number): Promise<boolean> =>
  scrabble.write(async () => {
    const game = await writeScrabble<ScrabbleMatch>(`${room}/start`);
    scrabble.update(game);
    scrabble.set({ notice: `Game started with ${game.players.length} players.` });
    void refreshScrabbleLobby(scrabble);
  });

/** The host looks around in the lobby; the room and the seat stay. */
export async function keepRoomOpen(scrabble: Scrabble): Promise<void> {
  // Taken before the close empties `game` in the store, since the notice still needs its code.
  const { game } = scrabble.get();
  if (!game || isPractice(game)) return;
  // Whoever isn't at the board is called when the room fills.
  const closed = closeScrabbleGame(scrabble);
  // Set while the close is still under way, so the host needn't wait for the server to read it.
  scrabble.set({
    section: 'play',
    notice: game.listed
      ? `Room ${game.code} remains listed. The game will start automatically when all seats are filled.`
      : `Challenge ${game.code} remains open for the invited players.`,
  });
  await closed;
}

export async function copyScrabbleRoomCode(scrabble: Scrabble, code: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(code);
    scrabble.set({ notice: `Room code ${code} copied.` });
  } catch {
    // Reached when the browser refuses or lacks the clipboard; the code is then shown for copying
    // by hand.
    scrabble.set({ notice: `Room code: ${code}` });
  }
}

const anyLevel = () =>
  scrabbleBotLevels[Math.floor(Math.random() * scrabbleBotLevels.length)]?.id ?? 'junior_high';

/** `random` levels are drawn for each bot by itself. */
export function startSoloPractice(
  scrabble: Scrabble,
  levels: readonly string[],
  ghost: ScrabbleGhostPlayer | null,
): void {
  // A ghost brings its own level and replaces `levels` altogether. Otherwise ['random',
  // 'junior_high'] draws the first and keeps the second.
  const drawn = ghost ? [ghost.bot_level] : levels.map((level) => (level === 'random' ? anyLevel() : level));
  const { firstName } = scrabble.get();
  scrabble.open(newScrabblePractice(newUuid(), nowIso(), firstName || 'You', drawn, ghost ? [ghost] : []));
  scrabble.set({ error: '', notice: '' });
}

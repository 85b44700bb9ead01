/*
 * Keeps the formats and clocks on offer as constant lists, derives their types from them, and
 * words the format and clock of an existing room.
 */
import { counted } from '@/app/ui/counted';

/** What a room can be, as its cards offer it. */

export const roomFormats = [
  { value: '2', label: '1 vs 1 · 2 players', short: '1 vs 1' },
  { value: '3', label: '3 players · individual', short: '3 players' },
  { value: '4', label: '4 players · individual', short: '4 players' },
  { value: 'team', label: '2 vs 2 · teams', short: '2 vs 2 teams' },
] as const;
/**
 * Follows the list: `as const` keeps the literal values, so a new entry there extends this type.
 */
export type RoomFormat = (typeof roomFormats)[number]['value'];

/**
 * 'team' is not a number and needs its own case. The other values are their seat counts, so '3'
 * gives 3.
 */
export const seatsOf = (format: RoomFormat) => (format === 'team' ? 4 : Number(format));

/**
 * The one-minute clock of ranked games is not offered here, and the callers pass it themselves.
 */
export const roomClocks = [
  { value: '3', label: 'Timed · 3 minutes per turn', short: 'Timed · 3 min' },
  { value: '2', label: 'Timed · 2 minutes per turn', short: 'Timed · 2 min' },
  { value: '5', label: 'Timed · 5 minutes per turn', short: 'Timed · 5 min' },
  { value: '', label: 'Classic · no clock', short: 'Classic · no clock' },
] as const;
export type RoomClock = (typeof roomClocks)[number]['value'];

export const rankedLevel = 15;

type Room = { play_mode: string; max_players: number; turn_minutes: number | null };

export function formatText(
  { play_mode, max_players }: Omit<Room, 'turn_minutes'>,
  many = 'player free for all',
): string {
  // Tested before the seats, or a team room with four would read as '4 player free for all'.
  if (play_mode === 'team') return '2 vs 2 teams';
  return max_players === 2 ? '1 vs 1' : `${max_players} ${many}`;
}

export const turnClockText = ({ turn_minutes }: Pick<Room, 'turn_minutes'>) =>
  turn_minutes ? `${counted(turn_minutes, 'minute')} per turn` : 'Classic · no turn timer';

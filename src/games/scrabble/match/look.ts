/*
 * Decides the colours of tiles and board from a player's level. styleLevel picks the level, and
 * boardColors looks up the materials for it and returns them as CSS custom properties, to be set
 * as the style of an element. Tile and board have separate materials and tiers, so they can change
 * at different levels.
 */
import type { CSSProperties } from 'react';
import { scrabbleBoardStyle, type scrabbleStyleNames } from '../../rules/scrabble/levels';
import { isPractice, mySeat, playerAt, type ScrabbleState } from '../state';

type Style = (typeof scrabbleStyleNames)[number];
type Material = { face: string; edge: string; ink: string; square: string; frame: string };

/** Tiles and boards become more precious with the level. */
const materials: Record<Style, Material> = {
  oak: { face: '#f3dfb3', edge: '#c59f5f', ink: '#2c2112', square: '#efe6d2', frame: '#8a6436' },
  marble: { face: '#f5f5f2', edge: '#b9bcc2', ink: '#23262d', square: '#eceef0', frame: '#6f7782' },
  walnut: { face: '#d9b088', edge: '#8d6240', ink: '#2a160a', square: '#e9dccb', frame: '#5b3a22' },
  slate: { face: '#cfd8dd', edge: '#7d8d96', ink: '#16232b', square: '#e2e8eb', frame: '#36454f' },
  rosewood: { face: '#efc4b4', edge: '#a5604d', ink: '#3a120b', square: '#f2e1da', frame: '#6e2a20' },
  ivory: { face: '#fffbe9', edge: '#d6c896', ink: '#3b3420', square: '#f7f2df', frame: '#a08b4f' },
  mahogany: { face: '#e6a98a', edge: '#8f4a30', ink: '#2f0f05', square: '#f0dcd0', frame: '#52200f' },
  obsidian: { face: '#4a4f5c', edge: '#20232b', ink: '#ffffff', square: '#dadde4', frame: '#15171d' },
};

/** Whose board it is decides, not who plays along. */
export function styleLevel({ game, lobby }: Pick<ScrabbleState, 'game' | 'lobby'>): number {
  // In an online match the profile of the player's own seat comes first, then the lobby's profile,
  // then 1. No game or a practice game skips the seat.
  const own = lobby.stats?.my_profile?.level;
  if (!game || isPractice(game)) return own ?? 1;
  return playerAt(game, mySeat(game))?.profile?.level ?? own ?? 1;
}

/** The same material comes again after eight steps, in a shade of its own. */
const shaded = (color: string, hue: number) =>
  hue === 0 ? color : `color-mix(in srgb, ${color} 88%, hsl(${hue % 360} 80% 55%))`;

export function boardColors(level: number): CSSProperties {
  const style = scrabbleBoardStyle(level);
  const [tile, board] = [materials[style.tile], materials[style.board]];
  // Tier 0 gives hue 0, which leaves the colour as it is. Tile tier 1 mixes in 12% of hue 37, and
  // tier 10 gives 370, which wraps to hue 10. The ink isn't shaded.
  return {
    '--tile-face': shaded(tile.face, style.tileTier * 37),
    '--tile-edge': shaded(tile.edge, style.tileTier * 37),
    '--tile-ink': tile.ink,
    '--board-square': shaded(board.square, style.boardTier * 41),
    '--board-frame': shaded(board.frame, style.boardTier * 41),
  };
}

import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { ArmyState, GameSummary } from '../generals/api';
import type { AskedLevel } from '../rules/generals/bot/levels';
import type { ArmyGame } from '../rules/generals/game';
import type { SeenPiece } from '../rules/generals/view';
import type { BoardGame, GamePlayer } from '../table/types';

type BattlePlayer = GamePlayer & {
  banner: string;
  /** Its ranks have other names. */
  faction: 'fictional' | null;
  bot: boolean;
};
type BattleState = ArmyState & {
  teams: boolean;
  eliminated: number[];
  /** The boards of all former moves follow from these two and the moves. */
  opening: SeenPiece[];
  fallen: ArmyGame['fallen'];
};
/** The place of a player in the list is the number of the army. */
export type BattleGame = BoardGame<BattleState, BattlePlayer>;

export type BattleForm = {
  format: 'three' | 'four' | 'allies';
  opponents: 'bots' | 'online' | 'terrorist';
  banner: string;
  bot_levels?: AskedLevel[];
};

const path = '/games/battle-generals';

export const listBattles = async (signal?: AbortSignal) =>
  unwrapResponseData<GameSummary[] | null>(await apiClient.get(path, { signal })) ?? [];
export const createBattle = async (form: BattleForm) =>
  unwrapResponseData<BattleGame>(await apiClient.post(path, form));
export const joinBattle = async (code: string, banner: string) =>
  unwrapResponseData<BattleGame>(await apiClient.post(`${path}/join`, { code, banner }));

import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { BoardKind } from '../types';

/** A tournament of two, from before the competitions of the whole school. */
export type EarlierMatch = {
  id: number;
  name: string;
  status: string;
  host_id: number;
  challenger_id: number | null;
  champion_id: number | null;
  game_id: number | null;
};

const pathOf = (kind: BoardKind) => `/games/${kind}/tournaments`;

export const listEarlierMatches = async (kind: BoardKind, signal?: AbortSignal) =>
  unwrapResponseData<EarlierMatch[] | null>(await apiClient.get(pathOf(kind), { signal })) ?? [];

/** `settings` are what the game needs beside the name. */
export const createEarlierMatch = (kind: BoardKind, name: string, settings?: object) =>
  apiClient.post(pathOf(kind), { name, ...settings });
export const changeEarlierMatch = (kind: BoardKind, id: number, step: 'registration' | 'start') =>
  apiClient.post(`${pathOf(kind)}/${id}/${step}`, {});

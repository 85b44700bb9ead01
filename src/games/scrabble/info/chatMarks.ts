/*
 * Remembers per channel, user and game the highest message id that was read, and counts the
 * messages after it. The mark lives in the browser's local storage, and reading and writing it go
 * through the same key.
 */
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import type { ScrabbleMessage } from '../../rules/scrabble/types';

/** How far someone has read in a chat. */
export const chatReadKey = (channel: 'players' | 'spectators', userId: number, gameId: number) =>
  `nimbra:scrabble:chat-read:${channel}:${userId}:${gameId}`;

type Message = Pick<ScrabbleMessage, 'id' | 'user_id'>;

/**
 * An empty list gives 0, and an id that is not a number counts as 0.
 */
export const lastMessageId = (messages: readonly Pick<Message, 'id'>[]): number =>
  messages.reduce((last, { id }) => Math.max(last, Number(id) || 0), 0);

/**
 * One's own messages never count as unread. Ids are turned into numbers on both sides, so '7' and
 * 7 are the same user.
 */
export const countUnreadMessages = (messages: readonly Message[], userId: number, lastReadId: number) =>
  messages.filter(({ id, user_id }) => Number(id) > lastReadId && Number(user_id) !== Number(userId)).length;

/**
 * No key, no stored mark or an unreadable one all mean 0, so everything counts as new.
 */
export const readChatMark = (key: string | null): number =>
  (key && Number(readStorageSafely(pageStorage('local'), key))) || 0;

export function markChatRead(key: string | null, messages: readonly Message[]): void {
  if (!key) return;
  // The mark never moves back: with 9 stored, a list that ends at 5 leaves it at 9.
  const read = Math.max(readChatMark(key), lastMessageId(messages));
  writeStorageSafely(pageStorage('local'), key, String(read));
}

/*
 * Counts the unread messages of a chat, for players and spectators alike. The read mark is stored
 * under a key made of channel, user and match, and a copy in state lets a render count against it.
 */
import { useEffect, useState } from 'react';
import type { ScrabbleGame, ScrabbleMessage } from '../../rules/scrabble/types';
import { chatReadKey, countUnreadMessages, markChatRead, readChatMark } from '../info/chatMarks';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { isPractice } from '../state';

/**
 * One shared list, so that a game without messages does not give the effect a new dependency in
 * each render.
 */
const none: ScrabbleMessage[] = [];

/** Messages of others that have come since the chat was last open; what is on the screen counts as read. */
export function useUnread(
  channel: 'players' | 'spectators',
  match: number | null,
  messages: readonly ScrabbleMessage[],
  isOpen: boolean,
): number {
  const { userId } = useScrabble().get();
  const key = match === null ? null : chatReadKey(channel, userId, match);
  const [mark, setMark] = useState(0);
  useEffect(() => {
    // Marking comes before reading back, so the state takes the new mark and the count stays right
    // when the chat closes.
    if (isOpen) markChatRead(key, messages);
    setMark(readChatMark(key));
  }, [key, messages, isOpen]);
  return isOpen ? 0 : countUnreadMessages(messages, userId, mark);
}

export function useUnreadPlayers(game: ScrabbleGame): number {
  const isOpen = useScrabbleState((state) => state.isChatting);
  const online = isPractice(game) ? null : game;
  return useUnread('players', online?.id ?? null, online?.messages ?? none, isOpen);
}

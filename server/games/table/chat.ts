/*
 * Keeps two separate chats for each match, one for its players and one for those who watch.
 * Requests to read or write go through `openChannel` first, which compares the channel asked for
 * with the viewer's seat. Sending answers with the fresh list, just as reading does.
 */
import { forbidden } from '../../core/errors.ts';
import { oneOf, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { isStranger } from './families.ts';
import { presentMatch, sideOf } from './matches.ts';
import type { Referee } from './referee.ts';

/**
 * Messages are deleted together with their match. The index serves the lookup by match and
 * channel.
 */
export const gameChatSchema = `
CREATE TABLE game_messages (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  match_id INTEGER NOT NULL REFERENCES game_matches(id) ON DELETE CASCADE,
  channel TEXT NOT NULL CHECK (channel IN ('players', 'spectators')),
  user_id INTEGER NOT NULL REFERENCES users(id),
  body TEXT NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX game_messages_by_match ON game_messages (match_id, channel);
`;

export type Channel = 'players' | 'spectators';
/**
 * The name is not kept with the message but read from the account each time.
 */
type Message = { id: number; user_id: number; name: string; body: string; created_at: string };

/**
 * The newest ones, in the order in which they were written. Among the spectators may be some who don't meet each other:
 * they don't read each other either.
 */
export function messagesOf({ db, viewer }: Call, match: number, channel: Channel): Message[] {
  // Sorted downwards so that the limit keeps the newest 100 and not the oldest, then turned round
  // for reading.
  return db
    .all<Message>(
      `SELECT m.id, m.user_id, u.spoken_name AS name, m.body, m.created_at FROM game_messages m
       JOIN users u ON u.id = m.user_id
       WHERE m.match_id = :match AND m.channel = :channel AND NOT ${isStranger} ORDER BY m.id DESC LIMIT 100`,
      { match, channel, own: viewer.account.id },
    )
    .reverse();
}

/**
 * Checks neither seat nor length: the caller must have done so.
 */
export function keepMessage({ db, now, viewer }: Call, match: number, channel: Channel, body: string): void {
  db.run('INSERT INTO game_messages (match_id, channel, user_id, body, created_at) VALUES (?, ?, ?, ?, ?)', [
    match,
    channel,
    viewer.account.id,
    body,
    now.toISOString(),
  ]);
}

/** Players and spectators don't read each other: whoever watches might help one of them. */
function openChannel<Game>(call: Call, referee: Referee<Game>, asked: Record<string, unknown>) {
  // The channel comes from the query when reading and from the body when sending.
  const { channel } = readFields(asked, { channel: oneOf('players', 'spectators') });
  const { id, seats } = presentMatch(call, referee, pathId(call));
  const isPlayer = sideOf({ seats }, call.viewer.account.id) !== null;
  // Passes a player asking for 'players' and a spectator asking for 'spectators'; the two crossed
  // cases are refused.
  if (isPlayer !== (channel === 'players')) throw forbidden('This chat is for others.');
  return { id, channel };
}

export function showChat<Game>(call: Call, referee: Referee<Game>): Message[] {
  const { id, channel } = openChannel(call, referee, call.query);
  return messagesOf(call, id, channel);
}

export function sendMessage<Game>(call: Call, referee: Referee<Game>): Message[] {
  const { id, channel } = openChannel(call, referee, call.body);
  // The text is read after the channel was opened, so an outsider is refused for the channel
  // whatever they wrote.
  keepMessage(call, id, channel, readFields(call.body, { body: text(300) }).body);
  return messagesOf(call, id, channel);
}

/*
 * Shows the chat of a match and sends messages to it, apart for players and spectators.
 * `PlayerChat` and `SpectatorChat` choose the channel by the viewer's side. `MatchChat` gives
 * `Chat` a key of match and channel, so that another one starts afresh and a half-written message
 * doesn't cross over. `Chat` polls the messages and puts the reply to a send in their place.
 */
import { type FormEvent, useRef, useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { TextInput } from '@/app/ui/TextInput';
import { type ChatChannel, readChat, sendChat } from '../api';
import type { BoardKind } from '../types';
import { useNewestInSight } from '../useNewestInSight';
import { usePolled } from '../usePolled';
import type { AnyRoom } from './RoomVotesPanel';
import './MatchChat.css';

type Props = { kind: BoardKind; id: number; channel: ChatChannel };

const titles = { players: 'Match chat', spectators: 'Spectator chat' };

/** Players and spectators of a match each talk among themselves. */
export const MatchChat = (props: Props) => (
  <Chat key={`${props.kind} ${props.id} ${props.channel}`} {...props} />
);

function Chat({ kind, id, channel }: Props) {
  const { data, error, setData } = usePolled(
    (signal) => readChat(kind, id, channel, signal),
    [kind, id, channel],
    { every: 5_000 },
  );
  const { busy, outcome, run } = useOperation();
  const [text, setText] = useState('');
  // Spaces around the text are neither sent nor enough for a message, while the field keeps them.
  const body = text.trim();
  const list = useRef<HTMLDivElement>(null);
  // The id of the last message changes with a new one even if the list stays equally long.
  useNewestInSight(list, data?.at(-1)?.id);

  function send(event: FormEvent) {
    event.preventDefault();
    if (!body) return;
    // A failed send skips both steps, so the text stays in the field for another try.
    void run('send', async () => {
      // The reply is the whole list, so the message shows without waiting for the next poll.
      setData(await sendChat(kind, id, channel, body));
      // What was typed meanwhile is the next message.
      setText((now) => (now === text ? '' : now));
    });
  }

  return (
    <Card title={titles[channel]}>
      <div className="match-chat" role="log" ref={list}>
        {data?.map(({ id, name, body }) => (
          <p key={id}>
            <strong>{name}</strong> {body}
          </p>
        ))}
        {data?.length === 0 && <p>No messages yet.</p>}
      </div>
      <form className="match-chat__form" data-print="hide" onSubmit={send}>
        <TextInput
          aria-label={`${channel} message`}
          placeholder="Write a message"
          maxLength={300}
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
        <Button type="submit" disabled={busy !== null || !body}>
          Send
        </Button>
      </form>
      {(outcome || error) && <Notice tone="danger">{outcome?.text ?? error}</Notice>}
    </Card>
  );
}

type RoomProps = { kind: BoardKind; game: (AnyRoom & { my_side?: number | null }) | null };

/** While a match between people runs, for those who play it. */
export function PlayerChat({ kind, game }: RoomProps) {
  // Only null marks a viewer without a side; where `my_side` is missing, the viewer passes as a
  // player. Games on one device and against a bot have no chat for players.
  const isPlaying = game && !game.local && !game.bot && game.my_side !== null && game.status !== 'finished';
  return isPlaying ? <MatchChat kind={kind} id={Number(game.id)} channel="players" /> : null;
}

export function SpectatorChat({ kind, game }: RoomProps) {
  // Doesn't ask for the status, so spectators keep their chat after the match has finished.
  return game?.my_side === null ? <MatchChat kind={kind} id={Number(game.id)} channel="spectators" /> : null;
}

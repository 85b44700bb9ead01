/*
 * Polls the server for the state of a shared room and shows the votes, notices and warnings that
 * follow from it. Replies to polls and to the viewer's own actions are stamped alike and land in
 * the same data, so a click shows its result without waiting for the next poll. What may be said
 * or pressed is worked out by `roomVotes` at each render, from that data and the current moment.
 */
import { now } from '@/app/dates/clock';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { Notice } from '@/app/ui/Notice';
import { actInRoom, type RoomAction, type RoomControlState, readRoomControl } from '../api';
import type { GameKind, GameStatus } from '../types';
import { useMoment } from '../useMoment';
import { usePolled } from '../usePolled';
import { InactivityWarning } from './InactivityWarning';
import { type ReceivedControl, roomVotes } from './roomVotes';
import './RoomVotesPanel.css';

/** A room, or a practice game that only this device knows. */
export type AnyRoom = { id: number | string; status: GameStatus; bot?: boolean; local?: boolean };

type Props = { kind: GameKind; game: AnyRoom | null };

/**
 * Stamped after the reply is in: `roomVotes` takes `server_now` minus this as the clocks'
 * difference. A reply saying 08:05:00 that arrives here at 08:00:00 gives 300 seconds, which are
 * then added to the device's time.
 */
const received = (state: RoomControlState): ReceivedControl => ({ ...state, receivedAt: now().getTime() });

/** What the people at an online game can do about empty seats and about a player who doesn't move. */
export function RoomVotesPanel({ kind, game }: Props) {
  // A local game may have an id such as `solo-1`, which `Number` would turn into NaN, so it must
  // be sorted out before `Votes` gets its id.
  const isShared = game !== null && !game.local && !game.bot && game.status !== 'finished';
  // The key remounts `Votes` for another room, so no data or failed action of the former one is
  // shown there.
  return isShared ? <Votes key={`${kind} ${game.id}`} kind={kind} id={Number(game.id)} /> : null;
}

function Votes({ kind, id }: { kind: GameKind; id: number }) {
  const { data, error, setData } = usePolled(
    async (signal) => received(await readRoomControl(kind, id, signal)),
    [kind, id],
    { every: 4_000 },
  );
  const { busy, outcome, run } = useOperation();
  const time = useMoment(true).getTime();
  if (!data) return error ? <Notice tone="danger">{error}</Notice> : null;

  const { seats, idle, flag, warning } = roomVotes(data, time);
  const isSending = busy !== null;
  // The outcome of the viewer's own action goes before a failed poll.
  const failure = outcome?.text ?? error;
  // When the request fails, `setData` isn't reached and the last known votes stay on the screen.
  const send = (action: RoomAction) =>
    void run(action, async () => setData(received(await actInRoom(kind, id, action))));
  return (
    <div className="room-votes" data-print="hide">
      {seats && (
        <div className="room-votes__matter" ref={bringIntoView}>
          <p>
            <strong>{seats.title}</strong> {seats.line}
          </p>
          <Button disabled={isSending || !seats.mayVote} onClick={() => send('fill_bots')}>
            {data.my_fill_vote ? 'Voted · waiting for others' : 'Vote to play with bots'}
          </Button>
          <small>All humans in the room must agree. Missing seats get practice bots.</small>
        </div>
      )}
      {idle && (
        <div className="room-votes__matter" ref={bringIntoView}>
          <strong>{idle.title}</strong>
          <Button disabled={isSending || data.my_idle_vote} onClick={() => send('idle_vote')}>
            {data.my_idle_vote ? 'Inactivity vote recorded' : 'Vote to flag inactivity'}
          </Button>
          <small>{idle.line}</small>
        </div>
      )}
      {flag && (
        <p className="room-votes__matter" ref={bringIntoView}>
          {flag}
        </p>
      )}
      {failure && <Notice tone="danger">{failure}</Notice>}
      {warning && (
        <InactivityWarning
          {...warning}
          isSending={isSending}
          failure={failure}
          onRespond={() => send('respond')}
        />
      )}
    </div>
  );
}

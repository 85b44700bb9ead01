import type { RoomControlState } from '../api';

/** As the page took it, with the moment at which it arrived, by this device. */
export type ReceivedControl = RoomControlState & { receivedAt: number };

/** Minutes and seconds, as on a clock: "4:07". */
export const clockText = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/** What there is to say and to vote on in a room at this moment. */
export function roomVotes(state: ReceivedControl, now: number) {
  const offset = state.server_now ? Date.parse(state.server_now) - state.receivedAt : 0;
  const secondsUntil = (time: string | null | undefined) =>
    time ? Math.max(0, Math.ceil((Date.parse(time) - (now + offset)) / 1000)) : 0;
  const { open_seats: seats, deadline, idle_available_at, target_name } = state;
  const untilFill = secondsUntil(state.fill_available_at);
  const untilDeadline = secondsUntil(deadline);
  const name = target_name ?? 'The player';

  return {
    seats: seats > 0 &&
      state.my_side !== null && {
        title: `${seats} empty ${seats === 1 ? 'seat' : 'seats'}`,
        line:
          untilFill > 0
            ? `Vote to fill with bots in ${clockText(untilFill)}`
            : `Fill with bots · ${state.fill_votes}/${state.fill_required} human votes`,
        mayVote: untilFill === 0 && !state.my_fill_vote,
      },
    idle: state.can_vote_idle &&
      !deadline &&
      Boolean(idle_available_at) &&
      secondsUntil(idle_available_at) === 0 && {
        title: `${name} has not moved for five minutes`,
        line: `${state.idle_votes}/${state.idle_required} votes needed. A five-minute response window follows.`,
      },
    flag:
      Boolean(deadline) &&
      !state.warning_for_me &&
      `${name} has ${clockText(untilDeadline)} to respond or move before resignation.`,
    warning: state.warning_for_me ? { left: clockText(untilDeadline), mayAnswer: untilDeadline > 0 } : null,
  };
}

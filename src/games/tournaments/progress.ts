/*
 * Answers questions about a tournament from its data alone: whether it can begin, which round is
 * open, who plays a match and how a state reads in words. The functions keep no state and request
 * nothing. Matches refer to entries by id, so `entriesOf` comes first, and `nameOfEntry` and
 * `membersOf` look those ids up in the tournament.
 */
import { groupedBy } from '@/app/groupedBy';
import type { GameTournament, TournamentMatch } from './api';

type Told = Pick<GameTournament, 'settings' | 'participants'>;

/** Empty when the tournament can begin, else what it waits for. */
export function waitingFor({ settings, participants }: Told): string {
  if (!settings.managed) return '';
  const accepted = participants.filter(({ status }) => status === 'accepted');
  if (settings.format === 'doubles') {
    // Accepted players without a team gather under '', which the next line refuses: A, A, B, B and
    // one without a team is not ready.
    const teams = groupedBy(accepted, ({ team }) => team ?? '');
    const isComplete = [...teams].every(([team, members]) => team && members.length === 2);
    // The size is checked as well because `every` is true of no teams at all.
    return isComplete && teams.size >= 2
      ? ''
      : 'at least two complete teams of two; every teammate must accept.';
  }
  if (settings.format === 'four') return accepted.length >= 4 ? '' : 'at least four players must accept.';
  return accepted.length >= 2 ? '' : 'at least two players must accept.';
}

/** The round that is being played, 0 for the round robin, and how many of its matches nobody has begun. */
export function openRound({ matches }: Pick<GameTournament, 'matches'>): { round: number; missing: number } {
  // The 0 put before these rounds is the answer while there are no playoffs; `Math.max` of nothing
  // would be -Infinity.
  const playoffs = matches.filter(({ stage }) => stage === 'playoff').map(({ round }) => round);
  return {
    round: Math.max(0, ...playoffs),
    missing: matches.filter(({ status }) => status === 'scheduled').length,
  };
}

export const entriesOf = (match: TournamentMatch): number[] =>
  match.participants ?? [match.player_a_id, match.player_b_id].filter((id) => id !== undefined);

/**
 * Both ids become numbers, so one that arrives as text still matches. An id without an entry reads
 * "Player".
 */
export const nameOfEntry = ({ entries }: Pick<GameTournament, 'entries'>, id: number) =>
  entries.find(({ user_id }) => Number(user_id) === Number(id))?.name ?? 'Player';

/** The people who play a match, teams taken apart. */
export function membersOf({ entries }: Pick<GameTournament, 'entries'>, match: TournamentMatch): number[] {
  return entriesOf(match).flatMap((id) => {
    // A missing entry and one without members end alike: the id itself is taken as the person's.
    const members = entries.find(({ user_id }) => Number(user_id) === Number(id))?.members ?? [];
    return members.length > 0 ? members.map((member) => Number(member.id)) : [Number(id)];
  });
}

export function emailText({
  email_status,
  email_attempts = 0,
}: {
  email_status?: string;
  email_attempts?: number;
}) {
  // A failed email reads "retry pending" up to two attempts and "contact organizer" from the
  // third.
  const texts: Record<string, string> = {
    sent: 'Invitation email sent',
    sending: 'Sending invitation email',
    failed:
      email_attempts >= 3
        ? 'Email delivery failed · contact organizer'
        : 'Email delivery failed · retry pending',
    no_email: 'No valid email address',
    cancelled: 'Email cancelled',
  };
  // A missing or unknown status counts as queued.
  return texts[email_status ?? ''] ?? 'Invitation email queued';
}

export const asWords = (code: string) => code.replaceAll('_', ' ');

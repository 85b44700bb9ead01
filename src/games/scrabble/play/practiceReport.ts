/*
 * Holds finished practice results in local storage until the server has accepted or refused them.
 * Queueing turns a game into a report and stores it with its owner; a sending pass goes through
 * the owner's reports, passes a message on for an accepted one and removes what is settled. Passes
 * are chained through one shared promise, so two callers cannot send the same report at the same
 * moment.
 */
import { replyStatus } from '@/app/http/send';
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import type { ScrabblePractice } from '../../rules/scrabble/types';
import { writeScrabble } from '../api';

/** Results that the server has not confirmed: a lost connection takes nobody's XP. */
const key = 'nimbra:scrabble:practice-reports:v1';

type Report = ReturnType<typeof reportOf>;
type Waiting = { owner_user_id: number; report: Report };

/**
 * Seat 0 is the player who reports. The kind and level of opponent come from seat 1 alone, while
 * opponent_score is the best of all the other seats: 180, 210 and 195 give 210.
 */
function reportOf({ id, players, moves, finish_reason }: ScrabblePractice) {
  const [player, opponent] = players;
  const ghost = opponent?.ghost_user_id ?? null;
  return {
    client_id: id,
    opponent_type: ghost === null ? 'bot' : 'ghost',
    bot_level: opponent?.level ?? 'junior_high',
    ghost_user_id: ghost,
    score: player?.score ?? 0,
    opponent_score: Math.max(...players.slice(1).map(({ score }) => score)),
    turns: moves.length,
    players: players.length,
    bingos: moves.filter(({ seat, tiles_used }) => seat === 0 && tiles_used === 7).length,
    finish_reason: finish_reason ?? null,
  };
}

const waiting = (): Waiting[] => {
  const stored = readJson<unknown>(pageStorage('local'), key);
  return Array.isArray(stored) ? stored : [];
};
const keep = (reports: Waiting[]) => writeStorageSafely(pageStorage('local'), key, JSON.stringify(reports));

/**
 * A game queued again replaces its earlier report, since client_id is the game's id.
 */
export function queuePracticeReport(game: ScrabblePractice, userId: number): void {
  const others = waiting().filter(({ report }) => report.client_id !== game.id);
  keep([...others, { owner_user_id: userId, report: reportOf(game) }]);
}

type Answer = { result_valid?: boolean; xp_awarded?: number };

/** A result that no game can have is refused for good; all other failures pass. */
const isRefused = (failure: unknown) => replyStatus(failure) === 422;

async function sendReports(userId: number, tell: (text: string) => void): Promise<void> {
  for (const { report, owner_user_id } of waiting()) {
    if (owner_user_id !== userId) continue;
    try {
      const { result_valid, xp_awarded } = await writeScrabble<Answer>('practice', report);
      tell(
        result_valid
          ? `Practice saved · +${xp_awarded} XP`
          : 'Practice ended before four rounds; no XP was recorded.',
      );
    } catch (failure) {
      // Still unsettled: the report stays stored for a later pass, and the loop goes on to the
      // next one.
      if (!isRefused(failure)) continue;
    }
    // The list is read afresh because a game may have been queued during the request; writing back
    // the list from the start of the loop would drop it.
    keep(waiting().filter((other) => other.report.client_id !== report.client_id));
  }
}

let last: Promise<void> = Promise.resolve();

/** One pass after the other: nobody is told twice of the same game. */
export function sendPracticeReports(userId: number, tell: (text: string) => void): Promise<void> {
  last = last.then(() => sendReports(userId, tell));
  return last;
}

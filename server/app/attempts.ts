import type { Database } from '../core/database.ts';
import { RequestError } from '../core/errors.ts';
import { digest, type PublicCall } from '../core/request.ts';

const second = 1_000;
const minute = 60 * second;

/**
 * How many wrong passwords and codes are free, how soon one is forgotten, how long the wait can get, and what is said of it.
 * A whole school may sit behind one address and mistype in the same morning.
 */
const patience = {
  account: {
    free: 5,
    forgottenAfter: 10 * minute,
    longest: 5 * minute,
    describe: (wait: string) => `There were too many wrong attempts. Try again in ${wait}.`,
  },
  /** Whoever reads this may have made none. */
  address: {
    free: 100,
    forgottenAfter: 3 * second,
    longest: minute,
    describe: (wait: string) =>
      `Many wrong passwords have come from your network. Try again in ${wait}, or use another connection.`,
  },
  /** A class may register in one lesson, and another one later that morning. */
  registrations: {
    free: 60,
    forgottenAfter: 2 * minute,
    longest: 10 * minute,
    describe: (wait: string) => `Many registrations have come from your network. Try again in ${wait}.`,
  },
};
type Rule = (typeof patience)[keyof typeof patience];
type Source = { rule: Rule; source: string };
const firstWait = 5 * second;

type Failures = { failures: number; last_at: string; wait_until: string | null };

/**
 * `of` names whose secret is tried: the same for an account by all its names. A device that the account knows has a count
 * of its own, or anyone could keep the owner out with wrong guesses.
 */
export type Tried = { of: string; device: number | null };

const accountSource = ({ of, device }: Tried) =>
  digest(device === null ? `account ${of}` : `device ${device} ${of}`);

const sourcesOf = ({ address }: PublicCall, tried: Tried): Source[] =>
  [
    { rule: patience.account, source: accountSource(tried) },
    { rule: patience.address, source: tried.device === null && address && digest(`address ${address}`) },
  ].flatMap(({ rule, source }) => (source ? [{ rule, source }] : []));

const failuresOf = (db: Database, source: string) =>
  db.get<Failures>('SELECT failures, last_at, wait_until FROM failed_attempts WHERE source = ?', [source]);

/** Before a secret is compared, so that a guess during the wait learns nothing. */
export function refuseWhileWaiting(call: PublicCall, tried: Tried): void {
  refuseDuringWait(call, sourcesOf(call, tried));
}

function refuseDuringWait(call: PublicCall, sources: Source[]): void {
  const waits = sources.map(({ source, rule }) => {
    const wait = Date.parse(failuresOf(call.db, source)?.wait_until ?? '') - call.now.getTime();
    // A longer one was set while the computer's clock was ahead.
    return { rule, left: wait <= rule.longest ? wait : 0 };
  });
  const [longest] = waits.sort((one, other) => other.left - one.left);
  if (!longest || longest.left <= 0) return;
  const seconds = Math.ceil(longest.left / second);
  const text = seconds < 90 ? `${seconds} seconds` : `${Math.ceil(seconds / 60)} minutes`;
  throw new RequestError(429, longest.rule.describe(text), { headers: { 'Retry-After': String(seconds) } });
}

export const countFailure = (call: PublicCall, tried: Tried): void => count(call, sourcesOf(call, tried));

/**
 * From its `begin` until it turns out right, a try counts as wrong, or twenty at once would be free. Before that, it only
 * waits for its secret to be compared, as hundreds do when a whole school signs in.
 */
export function openTry(call: PublicCall, tried: Tried): { begin: () => void; wasRight: () => void } {
  refuseWhileWaiting(call, tried);
  const own = accountSource(tried);
  let ofAddress: { source: string; wait: string | null }[] | null = null;

  function begin(): void {
    // One try may be compared with several secrets.
    if (ofAddress) return;
    refuseWhileWaiting(call, tried);
    countFailure(call, tried);
    ofAddress = sourcesOf(call, tried).flatMap(({ source }) =>
      source === own ? [] : { source, wait: failuresOf(call.db, source)?.wait_until ?? null },
    );
  }

  function wasRight(): void {
    call.db.run('DELETE FROM failed_attempts WHERE source = ?', [own]);
    // The address stays under watch: whoever guesses there may have an account of their own.
    for (const counted of ofAddress ?? []) {
      call.db.run(
        `UPDATE failed_attempts SET failures = max(0, failures - 1), wait_until = nullif(wait_until, :wait)
         WHERE source = :source`,
        counted,
      );
    }
  }

  return { begin: () => call.db.transaction(begin), wasRight };
}

/** Each registration gives someone work, and a password to hash. */
export function countRegistration(call: PublicCall): void {
  if (!call.address) return;
  const sources = [{ rule: patience.registrations, source: digest(`registrations ${call.address}`) }];
  refuseDuringWait(call, sources);
  count(call, sources);
}

function count(call: PublicCall, sources: Source[]): void {
  const now = call.now.getTime();
  for (const { rule, source } of sources) {
    const known = failuresOf(call.db, source);
    const since = known ? Math.max(0, now - Date.parse(known.last_at)) : 0;
    const forgotten = since / rule.forgottenAfter;
    const failures = Math.max(0, (known?.failures ?? 0) - forgotten) + 1;
    const beyond = Math.ceil(failures - rule.free);
    const wait = beyond > 0 ? Math.min(firstWait * 2 ** (beyond - 1), rule.longest) : 0;
    call.db.run(
      `INSERT INTO failed_attempts (source, failures, last_at, wait_until) VALUES (?, ?, ?, ?)
       ON CONFLICT (source) DO UPDATE SET failures = excluded.failures, last_at = excluded.last_at,
         wait_until = excluded.wait_until`,
      [source, failures, call.now.toISOString(), wait ? new Date(now + wait).toISOString() : null],
    );
  }
}

export function forgetOldFailures(db: Database, now: Date): void {
  db.run('DELETE FROM failed_attempts WHERE last_at < ?', [
    new Date(now.getTime() - 120 * minute).toISOString(),
  ]);
}

import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';

/**
 * The school's time, as the replies of its server tell it. A phone's own clock may be an hour off, and is set right in
 * the middle of a lesson; after an empty battery it may show another year.
 */

/** What the two clocks of this device show. Nobody sets the second one, but it may stop while a phone sleeps. */
type Clocks = { device: number; steady: number };
/** What the device's clock showed at a moment of the school; whether it has been lost since. */
type Kept = { school: number; device: number; isLost?: boolean };

const storageKey = 'nimbra:school-time:v1';
/** A clock is corrected by less now and then. */
const usualCorrection = 60_000;
/** Nobody leaves a phone alone for as long: a clock that jumps on so far had been lost, and was set right. */
const longestPause = 60 * 86_400_000;

const readClocks = (): Clocks => ({ device: Date.now(), steady: performance.now() });

const countedSince = ({ steady }: Clocks) => performance.now() - steady;

const wasSetRight = (clocks: Clocks) => Date.now() - clocks.device - countedSince(clocks) > longestPause;

const passedSince = (clocks: Clocks) =>
  wasSetRight(clocks) ? countedSince(clocks) : Math.max(Date.now() - clocks.device, countedSince(clocks));

/** What was known before the device lost its clock; null while that may be right. */
let lost: Kept | null = null;
/** The school's time at one moment, and the clocks at the same moment; null before anything was learnt. */
let known = keptBefore();
let hasAnswered = false;
const watchers = new Set<() => void>();
/** The last moment that this page named while its time was ahead of the school's, and by how much it was. */
let correction: { until: number; ahead: number } | null = null;

/** The school's time by the device's clock alone; null if that shows a time that is over. */
function timeBy({ school, device, isLost }: Kept): number | null {
  const present = Date.now();
  const passed = present - device;
  // A clock that was set is likely right by now, but no hour comes twice.
  const wasSet = isLost || passed < -usualCorrection || passed > longestPause;
  if (wasSet) return present >= school ? present : null;
  return school + Math.max(passed, 0);
}

function keptBefore(): (Clocks & Kept) | null {
  const kept = readJson<Kept>(pageStorage('local'), storageKey);
  if (typeof kept?.school !== 'number' || typeof kept.device !== 'number') return null;
  const time = timeBy(kept);
  if (time === null) {
    lost = { ...kept, isLost: true };
    write(lost);
  }
  return { ...readClocks(), school: time ?? kept.school };
}

function write(kept: Kept): void {
  writeStorageSafely(pageStorage('local'), storageKey, JSON.stringify(kept));
}

/** The user may have set the clock right meanwhile. */
function findClock(): void {
  const time = lost && timeBy(lost);
  if (time === null) return;
  lost = null;
  known = { ...readClocks(), school: time };
}

function keep(): void {
  const school = schoolTime();
  if (known && !lost) write({ school, device: Date.now() });
}

// The next page can't tell whether the clock was set before or after this one ended.
globalThis.document?.addEventListener('visibilitychange', keep);

export function schoolTime(): number {
  findClock();
  if (!known) return Date.now();
  const time = known.school + passedSince(known);
  return wasSetRight(known) ? Math.max(time, Date.now()) : time;
}

/** Whether the day is known: the device may have lost its clock, and not heard the school since. */
export function isTimeKnown(): boolean {
  findClock();
  return !lost;
}

/** Whether the school has told this page the time. */
export const hasSchoolAnswered = () => hasAnswered;

/** By how many milliseconds a time that this page named was ahead, as far as the school has shown it since. */
export function aheadAt(named: string): number {
  return correction && Date.parse(named) <= correction.until ? correction.ahead : 0;
}

/** Hears when the school has told another time than this page took for its own. Returns the unsubscribe function. */
export function watchSchoolTime(watcher: () => void): () => void {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
}

/**
 * Starts to time a request. The function that it answers takes the time which the reply names: somewhere on the
 * round trip it was right. What is known already stays if it may be as right; else the middle of the trip counts.
 */
export function timeRoundTrip(): (named: string) => void {
  const sent = readClocks();
  return (named) => {
    const earliest = Date.parse(named);
    if (Number.isNaN(earliest)) return;
    const trip = passedSince(sent) + 1;
    const time = schoolTime();
    const mayBeRight = known !== null && time >= earliest && time <= earliest + trip;
    const present = mayBeRight ? time : earliest + trip / 2;
    if (time - present > usualCorrection) correction = { until: time, ahead: time - present };
    known = { ...readClocks(), school: present };
    lost = null;
    hasAnswered = true;
    keep();
    if (!mayBeRight) for (const watcher of [...watchers]) watcher();
  };
}

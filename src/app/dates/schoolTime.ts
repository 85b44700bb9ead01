import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';

/**
 * The school's time, as the replies of its server tell it. A phone's own clock may be an hour off, and is set right in
 * the middle of a lesson; after an empty battery it may show another year.
 */

/** What the two clocks of this device show. Nobody sets the second one, but it may stop while a phone sleeps. */
type Clocks = { device: number; steady: number };
/**
 * What the device's clock showed at a moment of the school; when the school itself last told one, which earlier builds
 * didn't keep; whether the clock has been lost since.
 */
type Kept = { school: number; device: number; heard?: number | undefined; isLost?: boolean };

const storageKey = 'nimbra:school-time:v1';
/** A clock is corrected by less now and then. */
const usualCorrection = 60_000;
/** Nobody leaves a phone alone for as long: a clock that jumps on so far had been lost, and was set right. */
const longestPause = 60 * 86_400_000;

const readClocks = (): Clocks => ({ device: Date.now(), steady: performance.now() });

const countedSince = ({ steady }: Clocks) => performance.now() - steady;

const wasSetRight = (clocks: Clocks) => Date.now() - clocks.device - countedSince(clocks) > longestPause;

const wasSetBack = (clocks: Clocks) => Date.now() - clocks.device < countedSince(clocks) - usualCorrection;

const passedSince = (clocks: Clocks) =>
  wasSetRight(clocks) ? countedSince(clocks) : Math.max(Date.now() - clocks.device, countedSince(clocks));

/** Until when the times named here were ahead, and by how much. Set right by hand, a clock is corrected once more by the school. */
const corrections: { until: number; ahead: number }[] = [];
/** What was known before the device lost its clock; null while that may be right. */
let lost: Kept | null = null;
/** The school's time at one moment, and the clocks at the same moment; null before anything was learnt. */
let known = keptBefore();
let hasAnswered = false;
const watchers = new Set<() => void>();

/** The clock of a former page was ahead by even more: nobody counts while it is closed. */
function noteCorrection(until: number, present: number): void {
  if (until - present > usualCorrection) corrections.push({ until, ahead: until - present });
}

/** The school's time by the device's clock alone; null if that shows a time that is over. */
function timeBy({ school, device, heard = school, isLost }: Kept): number | null {
  const present = Date.now();
  const passed = present - device;
  // A clock that was set is likely right by now. It may have been ahead since the school was heard, but not before.
  const wasSet = isLost || passed < -usualCorrection || passed > longestPause;
  if (wasSet) return present >= heard ? present : null;
  return school + Math.max(passed, 0);
}

function keptBefore(): (Clocks & Kept) | null {
  const kept = readJson<Kept>(pageStorage('local'), storageKey);
  if (typeof kept?.school !== 'number' || typeof kept.device !== 'number') return null;
  const time = timeBy(kept);
  if (time === null) {
    lost = { ...kept, isLost: true };
    write(lost);
  } else noteCorrection(kept.school, time);
  return { ...kept, ...readClocks(), school: time ?? kept.school };
}

function write(kept: Kept): void {
  writeStorageSafely(pageStorage('local'), storageKey, JSON.stringify(kept));
}

/** The user may have set the clock right meanwhile. */
function findClock(): void {
  // Until the school answers, the page counts from what the clock showed when it was opened.
  if (known && !hasAnswered && wasSetBack(known)) lost ??= { ...known, isLost: true };
  const time = lost && timeBy(lost);
  if (!known || !lost || time === null) return;
  noteCorrection(known.school + passedSince(known), time);
  known = { ...readClocks(), school: time, heard: lost.heard };
  lost = null;
}

function keep(): void {
  const school = schoolTime();
  if (known && !lost) write({ school, device: Date.now(), heard: known.heard });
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

/** By how many milliseconds a time that was named here was ahead, as far as that is known since. */
export function aheadAt(named: string): number {
  const time = Date.parse(named);
  return corrections.reduce((sum, { until, ahead }) => (time - sum <= until ? sum + ahead : sum), 0);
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
    noteCorrection(time, present);
    known = { ...readClocks(), school: present, heard: present };
    lost = null;
    hasAnswered = true;
    keep();
    if (!mayBeRight) for (const watcher of [...watchers]) watcher();
  };
}

import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';

/**
 * The school's time, as the replies of its server tell it. A phone's own clock may be an hour off, and is set right in
 * the middle of a lesson.
 */

/** What the two clocks of this device show. Nobody sets the second one, but it may stop while a phone sleeps. */
type Clocks = { device: number; steady: number };

const storageKey = 'nimbra:school-time:v1';

const readClocks = (): Clocks => ({ device: Date.now(), steady: performance.now() });

const passedSince = ({ device, steady }: Clocks) => Math.max(Date.now() - device, performance.now() - steady);

/** The school's time at one moment, and the clocks at the same moment; null before anything was learnt. */
let known = keptBefore();

function keptBefore(): (Clocks & { school: number }) | null {
  const kept = readJson<{ school: number; device: number }>(pageStorage('local'), storageKey);
  if (typeof kept?.school !== 'number' || typeof kept.device !== 'number') return null;
  const clocks = readClocks();
  const passed = clocks.device - kept.device;
  // A clock that was set back by more than its usual corrections is likely right by now, but no hour comes twice.
  const wasSetBack = passed < -60_000;
  const school = wasSetBack ? Math.max(kept.school, clocks.device) : kept.school + Math.max(passed, 0);
  return { ...clocks, school };
}

function keep(): void {
  if (!known) return;
  const kept = { school: schoolTime(), device: Date.now() };
  writeStorageSafely(pageStorage('local'), storageKey, JSON.stringify(kept));
}

// The next page can't tell whether the clock was set before or after this one ended.
globalThis.document?.addEventListener('visibilitychange', keep);

export function schoolTime(): number {
  return known ? known.school + passedSince(known) : Date.now();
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
    known = { ...readClocks(), school: mayBeRight ? time : earliest + trip / 2 };
    keep();
  };
}

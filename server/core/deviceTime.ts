import { invalid } from './errors.ts';

const minute = 60_000;
const longestOffline = 30 * 24 * 60 * minute;
/** A device's clock may be set right by a little between a change and its sending. */
const smallCorrection = 5 * minute;

/**
 * Turns times of a device's clock into ours. A device names its present time with each write; what differs from ours
 * is taken off.
 */
export function deviceClock(deviceTime: string, now: Date): (time: string) => string {
  return (time) => {
    const ahead = deviceTime ? momentOf(deviceTime) - now.getTime() : 0;
    const moment = momentOf(time) - ahead;
    if (moment > now.getTime() + smallCorrection) {
      throw refused('This change is dated in the future. Check the date and time of the device.');
    }
    if (moment < now.getTime() - longestOffline) {
      throw refused('This change is older than 30 days and can no longer be saved.');
    }
    return new Date(Math.min(moment, now.getTime())).toISOString();
  };
}

function momentOf(time: string): number {
  const moment = Date.parse(time);
  if (Number.isNaN(moment)) throw refused('The time of this change cannot be read.');
  return moment;
}

const refused = (problem: string) => invalid({ recorded_at: [problem] });

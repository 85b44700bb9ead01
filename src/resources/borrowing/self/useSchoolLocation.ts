/*
 * Tells the page whether the device is where the school lends from, with a way to ask again. Only
 * an enabled geofence needs a position; without one set the answer is an error, and with a
 * disabled one it is ready at once.
 */
import { useLoad } from '@/app/http/useLoad';
import { captureDeviceLocation } from '@/attendance/deviceLocation';
import type { SelfBorrowOptions } from '../records';
import { checkingLocation, locationVerdict, type SchoolLocationStatus } from './schoolLocation';

const unverified = 'Location could not be verified.';

async function locate({ geofence }: SelfBorrowOptions): Promise<SchoolLocationStatus> {
  if (!geofence) {
    const detail = 'Your school has not set its boundary yet. Ask the office to set it.';
    return { status: 'error', message: unverified, detail };
  }
  // Such a school lends from anywhere.
  if (!geofence.enabled) return { status: 'ready', message: '', detail: '' };
  return locationVerdict(await captureDeviceLocation({ force: true }), geofence);
}

/** Where this device is, looked up anew after every load of the options. */
export function useSchoolLocation(options: SelfBorrowOptions | null, loads: number) {
  // The count is raised in the same state update that stores the options, so a new count never
  // comes with old options.
  const { data, loading, error, reload } = useLoad(async () => options && locate(options), [loads], {
    enabled: options !== null,
    fallback: 'Turn on Location and Precise location, then retry.',
  });
  const failed: SchoolLocationStatus = { status: 'error', message: unverified, detail: error };
  // During a new check an earlier "ready" gives way to checking; an error goes before both.
  const place = loading || !data ? checkingLocation : data;
  return { place: error ? failed : place, verify: reload };
}

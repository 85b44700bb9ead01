import type { Complement, WillFail } from '@/app/saving/placeEdits';
import type { DailyRoster } from '../dailyRoster';
import { captureDeviceLocation, type LocationFix } from '../deviceLocation';

/** What a beadle's marks say beside themselves. With a position of the last minute, some may just have been refused. */
export const positionFor =
  (isRequired: boolean): Complement =>
  async (isAnew) =>
    isRequired ? { location: await captureDeviceLocation({ force: isAnew }) } : {};

/** Whether the marks have a position that is too vague to prove anything, such as the first one indoors. */
export const isVagueFor =
  (geofence: DailyRoster['geofence']): WillFail =>
  ({ location }) =>
    Boolean(geofence?.required) &&
    Number((location as LocationFix | undefined)?.accuracy_meters) > (geofence?.max_accuracy_meters || 100);

/*
 * Judges a device's position against the school's geofence and puts the result into words for the
 * learner. checkGeofence does the measuring; locationVerdict picks the message from its answers.
 */
import { grouped } from '@/app/ui/counted';
import type { LocationFix } from '@/attendance/deviceLocation';
import { checkGeofence } from '@/attendance/geofence';
import type { SelfBorrowOptions } from '../records';

export type SchoolLocationStatus = {
  status: 'checking' | 'ready' | 'error';
  message: string;
  detail: string;
};

export const checkingLocation: SchoolLocationStatus = {
  status: 'checking',
  message: 'Checking precise school location…',
  detail: '',
};

type Geofence = NonNullable<SelfBorrowOptions['geofence']>;

/** Whether this device may borrow from where it is; the server tests again and decides. */
export function locationVerdict(fix: LocationFix, geofence: Geofence): SchoolLocationStatus {
  const { accurate, inside, distanceMeters, accuracyMeters } = checkGeofence(fix, geofence);
  const accuracy = Math.round(accuracyMeters);
  const distance = distanceMeters === null ? 'unknown' : `${grouped(Math.round(distanceMeters))} m`;
  // A missing or zero radius is worded as 300 m, and a missing or zero limit as 100 m. Both values
  // serve the messages only, as checkGeofence gets the geofence itself.
  const radius = geofence.radius_meters || 300;
  const limit = geofence.max_accuracy_meters || 100;
  // Tested before the distance, because a coarse fix says little about where the device is: 400 m
  // accuracy against a limit of 100 m asks for a better fix, even if the point lies outside.
  if (!accurate) {
    return {
      status: 'error',
      message: 'Location needs better accuracy.',
      detail: `Current GPS accuracy is ${accuracy} m; ${limit} m or better is required. Move outdoors and retry.`,
    };
  }
  if (!inside) {
    return {
      status: 'error',
      message: 'This device is outside the school geofence.',
      detail: `Verified distance is ${distance}; you must be within ${radius} m of ${geofence.school_name}.`,
    };
  }
  return {
    status: 'ready',
    message: 'School location verified.',
    detail: `You are approximately ${distance} from the school point with ${accuracy} m GPS accuracy.`,
  };
}

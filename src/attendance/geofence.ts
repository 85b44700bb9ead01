/*
 * Works out how far a position is from the school and whether distance and accuracy keep within
 * the school's limits. Figures are turned into numbers first; if one isn't finite, the check ends
 * there with nothing passed, otherwise the great-circle distance is compared with the radius.
 * Distances are in metres.
 */
import { grouped } from '@/app/ui/counted';

/**
 * Figures may arrive as text, so "14.27" and 14.27 are treated alike.
 */
type Figure = number | string | null | undefined;

type Position = { latitude?: Figure; longitude?: Figure; accuracy_meters?: Figure };

/** The campus as far as a position is tested against it; whether it is tested at all is for the screen to say. */
type GeofenceLimits = {
  latitude?: Figure;
  longitude?: Figure;
  radius_meters?: Figure;
  max_accuracy_meters?: Figure;
};

type GeofenceCheck = {
  ready: boolean;
  accurate: boolean;
  inside: boolean;
  /**
   * Null when a figure was unusable, so that it can't be read as 0 m away.
   */
  distanceMeters: number | null;
  accuracyMeters: number;
};

/**
 * Twice a mean radius of 6,371 km, in metres; the formula needs the radius doubled.
 */
const earthDiameter = 12_742_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

function haversineMeters(
  latitude: number,
  longitude: number,
  toLatitude: number,
  toLongitude: number,
): number {
  const a =
    Math.sin(radians(latitude - toLatitude) / 2) ** 2 +
    Math.cos(radians(toLatitude)) *
      Math.cos(radians(latitude)) *
      Math.sin(radians(longitude - toLongitude) / 2) ** 2;
  return earthDiameter * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
}

/** Tells early what the server will say; the server tests again and decides. */
export function checkGeofence(fix: Position, policy: GeofenceLimits): GeofenceCheck {
  const accuracyMeters = Number(fix.accuracy_meters);
  const places = [fix.latitude, fix.longitude, policy.latitude, policy.longitude].map(Number);
  if (![...places, accuracyMeters].every(Number.isFinite)) {
    return { ready: false, accurate: false, inside: false, distanceMeters: null, accuracyMeters };
  }
  const [latitude = 0, longitude = 0, toLatitude = 0, toLongitude = 0] = places;
  const distanceMeters = haversineMeters(latitude, longitude, toLatitude, toLongitude);
  // With || an unset limit, a 0 or a text that is no number falls back to the default. The limit
  // itself still passes: 100 m of 100 m is accurate.
  const accurate = accuracyMeters <= (Number(policy.max_accuracy_meters) || 100);
  const inside = distanceMeters <= (Number(policy.radius_meters) || 300);
  return { ready: accurate && inside, accurate, inside, distanceMeters, accuracyMeters };
}

/**
 * Switches at 999.5, where rounding would give "1000 m". 999.4 becomes 999 m, 999.5 becomes 1 km,
 * and 1234 is cut to 1.2 before it is grouped.
 */
export const distanceText = (meters: number) =>
  meters < 999.5 ? `${Math.round(meters)} m` : `${grouped(Math.round(meters / 100) / 10)} km`;

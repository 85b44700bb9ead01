/**
 * Decides whether a position reported by a device lies close enough to a school. A fix goes
 * through two checks in turn: its accuracy, then its distance from the centre by the haversine
 * formula on a sphere. The first that fails gives the text to show, and a value exactly at a limit
 * still passes.
 */
export type Boundary = {
  latitude: number;
  longitude: number;
  radius_meters: number;
  max_accuracy_meters: number;
};
export type LocationFix = { latitude: number; longitude: number; accuracy_meters: number };

const earthDiameter = 12_742_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The great-circle distance in metres. */
export function distanceBetween(
  one: Pick<Boundary, 'latitude' | 'longitude'>,
  other: Pick<Boundary, 'latitude' | 'longitude'>,
): number {
  const halfSine = (degrees: number) => Math.sin(radians(degrees) / 2) ** 2;
  const chord =
    halfSine(one.latitude - other.latitude) +
    Math.cos(radians(one.latitude)) *
      Math.cos(radians(other.latitude)) *
      halfSine(one.longitude - other.longitude);
  return earthDiameter * Math.atan2(Math.sqrt(chord), Math.sqrt(1 - chord));
}

/** Why a position doesn't prove that its device is at school; null when it does. */
export function locationProblem(fix: LocationFix, boundary: Boundary): string | null {
  // Accuracy comes first, because a fix that is good to 500 m only says little about a distance of
  // 200 m.
  if (fix.accuracy_meters > boundary.max_accuracy_meters) {
    return `Your location is accurate to ${Math.round(fix.accuracy_meters)} m only; ${boundary.max_accuracy_meters} m or better is needed. Move outdoors or near a window, then retry.`;
  }
  const distance = distanceBetween(fix, boundary);
  return distance > boundary.radius_meters
    ? `You are ${Math.round(distance)} m from the school. Attendance is taken within ${boundary.radius_meters} m.`
    : null;
}

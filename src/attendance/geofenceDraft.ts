import type { GeofencePolicy } from './api';
import { captureDeviceLocation } from './deviceLocation';

/** The school's boundary as the fields hold it. */
export type GeofenceDraft = {
  enabled: boolean;
  latitude: string;
  longitude: string;
  radius_meters: string;
  max_accuracy_meters: string;
};

export const draftOf = (policy: Partial<GeofencePolicy>): GeofenceDraft => ({
  enabled: Boolean(policy.enabled),
  latitude: String(policy.latitude ?? ''),
  longitude: String(policy.longitude ?? ''),
  radius_meters: String(policy.radius_meters || 300),
  max_accuracy_meters: String(policy.max_accuracy_meters || 100),
});

export const policyOf = (draft: GeofenceDraft): GeofencePolicy => ({
  enabled: draft.enabled,
  latitude: Number(draft.latitude),
  longitude: Number(draft.longitude),
  radius_meters: Number(draft.radius_meters),
  max_accuracy_meters: Number(draft.max_accuracy_meters),
});

/** The fields take seven decimals, which is about a centimetre. */
const coordinate = (degrees: number) => String(Number(degrees.toFixed(7)));

/** Where this device is, as the fields hold a centre, and to how many metres that is known. */
export async function deviceCentre() {
  const { latitude, longitude, accuracy_meters } = await captureDeviceLocation({ force: true });
  const centre = { latitude: coordinate(latitude), longitude: coordinate(longitude) };
  return { centre, accuracy: Math.round(accuracy_meters) };
}

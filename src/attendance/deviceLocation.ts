/*
 * Asks the browser for the device's position and hands it on as a plain record. The last fix is
 * kept in module state, shared by all callers of the page, so a call within a minute gets the same
 * record without asking the device. Otherwise the two reasons to refuse are checked first, and
 * then the callback interface is awaited as a promise. Refusals and geolocation errors are thrown
 * as ShownError with a text for the learner.
 */
import { fromDeviceTime, now } from '@/app/dates/clock';
import { ShownError } from '@/app/http/reply';
import { withheldText } from '@/app/secureAddress';

/** One position of this device, as attendance and borrowing writes carry it. */
export type LocationFix = Readonly<{
  latitude: number;
  longitude: number;
  accuracy_meters: number;
  captured_at: string;
}>;

/**
 * In milliseconds. A fix aged 59,999 is still handed out; at 60,000 the device is asked again.
 */
const reusableFor = 60_000;

let lastLocationFix: LocationFix | null = null;

const errorTexts: Record<number, string> = {
  1: 'Location permission was denied. Allow precise location for Nimbra, then retry.',
  2: 'Your location is unavailable. Turn on GPS or location services, then retry.',
  3: 'Location timed out. Move outdoors or near a window, then retry.',
};

function locationErrorMessage(error: { code?: number } | null | undefined): string {
  // Zero has no entry in the table, so a missing error or code gets the general text, as an
  // unknown code does.
  return errorTexts[error?.code ?? 0] ?? 'Nimbra could not verify your location.';
}

function askDevice(service: Geolocation): Promise<GeolocationPosition> {
  return new Promise((resolve, reject) =>
    service.getCurrentPosition(resolve, (error) => reject(new ShownError(locationErrorMessage(error))), {
      enableHighAccuracy: true,
      timeout: 20_000,
      maximumAge: 0,
    }),
  );
}

/** Takes the device's position; without `force`, one taken within the last minute will do. */
export async function captureDeviceLocation({ force = false } = {}): Promise<LocationFix> {
  if (!force && lastLocationFix) {
    const age = now().getTime() - Date.parse(lastLocationFix.captured_at);
    if (age < reusableFor) return lastLocationFix;
  }
  const withheld = withheldText('your location');
  if (withheld) throw new ShownError(withheld);
  const service = globalThis.navigator?.geolocation;
  if (!service) throw new ShownError('Location services are not available on this device.');
  const { coords, timestamp } = await askDevice(service);
  // Assigned after the device has answered, so a failed request leaves the earlier fix in place.
  lastLocationFix = {
    latitude: coords.latitude,
    longitude: coords.longitude,
    accuracy_meters: coords.accuracy,
    captured_at: (timestamp ? fromDeviceTime(timestamp) : now()).toISOString(),
  };
  return lastLocationFix;
}

import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import { noteSearch } from '@/app/http/underWay';
import { captureDeviceLocation, type LocationFix } from '@/attendance/deviceLocation';

/** None from a device without one, where the school lends from anywhere. */
export type SentLocation = LocationFix | null;

async function needsLocation(): Promise<boolean> {
  const reply = await apiClient.get('/borrowing/location-rule').catch(() => null);
  return !reply || unwrapResponseData<{ needs_location?: boolean }>(reply).needs_location !== false;
}

/** For what is done at school only: a write with the device's position of this very moment. */
export async function withLocation<T>(write: (location: SentLocation) => Promise<T>): Promise<T> {
  const location = await noteSearch(captureDeviceLocation({ force: true })).catch(async (failure) => {
    if (await needsLocation()) throw failure;
    return null;
  });
  return write(location);
}

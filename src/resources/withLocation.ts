import { captureDeviceLocation, type LocationFix } from '@/attendance/deviceLocation';

/** For what is done at school only: a write with the device's position of this very moment. */
export async function withLocation<T>(write: (location: LocationFix) => Promise<T>): Promise<T> {
  return write(await captureDeviceLocation({ force: true }));
}

import type { Complement } from '@/app/saving/placeEdits';
import { captureDeviceLocation } from '../deviceLocation';

/** What a beadle's marks say beside themselves. With a position of the last minute, some may just have been refused. */
export const positionFor =
  (isRequired: boolean): Complement =>
  async (isAnew) =>
    isRequired ? { location: await captureDeviceLocation({ force: isAnew }) } : {};

import { aheadAt } from '@/app/dates/schoolTime';
import { type OfflineOperation, placeOfWrite } from './offlineOperation';

/**
 * Refused for a day that has yet to come: the clock of this device was ahead. When that day is there, it must not go out
 * under it.
 */
export const isForFutureDay = ({ status, last_code }: Pick<OfflineOperation, 'status' | 'last_code'>) =>
  status === 'failed' && last_code === 'future_day';

/** Its place belongs to that day: the marks made there then neither show it nor take it along. */
export const setAside = (write: OfflineOperation): OfflineOperation => ({
  ...write,
  place: `${placeOfWrite(write)} set aside`,
  clock_ahead: aheadAt(write.created_at),
});

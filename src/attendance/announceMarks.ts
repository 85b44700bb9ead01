import { watchOutbox } from '@/app/saving/outbox';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { type DailyAttendanceSave, dailyPath, dayPatternPath } from './api';
import { selfAttendancePath } from './self/api';

/** By this name the attendance page knows its own changes among those that are announced. */
export const ownSource = 'attendance-page';

/** Marks may reach the school when their page is long closed: whoever shows attendance hears of them. */
export function announceMarks(): () => void {
  return watchOutbox(({ delivery }) => {
    if (!delivery) return;
    const { endpoint, payload } = delivery.request;
    // The attendance page too must ask what a beadle may mark now.
    if (endpoint === selfAttendancePath) broadcastAttendanceChanged();
    if (endpoint !== dailyPath && endpoint !== dayPatternPath) return;
    const { section_id, date } = payload as DailyAttendanceSave;
    broadcastAttendanceChanged({ source: ownSource, section_id, date });
  });
}

import type { SchoolContext } from '@/app/access/types';
import { manilaDate, manilaTime, momentText } from '@/app/dates/clock';
import { attendanceIdentity, copyIdentity } from '@/app/offline/snapshotIdentity';
import { readSnapshot } from '@/app/offline/snapshots';
import type { AttendanceOptions } from '../api';
import type { DailyRoster } from '../dailyRoster';
import { readAttendanceOptions } from '../keptOptions';
import { rosterNow } from './storedRoster';

/** Nobody teaches in more. */
const mostClasses = 15;

/** What the device has kept of today's classes. */
export async function readKeptClasses(
  actorId: number,
  context: SchoolContext,
  sections: AttendanceOptions['sections'],
) {
  const reading = sections.slice(0, mostClasses).map(async (section) => {
    const identity = attendanceIdentity(context, section.id, manilaDate());
    const kept = await readSnapshot<DailyRoster>('attendance', actorId, identity);
    return kept ? [{ section, schedules: kept.data.schedules }] : [];
  });
  return (await Promise.all(reading)).flat();
}

/** The classes and terms of the user, who is told when they are a copy. */
export async function readOptions(
  actorId: number,
  context: SchoolContext,
  say: (message: string) => void,
): Promise<AttendanceOptions> {
  const { data, cachedAt } = await readAttendanceOptions(actorId, copyIdentity(context));
  if (!cachedAt) return data;
  say(`Offline attendance workspace · secured ${momentText(cachedAt)}`);
  // The copy begins with the class of another hour. Which one is on now, the rosters of the day tell.
  const classes = await readKeptClasses(actorId, context, data.sections);
  const present = rosterNow(classes, manilaTime(), context.teacher?.id)?.section;
  if (!present) return data;
  return { ...data, sections: [present, ...data.sections.filter((section) => section !== present)] };
}

import { medianOf } from './median.ts';
import type { School } from './school.ts';

/** How long the server takes for what screens ask most; one school size should cost as little as the other. */
export async function answersOf({ get, load }: School): Promise<Map<string, number>> {
  const { section_id: section, id } = load;
  const asked = {
    'a class record': `/tavrel/class-records/${id}?period=2`,
    'the list of loads': '/tavrel/loads',
    'a roster': `/tavrel/attendance/daily?section_id=${section}&date=2026-10-05`,
    'a month of SF2': `/tavrel/attendance/sf2?section_id=${section}&month=2026-10&cumulative=0`,
    'the sections': '/tavrel/attendance/options',
  };
  const times = new Map<string, number>();
  for (const [name, path] of Object.entries(asked)) {
    times.set(name, await medianOf(9, () => get('teacher', path)));
  }
  return times;
}

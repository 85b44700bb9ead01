import { isGradedLoad } from '../../src/class-record/gradedLoads.ts';
import type { LoadList } from '../../src/class-record/types.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { nextMeeting } from '../scheduling/loads.ts';
import { loadRecord } from './classRecord.ts';
import type { loadsInReach } from './reach.ts';

/**
 * The teacher's class that runs now or comes next, and after the last one of the year the first that they teach; for everyone
 * else the first one. Until the term of today is planned, those of the one before are in use.
 */
export function loadToOpen(
  { db, viewer, now }: Call,
  loads: ReturnType<typeof loadsInReach>,
): LoadList['opens_first'] {
  const graded = loads.filter((load) => load.is_active && isGradedLoad(loadRecord(load)));
  const own = new Set(graded.filter(({ access }) => access === 'teacher').map(({ id }) => id));
  const teacher_id = viewer.account.teacher_id;
  const { school_id, school_year_id } = viewer;
  const next =
    teacher_id && own.size > 0
      ? nextMeeting(db, { school_id, school_year_id, teacher_id }, now, (id) => own.has(id))
      : null;
  const term = termOn(termsOf(db, school_year_id), manilaDate(now));
  const latest = Math.max(...graded.map(({ period }) => period).filter((period) => period <= term));
  const current = graded.filter(({ period }) => period === latest);
  const taught = current.find(({ access }) => access === 'teacher');
  const found = current.find(({ id }) => id === next) ?? taught ?? current[0] ?? graded[0];
  return found ? { load: found.id, period: found.period } : null;
}

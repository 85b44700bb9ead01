import type { Database } from '../core/database.ts';
import { correctFormerHeads, holderOn, type Seat } from './schoolHeads.ts';

/**
 * Until the release of December 2026, the known days of a designation on record said more than what was written down, and a
 * former head had signed nothing before the first one.
 */
export function settleFormerHeads(db: Database): void {
  const seats = db.all<Seat>(
    'SELECT DISTINCT school_id AS school, office FROM former_heads WHERE evening_id IS NULL',
  );
  for (const seat of seats) {
    correctFormerHeads(db, seat, (day) => {
      const holder = holderOn(db, seat, day);
      const former = db.get<{ id: number }>(
        `SELECT teacher_id AS id FROM former_heads f WHERE school_id = :school AND office = :office AND until >= :day
           AND NOT EXISTS (SELECT 1 FROM teacher_designations d WHERE d.teacher_id = f.teacher_id
             AND d.name LIKE '%' || :office || '%' AND d.effective_start > :day AND d.effective_start <= f.until)
         ORDER BY until LIMIT 1`,
        { ...seat, day },
      );
      return (holder?.has_it && holder.is_dated ? holder : (former ?? holder))?.id ?? null;
    });
  }
}

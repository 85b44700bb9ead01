import type { Database } from '../../core/database.ts';
import { signatoriesOf } from './signatories.ts';
import { type StoredRecord, sectionOf } from './storedRecords.ts';

/**
 * Until the release of December 2026, a settled record didn't keep who signs it. It gets them as far as they are still
 * known: those of its day, and whom it was endorsed to.
 */
export function keepFormerSignatories(db: Database): void {
  const settled = db.all<StoredRecord & { evidence_selection: string }>(
    "SELECT * FROM anecdotal_records WHERE status IN ('resolved', 'closed') AND signatories IS NULL",
  );
  for (const record of settled) {
    const evidence_selection = JSON.parse(record.evidence_selection);
    const signatories = signatoriesOf(db, sectionOf({ db }, record), { ...record, evidence_selection });
    db.run('UPDATE anecdotal_records SET signatories = ? WHERE id = ?', [
      JSON.stringify(signatories),
      record.id,
    ]);
  }
}

/*
 * Gathers what one learner's health page shows for the viewer's school year: measurements, visits
 * to the clinic, medicines, terms and permissions. `requireHealthOf` comes first, and its
 * learner's id goes into each query after it.
 */
import type {
  HealthServiceVisit,
  HealthStudentOption,
  LearnerHealthBundle,
  MedicineRelease,
} from '../../src/health/records.ts';
import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { permissionsOf, requireHealthOf } from './access.ts';
import { evidenceOf, historyOf } from './measurements.ts';
import { asRecorded } from './medicines.ts';

/** The health record of a learner's school year. */
export function learnerHealth(call: Call): LearnerHealthBundle {
  const { db, viewer } = call;
  const learner = requireHealthOf(call);
  const { id } = learner;
  // Read once and used twice, as the history itself and for the evidence drawn from it, so the two
  // can't disagree.
  const history = historyOf(db, id, viewer.school_year_id);
  // Both queries below take the learner first and the school year second.
  const key = [id, viewer.school_year_id];
  // The medicines name who recorded them only to a viewer with `manage_health`; for others the
  // column is NULL, decided in the SQL by a literal true or false.
  return {
    student: studentOption(db, id, viewer.school_year_id),
    history,
    services: db.all<HealthServiceVisit>(
      `SELECT s.id, s.service_date, c.name AS category_name, s.findings, s.result
       FROM health_services s JOIN health_service_categories c ON c.id = s.category_id
       WHERE s.learner_id = ? AND s.school_year_id = ? ORDER BY s.service_date DESC, s.id DESC`,
      key,
    ),
    medicines: db.all<MedicineRelease>(
      // Entered for the wrong learner, it comes back by a second entry: the record shows both.
      `SELECT t.id, ${asRecorded}, t.quantity, t.transaction_at,
         iif(t.transaction_type = 'stock_in', 'Returned to the clinic’s stock', t.dosage_instructions) AS dosage_instructions,
         iif(${viewer.flags.has('manage_health')}, u.spoken_name, NULL) AS recorded_by
       FROM medicine_transactions t JOIN medicines m ON m.id = t.medicine_id LEFT JOIN users u ON u.id = t.recorded_by
       WHERE t.learner_id = ? AND t.school_year_id = ? AND t.transaction_type IN ('dispensed', 'stock_in')
       ORDER BY t.transaction_at DESC, t.id DESC`,
      key,
    ),
    term_windows: termsOf(db, viewer.school_year_id),
    permissions: permissionsOf(call, learner),
    evidence: evidenceOf(history),
  };
}

export function studentOption(db: Database, learner: number, schoolYear: number): HealthStudentOption {
  // The school year comes first among the parameters because its placeholder stands in the join,
  // ahead of the WHERE.
  const option = db.get<HealthStudentOption>(
    `SELECT l.id, l.list_name AS name, e.section_id, s.section_name, l.sex
     FROM learners l JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = ?
     JOIN sections s ON s.id = e.section_id WHERE l.id = ?`,
    [schoolYear, learner],
  );
  // A learner without a class place in this school year ends here too, since the join then finds
  // no row.
  if (!option) throw notFound('This learner was not found.');
  return option;
}

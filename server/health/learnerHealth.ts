import type {
  HealthMeasurement,
  HealthServiceVisit,
  LearnerHealthBundle,
  MedicineRelease,
} from '../../src/health/api.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { forbidden } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { answersFor, requireLearner } from '../directory/learnerInReach.ts';

export const healthRoutes: Routes = { 'GET /health/students/:id': holders('view_health')(learnerHealth) };

/** The health record of a learner's school year, for the clinic, the school's heads, the adviser and the family. */
function learnerHealth(call: Call): LearnerHealthBundle {
  const { db, viewer } = call;
  const learner = requireLearner(call);
  if (!answersFor(call, learner)) {
    throw forbidden('The health record of this learner is outside your authorized scope.');
  }
  const ofYear = 'WHERE learner_id = ? AND school_year_id = ?';
  const key = [learner.id, viewer.school_year_id];
  const history = db.all<HealthMeasurement>(
    `SELECT id, term, review_status, measurement_date, height_cm, weight_kg, bmi, bmi_category
     FROM health_measurements ${ofYear} ORDER BY measurement_date, id`,
    key,
  );
  return {
    history,
    services: db.all<HealthServiceVisit>(
      `SELECT id, service_date, category_name, findings, result FROM health_services ${ofYear}
       ORDER BY service_date DESC, id DESC`,
      key,
    ),
    medicines: db.all<MedicineRelease>(
      `SELECT id, medicine_name, quantity, unit, transaction_at FROM medicine_releases ${ofYear}
       ORDER BY transaction_at DESC, id DESC`,
      key,
    ),
    evidence: evidenceOf(history),
  };
}

function evidenceOf(history: HealthMeasurement[]): LearnerHealthBundle['evidence'] {
  const approved = history.filter(({ review_status }) => review_status === 'approved');
  const [before, latest] = [approved.at(-2), approved.at(-1)];
  const waiting = history.filter(({ review_status }) => review_status === 'pending');
  const hasChanged = before && latest && before.bmi_category !== latest.bmi_category;
  return {
    latest: latest ? { date: latest.measurement_date, category: latest.bmi_category } : null,
    comparison: hasChanged
      ? { previous_category: before.bmi_category, previous_date: before.measurement_date }
      : null,
    review_flags: waiting.map(
      ({ measurement_date }) => `The measurement of ${measurement_date} waits for the clinic’s review.`,
    ),
    model_status: 'Only approved measurements are compared',
  };
}

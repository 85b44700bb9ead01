/*
 * Keeps the clinic's medicines and the book of what came in and went out. Stock is stored nowhere:
 * it is summed from the transactions at each reading, so a correct book is all that keeps it
 * right. The general record routes handle the list of medicines, while `recordTransaction` checks
 * an entry against stock, date and learner before it writes it.
 */
import type { ClinicMedicine, ClinicMedicinesData, MedicineTransaction } from '../../src/health/records.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { invalid } from '../core/errors.ts';
import { date, id, number, oneOf, optional, readFields, text } from '../core/fields.ts';
import { lasting } from '../core/lasting.ts';
import { manyRows } from '../core/manyRows.ts';
import { type RecordKind, type Row, recordRoutes } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { idList, isLimited } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import { healthSections, isDayOfCare, requireDayOfYear, requireHealthOf, requirePastDay } from './access.ts';

/** What came in, less all that went out. */
const stock = `round(COALESCE((SELECT SUM(iif(t.transaction_type = 'stock_in', t.quantity, -t.quantity))
  FROM medicine_transactions t WHERE t.medicine_id = r.id), 0), 2)`;

/**
 * The subquery for the stock refers to `r.id`, so the table must keep the alias `r` wherever this
 * select is used. Stock is no field here: it changes through transactions alone.
 */
const medicines: RecordKind = {
  table: 'medicines',
  select: `SELECT r.id, r.medicine_name, r.generic_name, r.medicine_type, r.unit, ${stock} AS stock_quantity,
    r.reorder_level, r.expiry_date, r.common_uses FROM medicines r`,
  orderBy: 'r.medicine_name',
  scope: ['school_id'],
  searchIn: ['r.medicine_name', 'r.generic_name'],
  filters: {},
  fields: {
    medicine_name: text(100),
    generic_name: optional(text(100)),
    medicine_type: optional(text(50)),
    unit: text(30),
    reorder_level: number(0, 1_000_000),
    expiry_date: optional(date),
    common_uses: optional(text(1_000)),
  },
  changed: keepWhatWasGiven,
};

/** In SQL: what the transaction `t` was of, and in what it was counted. */
export const asRecorded = `COALESCE(t.former_name, m.medicine_name) AS medicine_name,
  COALESCE(t.former_unit, m.unit) AS unit`;

/** The same entry may be for syrup next: who got tablets from it still got tablets. */
function keepWhatWasGiven({ db }: Call, fields: Row, { id, medicine_name, unit }: Row): void {
  // A field that wasn't sent counts as unchanged. Only a new name or unit needs the old one
  // written down.
  if ((fields.medicine_name ?? medicine_name) === medicine_name && (fields.unit ?? unit) === unit) return;
  // Only transactions without a former name get one. If tablets become syrup and later drops, the
  // first entries still say tablets, and those made in between say syrup.
  db.run(
    `UPDATE medicine_transactions SET former_name = ?, former_unit = ?
     WHERE medicine_id = ? AND former_name IS NULL`,
    [medicine_name as string, unit as string, id as number],
  );
}

const managers = holders('manage_health');

/**
 * The routes named below come after the spread, so they replace general ones with the same key.
 */
export const medicineRoutes: Routes = {
  ...recordRoutes('/health/medicines', { readers: managers, writers: managers }, () => medicines),
  'GET /health/medicines': managers(lasting('medicines', clinicMedicines)),
  'POST /health/medicine-transactions': managers(recordTransaction),
};

/**
 * Medicines of the viewer's school that are still active, even those with nothing left. It ends
 * within its WHERE, so that callers can add a condition or an order.
 */
const inStock = `${medicines.select} WHERE r.school_id = :school AND r.is_active = 1`;

function clinicMedicines(call: Call): ClinicMedicinesData {
  const { db, viewer } = call;
  const { school_id: school, school_year_id: year } = viewer;
  // Null means no limit and switches the section conditions in both queries off. Otherwise it is a
  // list that `json_each` can read.
  const sections = isLimited(viewer) ? idList(healthSections(call).map((section) => section.id)) : null;
  // Transactions without a learner, such as deliveries, are shown to limited viewers as well. Only
  // the newest 100 are listed, while the stock counts them all.
  return {
    medicines: db.all<ClinicMedicine>(`${inStock} ORDER BY r.medicine_name, r.id`, { school }),
    transactions: db
      .all<MedicineTransaction>(
        `SELECT t.id, ${asRecorded}, t.transaction_type, t.quantity, t.learner_id AS student_id,
           l.lastname, l.firstname, l.middlename, l.suffix, ${hasPhoto()} AS profile_photo_ready, t.transaction_at,
           t.complaint_reason, t.dosage_instructions, t.remarks, u.spoken_name AS recorded_by
         FROM medicine_transactions t JOIN medicines m ON m.id = t.medicine_id
         LEFT JOIN learners l ON l.id = t.learner_id LEFT JOIN users u ON u.id = t.recorded_by
         WHERE m.school_id = :school AND (:sections IS NULL OR l.id IS NULL OR l.id IN (
           SELECT learner_id FROM class_places WHERE section_id IN (SELECT value FROM json_each(:sections))))
         ORDER BY t.transaction_at DESC, t.id DESC LIMIT 100`,
        { school, sections },
      )
      .map((entry) => ({ ...entry, profile_photo_ready: Boolean(entry.profile_photo_ready) })),
    students: manyRows(
      db,
      ['id', 'name', 'section_name'],
      `SELECT l.id, l.list_name AS name, s.section_name FROM class_places e JOIN sections s ON s.id = e.section_id
       JOIN learners l ON l.id = e.learner_id
       WHERE s.school_id = :school AND e.school_year_id = :year AND e.is_listed AND NOT e.has_left
         AND (:sections IS NULL OR s.id IN (SELECT value FROM json_each(:sections)))
       ORDER BY l.sort_name, l.id`,
      { school, year, sections },
    ),
  };
}

function recordTransaction(call: Call): ClinicMedicine {
  const { db, viewer, body } = call;
  const { medicine_id, student_id, ...entry } = readFields(body, {
    medicine_id: id,
    transaction_type: oneOf('dispensed', 'stock_in', 'adjustment', 'expired', 'disposed'),
    quantity: number(0.01, 1_000_000),
    student_id: optional(id),
    transaction_at: date,
    complaint_reason: optional(text()),
    dosage_instructions: optional(text(1_000)),
    remarks: optional(text(1_000)),
  });
  // Called before the entry for the checks and again after it for the new stock.
  const read = () =>
    db.get<ClinicMedicine>(`${inStock} AND r.id = :id`, { school: viewer.school_id, id: medicine_id });
  const medicine = read();
  // Also the answer for a medicine of another school or one no longer active, as `inStock` finds
  // neither.
  if (!medicine) throw invalid({ medicine_id: ['Choose a medicine of this clinic.'] });
  if (entry.transaction_type === 'dispensed' && !student_id) {
    throw invalid({ student_id: ['Choose the learner who gets the medicine.'] });
  }
  // Deliveries come in the holidays too.
  if (student_id) requireDayOfYear(call, 'transaction_at', entry.transaction_at, isDayOfCare);
  else requirePastDay(call, 'transaction_at', entry.transaction_at);
  // Two decimals, as in the stock: 0.333 becomes 0.33. The least that is accepted, 0.01, stays
  // above zero.
  const quantity = Math.round(entry.quantity * 100) / 100;
  // All types but `stock_in` are subtracted, an adjustment too, so none of them may exceed what is
  // there.
  if (entry.transaction_type !== 'stock_in' && quantity > medicine.stock_quantity) {
    throw invalid({ quantity: [`Only ${medicine.stock_quantity} ${medicine.unit} are in stock.`] });
  }
  // Without a learner this stays null. With one, the viewer must have access to that learner's
  // health record before anything is written.
  const learner = student_id && requireHealthOf(call, student_id).id;
  if (learner && entry.transaction_type === 'stock_in') requireGiven(call, { learner, medicine, quantity });
  db.run(
    `INSERT INTO medicine_transactions (medicine_id, school_year_id, learner_id, transaction_type, quantity,
       transaction_at, complaint_reason, dosage_instructions, remarks, recorded_by)
     VALUES (:medicine_id, :year, :learner, :transaction_type, :quantity, :transaction_at, :complaint_reason,
       :dosage_instructions, :remarks, :user)`,
    { ...entry, quantity, medicine_id, learner, year: viewer.school_year_id, user: viewer.account.id },
  );
  // An entry reads like "stock in: 20 tablets Paracetamol".
  call.event.subject_id = String(medicine_id);
  // Without the learner, whose history is open to more people than the clinic's log.
  call.event.details = `${entry.transaction_type.replace('_', ' ')}: ${quantity} ${medicine.unit} ${medicine.medicine_name}`;
  // Read anew, because the medicine fetched above still has the stock from before the entry.
  return read() ?? medicine;
}

/** What comes in from a learner stands in the health record as returned: of that, they got no less. */
function requireGiven({ db }: Call, back: { learner: number; medicine: ClinicMedicine; quantity: number }) {
  const { learner, medicine, quantity } = back;
  // Of 10 dispensed and 4 returned, 6 can still come back. All school years count, so something
  // given last year may be returned in this one.
  const given = db.get<{ units: number }>(
    `SELECT round(COALESCE(SUM(iif(transaction_type = 'stock_in', -quantity, quantity)), 0), 2) AS units
     FROM medicine_transactions
     WHERE medicine_id = ? AND learner_id = ? AND transaction_type IN ('dispensed', 'stock_in')`,
    [medicine.id, learner],
  );
  // If more came back than was given, the sum is negative and is taken as nothing.
  const units = Math.max(0, given?.units ?? 0);
  if (quantity <= units) return;
  // The complaint goes to the field that is likely wrong: the quantity if the learner got some of
  // it, the learner if they got none.
  if (units > 0) throw invalid({ quantity: [`Only ${units} ${medicine.unit} were given to this learner.`] });
  throw invalid({
    student_id: ['This learner was given none of it. A delivery is entered without a learner.'],
  });
}

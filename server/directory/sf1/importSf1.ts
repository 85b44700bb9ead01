/*
 * Takes an uploaded workbook from bytes to enrolled classes. The sheets are read into registers,
 * checked as a whole, then enrolled one register at a time, with a yield between them that hands
 * control back to the caller. The errors thrown here all come before the first enrollment, while a
 * register without a usable class is refused alone and the rest go on. Either way it leaves a row
 * in sf1_imports and an entry in the returned log.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Name } from '../../app/samePerson.ts';
import { invalid } from '../../core/errors.ts';
import { optional, readFields, wholeNumber } from '../../core/fields.ts';
import { documents, file, oldWorkbook } from '../../core/files.ts';
import { distinct } from '../../core/lists.ts';
import type { Call } from '../../core/request.ts';
import { outcomeOf, type Steps } from '../../core/steps.ts';
import { classOfRegister } from './classOfRegister.ts';
import { enrollClass } from './enrollClass.ts';
import { type ImportedClass, logOf } from './importLog.ts';
import { readLrn, readName } from './learnerRow.ts';
import { type Register, registersIn } from './register.ts';
import { hasSameName } from './sameLearner.ts';
import { readWorkbook } from './workbook.ts';

/** Reads the sheets of a workbook and enrolls its classes, one a step: others needn't wait for them all. */
export function* importSf1(call: Call): Steps<{ log: string }> {
  const { file: sent, grade_level } = readFields(call.body, {
    // With a password, an .xlsx workbook is in the container of an .xls one.
    file: file([
      ...documents.filter(({ label }) => label === 'Excel'),
      { ...oldWorkbook, ending: /\.xlsx?$/i },
    ]),
    grade_level: optional(wholeNumber(7, 12)),
  });
  if (!/\.xlsx?$/i.test(sent.name)) throw invalid({ file: ['Choose an Excel workbook, .xls or .xlsx.'] });
  const sheets = yield* outcomeOf(readWorkbook(sent.bytes));
  const registers: Register[] = [];
  for (const sheet of sheets) {
    // A sheet with the headings but no learners is dropped here, so it neither counts among the
    // grades nor gets a row in sf1_imports.
    registers.push(...registersIn([sheet]).filter(({ rows }) => rows.length > 0));
    yield* outcomeOf(nextTurn());
  }
  if (registers.length === 0) {
    throw invalid({
      file: [
        'This workbook has no School Form 1 with learners: no sheet names any below the headings LRN, Name, Sex and Birth Date.',
      ],
    });
  }
  // A register without a grade counts as one more: grades 7, 7 and null give two entries, 7 and
  // "none", and so rule out a chosen grade.
  const grades = distinct(registers, ({ grade }) => grade).map(({ grade }) => grade ?? 'none');
  if (grade_level && grades.length > 1) {
    throw invalid({
      grade_level: [
        `The workbook has forms of the grades ${grades.join(', ')}. Import it without a chosen grade.`,
      ],
    });
  }
  // Gathered over all registers before the first is enrolled, since the two names of an LRN may
  // stand in different classes.
  const claimed = lrnsOfTwo(registers);
  const classes: ImportedClass[] = [];
  for (const register of registers) {
    classes.push(importRegister(call, register, { filename: sent.name, grade_level, claimed }));
    yield* outcomeOf(nextTurn());
  }
  // The page of imports tells what came of each file.
  call.event.details = sent.name;
  return { log: logOf(classes, grade_level) };
}

type Import = { filename: string; grade_level: number | null; claimed: ReadonlySet<string> };

function importRegister(call: Call, register: Register, asked: Import): ImportedClass {
  const { db, viewer, now } = call;
  const found = classOfRegister(call, register, asked.grade_level);
  // The chosen grade goes before the one on the form.
  const grade = asked.grade_level ?? register.grade;
  // A string from classOfRegister is the reason for a refusal; then nobody of this register is
  // enrolled.
  const outcome =
    typeof found === 'string' ? { refusal: found } : enrollClass(call, found, register.rows, asked.claimed);
  const section = typeof found === 'string' ? register.section || null : found.section_name;
  const isRefused = 'refusal' in outcome;
  // Refused registers are recorded too, with zero counts. Learners already there count as skipped:
  // 2 skipped and 30 already there are stored as 32.
  db.run(
    `INSERT INTO sf1_imports (school_id, school_year_id, filename, grade_level, section_name, imported_records,
       skipped_records, error_records, status, created_at)
     VALUES (:school, :year, :filename, :grade, :section, :imported, :skipped, :errors, :status, :now)`,
    {
      school: viewer.school_id,
      year: viewer.school_year_id,
      filename: asked.filename,
      grade,
      section,
      imported: isRefused ? 0 : outcome.imported,
      skipped: isRefused ? 0 : outcome.skipped.length + outcome.alreadyThere,
      errors: isRefused ? 0 : outcome.errors.length,
      status: isRefused ? 'refused' : 'imported',
      now: now.toISOString(),
    },
  );
  return { sheet: register.sheet, name: `Grade ${grade ?? '?'} ${section ?? '?'}`, ...outcome };
}

/** The LRNs at which the workbook has two names: one of them is wrong, and nobody knows which. */
function lrnsOfTwo(registers: Register[]): Set<string> {
  const names = new Map<string, Name>();
  const claimed = new Set<string>();
  for (const row of registers.flatMap(({ rows }) => rows)) {
    const lrn = readLrn(row.lrn);
    const name = readName(row.nameCells);
    if (!lrn || !name || row.isBelowTotals) continue;
    // The first name read for an LRN stays the measure for later rows; on its first row a name is
    // compared with itself.
    const known = names.get(lrn) ?? name;
    if (!hasSameName(known, name)) claimed.add(lrn);
    names.set(lrn, known);
  }
  return claimed;
}

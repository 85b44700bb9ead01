/*
 * Handles what a teacher sets for a whole term of a class: component weights, finalization, and
 * whether partial grades are shown. Each handler reads its fields, has the load checked for
 * access, writes, and notes the change in the call's event. Finalizing freezes the weights, policy
 * and grades of the moment in one row of finalized_terms, and reopening deletes that row. Weights
 * can be saved only while the term isn't finalized.
 */
import { namedInLine } from '../../src/app/personNames.ts';
import { weightsLine } from '../../src/class-record/gradeComponents.ts';
import type { FinalizationReply } from '../../src/class-record/types.ts';
import { Reply } from '../core/api.ts';
import { changesOf } from '../core/changes.ts';
import { invalid } from '../core/errors.ts';
import { flag, number, readFields, wholeNumber } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import type { Call } from '../core/request.ts';
import { gradedTermOf } from '../directory/gradedTerms.ts';
import { keepReadGrades, tellOfCorrectedGrades } from './correctedGrades.ts';
import { learnersOf } from './formerClasses.ts';
import { takeInFormerItems } from './formerRecords.ts';
import { type Gradebook, pendingEvidence, presentRules, rulesIn, ungradedLearners } from './gradebook.ts';
import { requireOwnLoad, requireTaking, requireUnfinalized } from './reach.ts';
import { placesOf } from './sharedItems.ts';
import { gradedBook, isGradedHere } from './subjectYear.ts';
import { termClassOf } from './termClasses.ts';
import { requireTypedLoad } from './typedLoad.ts';

const term = wholeNumber(1, 3);

/**
 * Replies with null whether or not something was stored. The total is checked before the load is
 * looked up, and every check comes before the write.
 */
export function saveWeights(call: Call) {
  const share = number(0, 100);
  const { period, ...weights } = readFields(call.body, {
    period: term,
    written_work: share,
    performance_task: share,
    quarterly_exam: share,
  });
  const total = weights.written_work + weights.performance_task + weights.quarterly_exam;
  // The tolerance absorbs floating-point error, not rounded shares: three times 33.33 makes 99.99,
  // which is 0.01 off and refused.
  if (Math.abs(total - 100) > 0.001) {
    throw invalid({ weights: ['Component weights must total exactly 100%.'] });
  }
  const load = requireTypedLoad(call, period);
  requireTaking(load, call.recordedAt);
  requireUnfinalized(call.db, [load.id], period);
  const stored = weightsLine(presentRules(call.db, load).get(period)?.weights ?? {});
  // They only make sense together.
  const wanted = weightsLine(weights);
  // Both sides are turned into one line of text, so the three shares are compared as a single
  // value and a change to one of them counts as a change to the set.
  const sent = { formerValues: call.formerValues, body: { weights: wanted } };
  if (!('weights' in changesOf(sent, { weights: stored }))) return null;
  // Who has seen the stored ones replaces them, however long that has waited on the device, unless the class is a colleague's by now.
  const isSeen = load.present !== null && call.formerValues.size > 0;
  // Stamped with the present, the new weights count as later than those the teacher saw. Otherwise
  // they keep the time at which they were recorded, and storeNewest decides by that.
  const recordedAt = isSeen ? call.now.toISOString() : call.recordedAt;
  const isNewest = storeNewest(call, 'load_weights', { load_id: load.id, period }, weights, recordedAt);
  // The event gets its details only when the weights were really replaced by different ones.
  if (isNewest && wanted !== stored) {
    call.event.details = `${load.subject_name}, ${load.section_name}, Term ${period}: ${stored} → ${wanted}`;
  }
  return null;
}

/** Finalizing locks the term and publishes its grades; reopening takes both back. */
export function setFinalization(call: Call) {
  const { db, body, now } = call;
  const { period, finalized } = readFields(body, { period: term, finalized: flag });
  const load = requireOwnLoad(call, period);
  const done = finalized ? 'finalized' : 'reopened';
  call.event.details = `${load.subject_name}, ${load.section_name}, Term ${period}: ${done}`;
  if (!finalized) {
    // Has to run before the delete, which takes the released grades away with the row.
    keepReadGrades(call, load);
    db.run('DELETE FROM finalized_terms WHERE load_id = ? AND period = ?', [load.id, period]);
    const then = load.is_active
      ? 'Its grades can be updated again. Until you finalize it again, they aren’t released: families and report cards may lack them.'
      : 'Scores that were typed before the class was closed can be saved now. Then finalize it again.';
    const others = namedInLine(takeInFormerItems(db, load.id, period));
    const more =
      others && ` Assessments from a second record of the class count from now on, too: ${others}.`;
    return finalization(`Term ${period} was reopened. ${then}${more}`);
  }
  const record = gradedBook(db, load);
  const { book, gradesOf } = record;
  const missing = pendingEvidence(book, period);
  // Refuses before anything is written, so a term that lacks evidence stays as it was.
  if (missing.length)
    throw invalid({ finalized: [`Add ${missing.join(', ')} to Term ${period} before finalizing.`] });
  // Who came after the term has the grade of the former class, which may still correct it.
  const learners = learnersOf(db, load).filter(({ id }) => isGradedHere(record, id, period));
  // Writes scores from the book that was already read, the same one that the grades below are
  // worked out from, so the two agree.
  keepAttendanceScores(call, book);
  const { weights, policy } = rulesIn(book, period);
  const graded = learners.map((learner) => ({ learner, grades: gradesOf(learner.id) }));
  // A learner without a grade is kept here as null. With 88 for learner 12 and none for learner
  // 15, the row stores only the 88, while tellOfCorrectedGrades gets both.
  const gradeOf = Object.fromEntries(
    graded.map(({ learner, grades }) => [learner.id, grades.terms[period]?.term_grade ?? null]),
  );
  const released = Object.entries(gradeOf).filter(([, grade]) => grade !== null);
  // Scores brought from another class are kept just for learners whose term is graded here, even
  // if their grade is null.
  const brought = Object.entries(book.brought.get(period) ?? {}).filter(([learner]) => learner in gradeOf);
  // If the term already has its row, that one stays, with its first grades and time.
  db.run(
    `INSERT INTO finalized_terms (load_id, period, weights, policy, grades, brought_scores, finalized_at)
     VALUES (?, ?, ?, ?, ?, ?, ?) ON CONFLICT DO NOTHING`,
    [
      load.id,
      period,
      JSON.stringify(weights),
      JSON.stringify(policy),
      JSON.stringify(Object.fromEntries(released)),
      JSON.stringify(Object.fromEntries(brought)),
      now.toISOString(),
    ],
  );
  tellOfCorrectedGrades(call, load, gradeOf);
  return finalization(
    `The grades of Term ${period} are recorded as final and released.`,
    ungradedLearners(graded, gradedTermOf(call, period)),
  );
}

/**
 * Learners without a grade don't prevent finalizing; they are named in the message and returned as
 * data. Reopening passes no list and gets the plain message.
 */
function finalization(
  done: string,
  ungraded_learners: FinalizationReply['data']['ungraded_learners'] = [],
): Reply {
  const names = namedInLine(ungraded_learners.map(({ name }) => name));
  const message = names ? `${done} They are incomplete, without a grade for ${names}.` : done;
  return new Reply({ message, data: { ungraded_learners } } satisfies FinalizationReply);
}

/**
 * From here on, a mark that is corrected no longer changes the published grade. The scores of those who have left within
 * the term count in the next class; if that one shares the assessment, it keeps them itself.
 */
function keepAttendanceScores({ db, viewer, now }: Call, { load, items, scores, highest }: Gradebook): void {
  const fromMarks = items.filter((item) => item.period === load.period && item.source_type === 'attendance');
  // Includes those who have left the section; DISTINCT keeps somebody who came back from being
  // handled twice.
  const learners = db
    .all<{ id: number }>('SELECT DISTINCT learner_id AS id FROM enrollments WHERE section_id = ?', [
      load.section_id,
    ])
    .map(({ id }) => id);
  // Has entries only for learners who have been in several classes, hence the fallback to this
  // section below.
  const gradedIn = termClassOf(db, viewer, learners, load.period);
  for (const item of fromMarks) {
    const { own, others } = placesOf(db, item, load);
    const sharing = [...own.map(({ section_id }) => section_id), ...others].filter(
      (id) => id !== load.section_id,
    );
    for (const id of learners) {
      // Say this section is 4 and the assessment is shared with 7. A learner graded in 7 is
      // skipped. One graded in 9, which doesn't share it, is stored here, and so is one without an
      // entry, who counts as 4.
      if (sharing.includes(gradedIn.get(id) ?? load.section_id)) continue;
      // A missing score is stored as null, along with the highest possible score of the learner or
      // else of the assessment.
      const score = scores.get(item.id)?.[id] ?? null;
      const highest_possible_score = highest.get(item.id)?.[id] ?? item.highest_possible_score;
      const key = { item_id: item.id, learner_id: id };
      storeNewest({ db, now }, 'grade_scores', key, { score, highest_possible_score }, now.toISOString());
    }
  }
}

/** Whether unfinalized grades are shown to learners, families and the adviser, in all terms that the teacher has. */
export function setPublication(call: Call) {
  const { show_partial_grades } = readFields(call.body, { show_partial_grades: flag });
  const { id, accessIn, subject_name, section_name } = requireOwnLoad(call);
  call.event.details = `${subject_name}, ${section_name}: partial grades ${show_partial_grades ? 'shown' : 'hidden'}`;
  // Terms in which the viewer has some other access to the load keep their setting. Object keys
  // are strings, so each is turned back into a number.
  const own = Object.keys(accessIn).filter((period) => accessIn[Number(period)] === 'teacher');
  for (const period of own) {
    call.db.run(
      'INSERT OR REPLACE INTO load_settings (load_id, period, show_partial_grades) VALUES (?, ?, ?)',
      [id, Number(period), show_partial_grades],
    );
  }
  return new Reply({
    message: show_partial_grades
      ? 'The setting was saved: learners and families see the partial grades.'
      : 'The setting was saved: partial grades are hidden.',
  });
}

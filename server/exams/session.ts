/*
 * Takes a learner from the list into the questions of an examination and on from page to page. A
 * launch checks whether the learner may start and leaves a dated row; a session needs that row and
 * creates or reopens the one attempt; a page request then moves the attempt forward. Progress
 * lives in the attempt's row, so a reload or a second device goes on from there. A learning system
 * outage is returned as a reply before anything is written.
 */
import type {
  ExamNavigation,
  ExamPage,
  ExamSession,
  LaunchedExam,
} from '../../src/class-record/exams/records.ts';
import { requireLocation } from '../attendance/boundary.ts';
import type { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import { id, readFields, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { answersWith, attemptAt, ownLearner, refused, requireAttempt, storeAnswers } from './attempts.ts';
import { outageOf } from './learningSystem.ts';
import { navigationOf, shownPages } from './pages.ts';
import { courseOf, requireExam } from './reach.ts';

/** How long a learner may read the warning before the questions open, in milliseconds. */
const launchHolds = 10 * 60_000;

/** Whether the learner may open an examination now. */
export function launchExam(call: Call): LaunchedExam | Reply {
  const { db, body, now } = call;
  const learner_id = ownLearner(call);
  const { exam_id } = readFields(body, { exam_id: id });
  // Comes before `requireExam`, so a learner who has handed in is told so even when the
  // examination has ended since.
  requireUnfinished(db, exam_id, learner_id);
  const exam = requireExam(call, exam_id);
  // The place is checked at the launch alone; `openSession` relies on the launch row.
  if (exam.requires_school_location) requireLocation(call, 'exam', exam.location_radius_meters);
  const outage = outageOf(db, 'launch');
  if (outage) return outage;
  const course = courseOf(db, exam.subject_id);
  // A repeated launch leaves an existing enrollment as it is.
  if (course) db.run('INSERT OR IGNORE INTO lms_enrollments VALUES (?, ?)', [course, learner_id]);
  // Replacing the row renews its time, so launching again starts the ten minutes anew.
  db.run('INSERT OR REPLACE INTO exam_launches VALUES (?, ?, ?)', [exam_id, learner_id, now.toISOString()]);
  return { exam_id };
}

/**
 * Passes when there is no attempt yet as well as when one is still open.
 */
function requireUnfinished(db: Database, exam_id: number, learner_id: number): void {
  if (attemptAt(db, exam_id, learner_id)?.finished_at) {
    throw refused('You have already submitted this examination.');
  }
}

/** Begins the learner's one attempt, or opens it again at the page where it was left. */
export function openSession(call: Call): ExamSession | Reply {
  const { db, body, now } = call;
  const learner_id = ownLearner(call);
  const { exam_id } = readFields(body, { exam_id: id });
  requireUnfinished(db, exam_id, learner_id);
  const exam = requireExam(call, exam_id);
  const launch = db.get<{ launched_at: string }>(
    'SELECT launched_at FROM exam_launches WHERE exam_id = ? AND learner_id = ?',
    [exam_id, learner_id],
  );
  // Launched at 10:00:00, a session still opens at 10:10:00 but not a millisecond later. Opening
  // doesn't use the launch up, so a reload within that time works.
  if (!launch || now.getTime() - Date.parse(launch.launched_at) > launchHolds) {
    throw refused('Open this examination from the list again.');
  }
  const outage = outageOf(db, 'questions');
  if (outage) return outage;
  // On a reopening just `opened_at` changes, while page and answers stay. `submitAttempt` measures
  // the first two seconds from this time.
  db.run(
    `INSERT INTO exam_attempts (exam_id, learner_id, opened_at) VALUES (:exam_id, :learner_id, :now)
     ON CONFLICT (exam_id, learner_id) DO UPDATE SET opened_at = excluded.opened_at`,
    { exam_id, learner_id, now: now.toISOString() },
  );
  // Read back because the row may be an older one, with its own id, page and answers.
  const attempt = attemptAt(db, exam_id, learner_id);
  if (!attempt) throw notFound();
  const { pages, navigation } = shownPages(db, exam, attempt);
  const title = `${exam.subject_name} · ${exam.title}`;
  return {
    exam: { id: exam_id, title, available_until: exam.available_until },
    attempt: { id: attempt.id, answers: JSON.parse(attempt.answers) },
    pages,
    navigation,
  };
}

/** Keeps the answers of the page before, and goes on to the one that is asked for. */
export function openPage(call: Call): { page: ExamPage; navigation: ExamNavigation } | Reply {
  const { db } = call;
  const { attempt, exam } = requireAttempt(call);
  if (attempt.finished_at) throw refused('You have already submitted this examination.');
  const asked = readFields(call.body, { page: wholeNumber(1) }).page;
  const outage = outageOf(db, 'questions');
  if (outage) return outage;
  const navigation = navigationOf(db, exam, attempt);
  // With the attempt on page 1, only a request for page 2 moves it, and only answers of page 1 are
  // kept. A jump to page 3 stores nothing and gets page 1 again.
  if (exam.is_sequential && asked === attempt.page + 1 && navigation.has_next_page) {
    const answers = answersWith(call, attempt, [attempt.page, attempt.page]);
    storeAnswers(db, { ...attempt, page: asked }, answers);
  } else if (exam.is_sequential && asked === attempt.page) {
    // The reply was lost, and the learner may have corrected the answer since.
    storeAnswers(db, attempt, answersWith(call, attempt, [asked - 1, asked - 1]));
  }
  // The attempt is read anew, since the one above still holds the page from before the move.
  const { pages, navigation: next } = shownPages(db, exam, requireAttempt(call).attempt);
  return { page: pages[0] ?? { questions: [] }, navigation: next };
}

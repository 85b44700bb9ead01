/*
 * Works out a learner's progress in a subject as recorded assessments out of those that count. The
 * outer call reads the learner's stays and the records of their classes once; the function it
 * returns is then called per subject with the gradebooks already open, and adds those of other
 * classes itself.
 */
import type { OverviewSubject } from '../../src/home/dashboard/records.ts';
import { type Gradebook, readGradebook } from '../class-record/gradebook.ts';
import { recordsOfSection } from '../class-record/reach.ts';
import { todayOf } from '../core/clock.ts';
import { distinct } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { sectionsIn, staysOf } from '../directory/stays.ts';

/**
 * The function that answers how many of a learner's assessments in a subject are recorded. What a class had to do before
 * the learner came is none of theirs; what they did in a former class still is.
 */
export function recordedTasks({ db, viewer }: Call, learner: number) {
  const today = todayOf(db);
  const stays = staysOf(db, viewer, [learner], { forGrades: true }).get(learner) ?? [];
  // With a single stay there is no other class to look in, so the search for records is skipped.
  const records =
    stays.length > 1
      ? sectionsIn(stays).flatMap((section) => recordsOfSection(db, viewer, section, 'family'))
      : [];
  // Both ends of a stay count, and a stay without an end is still running.
  const wasIn = (section: number, day: string) =>
    stays.some(({ section_id, start, end }) => section_id === section && start <= day && day <= (end ?? day));

  return (subject: number, present: Gradebook[], periods: number[]): OverviewSubject['progress'] => {
    const others = records.filter(
      ({ id, subject_id }) => subject_id === subject && !present.some(({ load }) => load.id === id),
    );
    // An assessment without a date is treated as given today, so it counts as the learner's own
    // only in a class they are in now. Only manual items of the asked periods are taken.
    const tasks = [...present, ...others.map((load) => readGradebook(db, load))].flatMap((book) =>
      book.items
        .filter(({ source_type, period }) => source_type === 'manual' && periods.includes(period))
        .map(({ id, date_given }) => ({
          id,
          isRecorded: book.scores.get(id)?.[learner] !== undefined,
          isOwn: wasIn(book.load.section_id, date_given ?? today),
        })),
    );
    // A recorded score counts even if the learner wasn't in the class that day. With 8 own tasks,
    // 6 of them recorded, and 1 recorded from outside the stay, 7 of 9 gives a rate of 78.
    const counted = distinct(
      tasks.filter(({ isRecorded, isOwn }) => isRecorded || isOwn),
      ({ id }) => id,
    );
    const recorded = counted.filter(({ isRecorded }) => isRecorded).length;
    const total = counted.length;
    return { rate: total > 0 ? Math.round((100 * recorded) / total) : null, recorded, total };
  };
}

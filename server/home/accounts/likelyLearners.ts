/*
 * Finds learners on record whom a registration may mean although its LRN fits nobody, and moves
 * the request to the right LRN once the reviewer has said who it is. Both the list shown and the
 * check at approval draw on the same search, so an approval can only name someone whom that search
 * still finds.
 */
import { plainText } from '../../../src/app/textSearch.ts';
import type { LikelyLearner } from '../../../src/home/accounts/records.ts';
import { fitsFirstName } from '../../app/samePerson.ts';
import { forbidden, invalid } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import { comesBack, detailsOf, pendingInScope, type Stored } from './requests.ts';

type Known = Omit<LikelyLearner, 'enrolls_again'> & {
  firstname: string;
  lastname: string;
  lrn: string;
  section_id: number | null;
  comes_back: number | null;
};

/** Whose LRN may have been mistyped: the learners of the school with the same name and birthdate. */
function likelyLearners({ db }: Pick<Call, 'db'>, request: Stored): Known[] {
  // With `student_id` set the LRN has led to a record already, so there is nothing to guess.
  if (request.request_type !== 'student' || request.student_id) return [];
  // A missing birthdate becomes null, which equals nothing in SQL, so nobody is found by the name
  // alone.
  const { firstname, lastname, birthdate = null } = detailsOf(request);
  return db
    .all<Known>(
      `SELECT l.id, l.firstname, l.lastname, l.spoken_name AS full_name, l.lrn, e.section_id,
         g.name || ' ' || s.section_name AS section_name, ${comesBack} AS comes_back
       FROM learners l LEFT JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = :year
       LEFT JOIN sections s ON s.id = e.section_id LEFT JOIN grade_levels g ON g.id = s.grade_level_id
       WHERE l.school_id = :school AND l.birthdate = :birthdate`,
      { year: request.school_year_id, school: request.school_id, birthdate },
    )
    .filter(
      (learner) =>
        plainText(learner.lastname) === plainText(lastname) && fitsFirstName(learner.firstname, firstname),
    );
}

/** As the reviewer may know them: the LRN of a learner, and who has left, is for those who keep the class list. */
export const shownLikelyLearners = (
  call: Call,
  request: Stored,
  keeps: (section: number | null) => boolean,
): LikelyLearner[] =>
  likelyLearners(call, request).map(({ id, full_name, lrn, section_id, section_name, comes_back }) => ({
    id,
    full_name,
    section_name,
    lrn: keeps(section_id) ? lrn : null,
    enrolls_again: keeps(section_id) && Boolean(comes_back),
  }));

/** The request under the LRN of the learner whom the reviewer recognises in it. */
export function withRightLearner(call: Call, request: Stored): Stored {
  const { db, body } = call;
  const likely = likelyLearners(call, request);
  // Without candidates no answer is needed. Where there are some, the reviewer must name one or
  // say "new"; leaving it out is refused below.
  if (!likely.length || body.learner === 'new') return request;
  const learner = likely.find(({ id }) => String(id) === body.learner);
  if (!learner) throw invalid({ learner: ['Say whether this is the learner on record.'] });
  const { full_name, lrn } = learner;
  if (db.get('SELECT 1 FROM users WHERE student_id = ?', [learner.id])) {
    throw invalid({
      learner: [`${full_name} has an account already. Reject this registration, and say so in the note.`],
    });
  }
  // Two pending requests under one LRN would both lead to the same learner.
  const other = db.get(
    "SELECT 1 FROM registration_requests WHERE status = 'pending' AND request_type = 'student' AND identifier = ?",
    [lrn],
  );
  if (other) {
    throw invalid({ learner: [`${full_name} has registered with the right LRN too. Reject this one.`] });
  }
  // The number is stored first, since the request is then read again and must come back with this
  // learner's record and class.
  db.run('UPDATE registration_requests SET identifier = ? WHERE id = ?', [lrn, request.id]);
  const found = pendingInScope(call).find(({ id }) => id === request.id);
  // The learner's true class may lie outside the reviewer's scope, even if the request as typed
  // did not.
  if (!found) throw forbidden(`${full_name} is in another class. The registrar can approve this.`);
  return found;
}

/*
 * Lets learners try the face check without touching attendance. A request passes three gates in
 * turn: the school's switch, the proof and the place. A proof that passes leaves its nonce in
 * camera_proofs, which is how a second use is recognised.
 */
import { livenessChallenges } from '../../src/attendance/face/challenges.ts';
import {
  faceLivenessThreshold,
  faceMatchThreshold,
  verificationMethod,
} from '../../src/attendance/face/proof.ts';
import { Reply, type Routes } from '../core/api.ts';
import { learners } from '../core/callers.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { isRecord, number, oneOf, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { boundaryOf, requireLocation } from './boundary.ts';

export const cameraTestRoutes: Routes = {
  'GET /tavrel/attendance/camera-test': learners((call) => ({ enabled: isSwitchedOn(call) })),
  'POST /tavrel/attendance/camera-test': learners(judgeTest),
};

/**
 * A school without a boundary counts as switched off, because the switch is part of the boundary's
 * row.
 */
const isSwitchedOn = ({ db, viewer }: Call) => Boolean(boundaryOf(db, viewer.school_id)?.camera_test_mode);

/** Tells learners whether they would be recognised. Attendance isn't touched. */
function judgeTest(call: Call): Reply {
  if (!isSwitchedOn(call)) throw forbidden('The camera test is switched off at this school.');
  // The proof's nonce is stored before the place is judged. A refusal for the place leaves the
  // proof usable only if the writes of a failed request are undone.
  checkProof(call);
  requireLocation(call);
  return new Reply({ message: 'Camera test passed. No attendance was recorded.' });
}

/**
 * The ids of the challenges in their order, joined by commas. A proof must name exactly this text,
 * so another order or a missing id is refused.
 */
const challenge = livenessChallenges()
  .map(({ id }) => id)
  .join(',');

function checkProof({ db, body }: Call): void {
  // A missing or malformed proof is read as an empty object, so it ends as a refusal of fields and
  // not as a crash.
  const { nonce, similarity, liveness_score, antispoof_score } = readFields(
    isRecord(body.verification) ? body.verification : {},
    {
      method: oneOf(verificationMethod),
      challenge: oneOf(challenge),
      similarity: number(0, 1),
      liveness_score: number(0, 1),
      antispoof_score: number(0, 1),
      nonce: text(36),
    },
  );
  // The weaker of the two scores decides, and reaching the threshold is enough: 0.55 and 0.8 give
  // 0.55.
  const isLive = Math.min(liveness_score, antispoof_score) >= faceLivenessThreshold;
  if (similarity < faceMatchThreshold || !isLive) {
    throw invalid({ verification: ['The face was not recognised clearly enough. Run the test again.'] });
  }
  // Looked up after the scores, so that a proof refused for them doesn't use up its nonce.
  if (db.get('SELECT 1 FROM camera_proofs WHERE nonce = ?', [nonce])) {
    throw invalid({ verification: ['This check has been handed in before. Run the test again.'] });
  }
  db.run('INSERT INTO camera_proofs (nonce) VALUES (?)', [nonce]);
}

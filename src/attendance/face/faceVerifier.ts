/*
 * Compares the live camera picture with a selfie and returns a proof once a single frame passes
 * every threshold. The engine is loaded first and the selfie reduced to an embedding; then a loop
 * has the engine detect faces in the video, one frame after another. A frame with exactly one face
 * goes to the current challenge, or to scoring when no challenge is left. The loop ends with a
 * proof, an abort or the end of the time allowed, and it reports progress on each round.
 */
import { nowIso } from '@/app/dates/clock';
import { ShownError } from '@/app/http/reply';
import { newUuid } from '@/app/uuid';
import { followChallenges, type LivenessChallenge } from './challenges';
import { type DetectedFace, type FaceEngine, loadFaceEngine } from './faceEngine';
import {
  faceLivenessThreshold,
  faceMatchThreshold,
  type VerificationProof,
  verificationMethod,
} from './proof';

type Scores = { similarity: number; live: number; real: number; score: number };

export type VerificationProgress = {
  phase: 'reference' | 'live' | 'challenge' | 'matching';
  message: string;
  /** The ids of the challenges that are done. */
  completed?: string[];
  challenge?: LivenessChallenge;
  scores?: Scores;
};

type Verification = {
  /** Plays what the front camera sees. */
  video: HTMLVideoElement;
  /** The learner's selfie. */
  reference: HTMLImageElement;
  challenges: readonly LivenessChallenge[];
  onProgress?: (progress: VerificationProgress) => void;
  signal?: AbortSignal;
  loadEngine?: () => Promise<FaceEngine>;
};

/**
 * Least value of the score that scoresOf takes from the face or, failing that, from its box.
 */
const faceScoreMinimum = 0.6;
/**
 * Milliseconds for challenges and matching together. They start after the selfie has been read, so
 * a slow engine download doesn't use them up.
 */
const timeAllowed = 45_000;

const sleepMs = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/**
 * Refuses a selfie with no face, with several faces or without an embedding, so the camera loop
 * has a usable reference from its first round.
 */
async function readReference(engine: FaceEngine, reference: HTMLImageElement): Promise<number[]> {
  const { face: faces } = await engine.detect(reference);
  const embedding = faces.length === 1 ? faces[0]?.embedding : null;
  if (!embedding?.length) {
    throw new ShownError(
      'Your profile selfie must show one clear, front-facing face. Take and crop a new selfie.',
    );
  }
  return [...embedding];
}

/**
 * What the engine leaves out counts as 0 and so fails its threshold; missing data can't pass for a
 * match.
 */
function scoresOf(engine: FaceEngine, reference: number[], face: DetectedFace): Scores {
  const { embedding, live = 0, real = 0, faceScore, boxScore } = face;
  return {
    similarity: embedding?.length ? engine.match.similarity(reference, [...embedding]) : 0,
    live,
    real,
    score: faceScore || boxScore || 0,
  };
}

/**
 * All four must hold in the same frame. Similarity 0.72, live 0.6, real 0.5 and score 0.9 fail,
 * because real is below 0.55.
 */
const passes = ({ similarity, live, real, score }: Scores) =>
  similarity >= faceMatchThreshold &&
  live >= faceLivenessThreshold &&
  real >= faceLivenessThreshold &&
  score >= faceScoreMinimum;

/**
 * Applied after the thresholds: 0.49996 is refused, although it would round to 0.5.
 */
const rounded = (score: number) => Number(score.toFixed(4));

function proofOf({ similarity, live, real }: Scores, challenges: readonly LivenessChallenge[]) {
  return {
    method: verificationMethod,
    challenge: challenges.map(({ id }) => id).join(','),
    similarity: rounded(similarity),
    liveness_score: rounded(live),
    antispoof_score: rounded(real),
    nonce: newUuid(),
    completed_at: nowIso(),
  } satisfies VerificationProof;
}

/** Finds out whether the one living person before the camera is the one on the selfie. No frame leaves the device. */
export async function FaceVerifier({
  video,
  reference,
  challenges,
  onProgress,
  signal,
  loadEngine = loadFaceEngine,
}: Verification): Promise<VerificationProof> {
  const engine = await loadEngine();
  onProgress?.({ phase: 'reference', message: 'Reading your protected profile reference…' });
  const wanted = await readReference(engine, reference);
  const progress = followChallenges(challenges);
  // Stays null until a frame has been scored, which separates an unfinished challenge from a face
  // that didn't match when time runs out.
  let bestSimilarity: number | null = null;

  for (const end = performance.now() + timeAllowed; performance.now() < end; ) {
    // Looked at once per round, before the next frame is examined.
    if (signal?.aborted) throw new DOMException('Camera verification cancelled.', 'AbortError');
    const { face: faces, gesture } = await engine.detect(video);
    const [face] = faces;
    const challenge = progress.current();
    if (!face || faces.length > 1) {
      const message = face
        ? 'Only one person may be in the camera.'
        : 'Center your face inside the camera frame.';
      onProgress?.({ phase: 'live', completed: progress.completed(), message });
      await sleepMs(120);
    } else if (challenge) {
      const seen = gesture.map((one) => one.gesture);
      // The completed ids are read after this call, so the report includes whatever this frame has
      // finished, while the challenge shown is the one it was tested against.
      progress.take(challenge, face, seen);
      const completed = progress.completed();
      onProgress?.({ phase: 'challenge', completed, challenge, message: challenge.label });
      await sleepMs(100);
    } else {
      const scores = scoresOf(engine, wanted, face);
      // Keeps the best frame for the closing message. Similarities 0.31, 0.47 and 0.42 leave 0.47,
      // below 0.5, so the learner reads of a mismatch; a best of 0.6 that failed on liveness ends
      // as a timeout.
      bestSimilarity = Math.max(bestSimilarity ?? 0, scores.similarity);
      const message = 'Matching your live face to your profile picture…';
      onProgress?.({ phase: 'matching', completed: progress.completed(), message, scores });
      if (passes(scores)) return proofOf(scores, challenges);
      await sleepMs(120);
    }
  }
  throw new ShownError(
    bestSimilarity !== null && bestSimilarity < faceMatchThreshold
      ? 'The live face did not match the current profile selfie. Take a new profile selfie when eligible or use the supervised fallback.'
      : 'Camera verification timed out. Improve the lighting, remove face coverings, and try again.',
  );
}

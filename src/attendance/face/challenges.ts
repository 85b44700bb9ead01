import type { DetectedFace } from './faceEngine';

export type LivenessChallenge = { id: string; label: string };

export const livenessChallenges = (): LivenessChallenge[] => [
  { id: 'face_centered', label: 'Face the camera and keep your face centered' },
];

const gestures: Record<string, readonly string[]> = {
  face_centered: ['facing center'],
  blink: ['blink left eye', 'blink right eye'],
  turn_left: ['facing left'],
  turn_right: ['facing right'],
  head_up: ['head up'],
};

export const gestureMatches = (challenge: string, seen: readonly string[]): boolean =>
  (gestures[challenge] ?? []).some((gesture) => seen.includes(gesture));

/** For each eye the points of its lids, and those between which its height is measured. */
const eyes = [
  [374, 386, 443, 450],
  [145, 159, 223, 230],
] as const;

/** How far the eyes are open, as a part of their height; null when that can't be seen. */
export function eyeOpennessRatio({ mesh }: Pick<DetectedFace, 'mesh'>): number | null {
  if (mesh.length <= 450) return null;
  const distance = (one: number, other: number) =>
    Math.abs((mesh[one]?.[1] ?? Number.NaN) - (mesh[other]?.[1] ?? Number.NaN));
  const ratios = eyes
    .map(([upper, lower, top, bottom]) => distance(upper, lower) / distance(top, bottom))
    .filter(Number.isFinite);
  return ratios.length ? ratios.reduce((sum, ratio) => sum + ratio, 0) / ratios.length : null;
}

/** Follows the challenges frame by frame. Frames without exactly one face are not for it. */
export function followChallenges(challenges: readonly LivenessChallenge[]) {
  const completed: string[] = [];
  let inARow = 0;
  let widest = 0;
  let wereOpen = false;

  function blinks(face: DetectedFace, seen: readonly string[]): boolean {
    const ratio = eyeOpennessRatio(face);
    if (ratio === null) return false;
    widest = Math.max(widest, ratio);
    wereOpen ||= ratio >= 0.2;
    return wereOpen && (gestureMatches('blink', seen) || ratio <= Math.max(0.18, 0.72 * widest));
  }

  return {
    completed: () => [...completed],
    current: () => challenges.find(({ id }) => !completed.includes(id)),
    take({ id }: LivenessChallenge, face: DetectedFace, seen: readonly string[]): void {
      const isDone = id === 'blink' ? blinks(face, seen) : gestureMatches(id, seen);
      inARow = isDone ? inARow + 1 : 0;
      if (inARow < (id === 'blink' ? 1 : 2)) return;
      completed.push(id);
      inARow = 0;
    },
  };
}

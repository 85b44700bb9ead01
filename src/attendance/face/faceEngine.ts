import { assetUrl } from '@/app/config/addresses';
import { ShownError } from '@/app/http/reply';
import { once } from '@/app/once';

export type DetectedFace = {
  embedding?: readonly number[];
  /** Points on the face; the second coordinate is the height. */
  mesh: readonly (readonly (number | undefined)[])[];
  /** Scores from 0 to 1: a living person, no picture of one, and how surely it is a face. */
  live?: number;
  real?: number;
  faceScore?: number;
  boxScore?: number;
};

export type FaceEngine = {
  detect(
    image: HTMLImageElement | HTMLVideoElement,
  ): Promise<{ face: readonly DetectedFace[]; gesture: readonly { gesture: string }[] }>;
  match: { similarity(one: number[], other: number[]): number };
};

const faceModelsPath = 'face-models/';

const everyFrame = { enabled: true, skipFrames: 0, skipTime: 0 };
const settings = {
  backend: 'webgl',
  modelBasePath: assetUrl(faceModelsPath),
  warmup: 'face',
  cacheSensitivity: 0,
  filter: { enabled: true, equalization: true, flip: false },
  face: {
    enabled: true,
    detector: { rotation: true, return: false, maxDetected: 2, minConfidence: 0.6 },
    mesh: { enabled: true },
    iris: { enabled: false },
    emotion: { enabled: false },
    description: everyFrame,
    antispoof: everyFrame,
    liveness: everyFrame,
  },
  body: { enabled: false },
  hand: { enabled: false },
  object: { enabled: false },
  segmentation: { enabled: false },
  gesture: { enabled: true },
} as const;

async function startEngine(): Promise<FaceEngine> {
  const { Human } = await import('@vladmandic/human');
  const engine = new Human(settings);
  // Otherwise a model that failed to load would count as loaded ever after.
  engine.env.initial = true;
  await engine.load();
  if (!engine.models.stats().modelStats.every(({ loaded }) => loaded)) throw new Error('A model is missing.');
  await engine.warmup();
  return engine;
}

/** Loads some 11 MB the first time; the device keeps the models. A failed load is tried again by the next call. */
export const loadFaceEngine = once(() =>
  startEngine().catch(() => {
    throw new ShownError(
      'The face check could not be loaded. Check your connection and try again; it is needed only the first time.',
    );
  }),
);

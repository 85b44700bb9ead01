/** What a face must reach, each from 0 to 1: likeness to the selfie, and being a living person before the camera. */
export const faceMatchThreshold = 0.5;
export const faceLivenessThreshold = 0.55;

export const verificationMethod = 'on_device_face_liveness_v1';

/** That someone was recognised on the device. No picture is part of it. */
export type VerificationProof = {
  method: typeof verificationMethod;
  /** The ids of the challenges, joined by commas. */
  challenge: string;
  similarity: number;
  liveness_score: number;
  antispoof_score: number;
  nonce: string;
  completed_at: string;
};

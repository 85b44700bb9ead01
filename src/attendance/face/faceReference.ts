/*
 * Gets the learner's profile selfie as an image for the face comparison. Online it is fetched, and
 * the app keeps a copy on the way; offline, or when the fetch fails in a way that may pass, that
 * copy is used. A browser has no copy, so there the failure reaches the caller.
 */
import { base64ToBytes, bytesToBase64 } from '@/app/base64';
import { isNativeShell } from '@/app/config/config';
import { ShownError } from '@/app/http/reply';
import { deviceIsOffline, mayPass } from '@/app/http/retryable';
import { getOwnPhoto } from '@/app/offline/api';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import { readImage } from '@/app/ui/cropToSquareJpeg';

/**
 * Namespace and identity of the snapshot. Reading and saving share them, with the person's id in
 * between, so the two can't drift apart.
 */
const copy = ['biometric-reference', 'profile'] as const;

const base64ToJpegBlob = (text: string) => new Blob([base64ToBytes(text)], { type: 'image/jpeg' });

const blobToImage = (photo: Blob) =>
  readImage(photo).catch(() => {
    throw new ShownError('The profile selfie could not be read. Take it again.');
  });

/** Only the Android app keeps one, in its encrypted store. */
async function readCopy(actorId: number): Promise<Blob | null> {
  if (!isNativeShell) return null;
  const [namespace, identity] = copy;
  const kept = await readSnapshot<{ base64?: string }>(namespace, actorId, identity);
  return kept?.data.base64 ? base64ToJpegBlob(kept.data.base64) : null;
}

async function fetchSelfie(actorId: number): Promise<Blob> {
  const bytes = await getOwnPhoto();
  const [namespace, identity] = copy;
  // The answer is ignored: a device too full to keep the copy still gets the fetched selfie.
  if (isNativeShell) await saveSnapshot(namespace, actorId, identity, { base64: bytesToBase64(bytes) });
  return new Blob([new Uint8Array(bytes)], { type: 'image/jpeg' });
}

/** An older copy counts only while the server can't be reached. */
export async function readSelfie(actorId: number): Promise<Blob> {
  if (deviceIsOffline()) {
    const kept = await readCopy(actorId);
    if (kept) return kept;
    throw new ShownError(
      'Reconnect once after taking your profile selfie so Android can prepare encrypted offline camera attendance.',
    );
  }
  try {
    return await fetchSelfie(actorId);
  } catch (failure) {
    // A final refusal, such as 404 for a selfie that is gone, must not be covered by an older
    // copy. Without a usable copy the original failure is thrown.
    const kept = mayPass(failure) && (await readCopy(actorId));
    if (kept) return kept;
    throw failure;
  }
}

/** The picture with which the learner is compared. */
export const loadFaceReference = async (actorId: number) => blobToImage(await readSelfie(actorId));

/*
 * Opens the front camera, in a browser or inside the Android app, and turns failures into texts
 * people can act on. In the app the shell is asked for permission before the web interface is
 * used; in a browser getUserMedia itself brings up the question. The caller owns the stream and
 * has to hand it to stopCameraTracks, also when its own work fails.
 */
import { buildConfig } from '@/app/config/config';
import { ShownError } from '@/app/http/reply';
import { withheldText } from '@/app/secureAddress';
import { callShell, shellBridge } from '@/plugins/bridge';

const noCamera = 'This browser or device does not provide a protected camera interface.';

/**
 * Made at the moment of refusal, since the advice depends on whether the app's shell is there.
 */
const denied = () =>
  new ShownError(
    shellBridge()
      ? 'Camera permission was not allowed. Tap Open app settings, choose Permissions, and allow Camera, then return to Nimbra.'
      : 'Camera permission was blocked. Open this site’s permissions in the browser settings, allow Camera, then try again.',
  );

/** Where people find the switch when no question appears. */
export const cameraPermissionHelp = () =>
  withheldText('the camera') ??
  (shellBridge()
    ? 'If no camera prompt appears, open Android Settings → Apps → Nimbra School Records → Permissions → Camera → Allow only while using the app.'
    : `If no camera prompt appears, open the browser site controls or settings, allow Camera for ${new URL(buildConfig.webOrigin).host}, then reload this page.`);

const askShell = (action: 'requestCamera' | 'openAppSettings') =>
  callShell('NimbraNotifications', action, [], 'Android camera permission services are unavailable.');

/** Only the Android app has such a page. */
export const openAppPermissionSettings = () => void askShell('openAppSettings').catch(() => undefined);

/**
 * Without the shell this passes at once. In the app any answer other than "granted" ends the
 * opening.
 */
async function ensureCameraPermission(): Promise<void> {
  if (shellBridge() && (await askShell('requestCamera')) !== 'granted') throw denied();
}

/** Opens the camera that looks at the user. Whoever opens it stops it. */
export async function openFrontCamera(video: MediaTrackConstraints = {}): Promise<MediaStream> {
  await ensureCameraPermission();
  // Missing on pages without a secure connection, whatever the types say.
  const devices = navigator.mediaDevices as MediaDevices | undefined;
  if (!devices?.getUserMedia) throw new ShownError(withheldText('the camera') ?? noCamera);
  try {
    // The caller's wishes are spread last and would replace facingMode if they named it. A plain
    // 'user' is a preference, so a device without a front camera may still open another one.
    return await devices.getUserMedia({ audio: false, video: { facingMode: 'user', ...video } });
  } catch (failure) {
    const { name } = failure as DOMException;
    // A refusal needs other advice than a fault: the permission has to be changed, and closing
    // other apps wouldn't help.
    if (['NotAllowedError', 'PermissionDeniedError', 'SecurityError'].includes(name)) throw denied();
    throw new ShownError(
      name === 'NotReadableError'
        ? 'The camera is allowed but is busy in another app. Close other camera or video apps, then try again.'
        : 'The front camera could not start. Close other camera apps and try again.',
    );
  }
}

/**
 * Takes null and can be called repeatedly, as stopping an ended track does nothing. Tracks are
 * stopped one by one because a stream has no stop of its own.
 */
export function stopCameraTracks(stream: MediaStream | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/*
 * Finds out whether the browser may give the location and offers a way to allow it. On opening,
 * the effect reads the permission and the stored "Not now", and from both decides whether the
 * prompt is missing an answer. After that, enable asks the device itself and dismiss stores the
 * refusal for the session.
 */
import { useEffect, useRef, useState } from 'react';
import { withheldText } from '@/app/secureAddress';
import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';

type State = 'prompt' | 'granted' | 'denied';

/**
 * The keys are the codes of the browser's GeolocationPositionError.
 */
const errorTexts: Record<number, string> = {
  1: 'Location is blocked. Open this app or site in device settings, allow Location, and enable Precise location.',
  2: 'The device could not determine its location. Turn on GPS or Location Services and try again.',
  3: 'Location detection timed out. Move near a window or outdoors, then try again.',
};

function permissionPromptErrorText({ code }: { code: number }): string {
  return errorTexts[code] ?? 'This device could not verify location services.';
}

/** A device that can't say counts as one that has not been asked. */
async function permissionState(): Promise<State> {
  try {
    // Awaited inside the try, so that both a missing permissions API and a rejected query end in
    // 'prompt'.
    return (await navigator.permissions.query({ name: 'geolocation' })).state;
  } catch {
    return 'prompt';
  }
}

/** Whether the device gives its location, and the user's way to allow it. */
export function useLocationPermission(userId: number, required: boolean) {
  const [missing, setMissing] = useState(false);
  const [state, setState] = useState<State>('prompt');
  const [checking, setChecking] = useState(false);
  const withheld = withheldText('your location');
  const [message, setMessage] = useState(withheld ?? '');
  const closing = useRef(0);
  /** Holds that the user said "Not now", for this browser session. */
  const key = `nimbra:attendance-location-prompt:${userId}`;

  useEffect(() => {
    if (!required || !navigator.geolocation) return;
    // Turned off by the cleanup, so an answer that comes after unmounting or for another user's
    // key is dropped.
    let current = true;
    void permissionState().then((found) => {
      if (!current) return;
      setState(found);
      setMissing(found !== 'granted' && readStorageSafely(pageStorage('session'), key) !== 'dismissed');
    });
    return () => {
      current = false;
      clearTimeout(closing.current);
    };
  }, [required, key]);

  function enable() {
    setChecking(true);
    setMessage('');
    const onFound = ({ coords }: GeolocationPosition) => {
      setChecking(false);
      setState('granted');
      setMessage(`Location is ready · accuracy ${Math.round(coords.accuracy)} m.`);
      // Forgets an earlier "Not now", so that the prompt can appear again if the permission is
      // later taken back.
      removeStorageSafely(pageStorage('session'), key);
      // Leaves the accuracy in sight for 900 ms before the prompt closes; the cleanup cancels this
      // timer.
      closing.current = window.setTimeout(() => setMissing(false), 900);
    };
    const onFailed = (error: GeolocationPositionError) => {
      setChecking(false);
      setState('denied');
      setMessage(permissionPromptErrorText(error));
    };
    // A maximumAge of 0 demands a fresh position instead of a cached one, and after 20 seconds the
    // attempt ends in onFailed with code 3.
    const options = { enableHighAccuracy: true, timeout: 20_000, maximumAge: 0 };
    navigator.geolocation.getCurrentPosition(onFound, onFailed, options);
  }

  function dismiss() {
    writeStorageSafely(pageStorage('session'), key, 'dismissed');
    setMissing(false);
  }

  return { missing, withheld, state, checking, message, enable, dismiss };
}

/** A phone that goes dark while its owner reads or waits would count as left. Returns the function that lets it rest again. */
export function keepScreenOn(): () => void {
  let isNeeded = true;
  let lock: WakeLockSentinel | undefined;
  const ask = async () => {
    if (document.visibilityState !== 'visible') return;
    // Refused on a low battery, and unknown to older browsers.
    const granted = await navigator.wakeLock?.request('screen').catch(() => undefined);
    if (isNeeded) lock = granted;
    else void granted?.release();
  };
  void ask();
  document.addEventListener('visibilitychange', ask);
  return () => {
    isNeeded = false;
    document.removeEventListener('visibilitychange', ask);
    void lock?.release();
  };
}

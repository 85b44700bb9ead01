type Platform = 'android' | 'ios' | 'desktop';

type AppNavigator = Navigator & { standalone?: boolean; userAgentData?: { platform?: string } };

/** True when the client runs as an installed web app. */
export function isStandalone(): boolean {
  if ((navigator as AppNavigator).standalone) return true;
  return ['standalone', 'fullscreen', 'minimal-ui'].some(
    (mode) => window.matchMedia(`(display-mode: ${mode})`).matches,
  );
}

export function detectPlatform(device: AppNavigator = navigator): Platform {
  const platform = device.userAgentData?.platform || device.platform || '';
  const description = `${platform} ${device.userAgent}`;
  if (/android/i.test(description)) return 'android';
  // An iPad calls itself a Mac, but no Mac has a touch screen.
  const isTouchMac = platform === 'MacIntel' && device.maxTouchPoints > 1;
  return isTouchMac || /iphone|ipad|ipod/i.test(description) ? 'ios' : 'desktop';
}

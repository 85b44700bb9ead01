/**
 * Names the device by its platform; an empty answer moves on too.
 */
type AgentData = { platform?: string };

export function deviceName(fallback: string): string {
  const { userAgentData } = navigator as Navigator & { userAgentData?: AgentData };
  return userAgentData?.platform || navigator.platform || fallback;
}

/*
 * Turns a listening host into http links: a wildcard becomes the machine's own addresses, while
 * another host is used as it stands.
 */
import { isIPv6 } from 'node:net';
import type { networkInterfaces } from 'node:os';

const everywhere: Record<string, string[] | undefined> = { '0.0.0.0': ['IPv4'], '::': ['IPv4', 'IPv6'] };

/** Where browsers find a server that listens on this host. */
export function ownAddresses(
  host: string,
  port: number,
  interfaces: ReturnType<typeof networkInterfaces>,
): string[] {
  const addressOf = (name: string) => `http://${isIPv6(name) ? `[${name}]` : name}:${port}`;
  const families = everywhere[host];
  if (!families) return [addressOf(host)];
  const usable = Object.values(interfaces)
    .flatMap((own) => own ?? [])
    // Browsers can't open link-local ones.
    .filter(({ family, address }) => families.includes(family) && !/^fe[89ab]/i.test(address));
  const ofNetwork = usable.filter(({ internal }) => !internal);
  // Loopback is a fallback here, not an addition.
  return (ofNetwork.length > 0 ? ofNetwork : usable).map(({ address }) => addressOf(address));
}

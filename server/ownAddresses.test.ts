/*
 * Feeds hand-made interface lists to ownAddresses and compares the links it returns for hosts
 * given by name or number and for the two wildcards.
 */
import type { NetworkInterfaceInfo } from 'node:os';
import { expect, test } from 'vitest';
import { ownAddresses } from './ownAddresses.ts';

const at = (address: string, internal = false) =>
  ({ address, internal, family: address.includes(':') ? 'IPv6' : 'IPv4' }) as NetworkInterfaceInfo;
const alone = { lo: [at('127.0.0.1', true), at('::1', true)] };
const inNetwork = {
  ...alone,
  wlan0: [at('192.168.1.10'), at('fe80::1c2f:9aff:fe3b:1'), at('2001:db8::10')],
  eth0: [at('10.0.0.7')],
};

// For '::' both families count but fe80:: is dropped, so wlan0 gives two links and eth0 one.
// Loopback appears for a wildcard when the machine has nothing else.
test.each([
  ['127.0.0.1', inNetwork, ['http://127.0.0.1:4310']],
  ['records.school', inNetwork, ['http://records.school:4310']],
  ['::1', inNetwork, ['http://[::1]:4310']],
  ['0.0.0.0', inNetwork, ['http://192.168.1.10:4310', 'http://10.0.0.7:4310']],
  ['::', inNetwork, ['http://192.168.1.10:4310', 'http://[2001:db8::10]:4310', 'http://10.0.0.7:4310']],
  ['0.0.0.0', alone, ['http://127.0.0.1:4310']],
])('a server that listens on %s is opened at an address that leads there', (host, interfaces, addresses) => {
  expect(ownAddresses(host, 4310, interfaces)).toEqual(addresses);
});

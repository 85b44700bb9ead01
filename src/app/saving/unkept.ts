import type { OfflineOperation } from './offlineOperation';

/** What the device could not keep, by id: it stands in this page alone. */
export const unkept = new Map<string, OfflineOperation>();

export const unkeptCount = () => unkept.size;

/** How many of these the server may still take. */
export const unsentCount = () => [...unkept.values()].filter(({ status }) => status === 'pending').length;

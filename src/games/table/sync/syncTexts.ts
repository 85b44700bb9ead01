/** Where the open game stands, as its page says it. */
export const syncTexts = {
  checking: 'Checking connection…',
  loaded: 'Loaded from this device · Syncing…',
  kept: 'Saved on this device · Syncing…',
  notKept: 'Syncing · Device storage unavailable',
  synced: 'Synced',
  refused: 'Move needs review · Refreshing…',
  waiting: 'Saved on this device · Will retry when connected',
  offline: 'Offline · Showing this device’s board',
  notHere: 'This match isn’t on this device yet. It opens when you are online again.',
  reconnecting: 'Showing this device’s board · Reconnecting…',
};

type SynchronizationState = {
  online: boolean;
  busy: boolean;
  /** How many writes wait on the device, and how many of them the server has refused; null while that isn't known. */
  waiting: number | null;
  refused?: number;
  /** What was typed a moment ago: about to leave, or on the open page alone because the device could not keep it. */
  edits?: 'saved' | 'saving' | 'unkept';
  /** Some of what the device had kept can no longer be read: nobody knows whether all has reached the server. */
  setAside?: boolean;
};

type SynchronizationTexts = {
  label: string;
  heading: string;
  text: string;
  /** What to say in place of an empty list. */
  nothingWaits?: string;
};

export function synchronizationTexts(state: SynchronizationState): SynchronizationTexts {
  const { online, busy, waiting, refused = 0, edits = 'saved', setAside } = state;
  if (edits === 'unkept') {
    return {
      label: `${online ? 'Online' : 'Offline'} · Not kept on this device`,
      heading: 'Changes not kept on this device',
      text: 'The last changes stand on the open page alone. Keep it open until it says that they are saved.',
    };
  }
  if (!online) {
    return {
      label: waiting ? `Offline · ${waiting} pending` : 'Offline',
      heading: 'Offline mode',
      text: 'Changes are saved on this device and will synchronize automatically when the connection returns.',
      nothingWaits: 'Offline. New changes will be kept on this device until reconnection.',
    };
  }
  if (busy) {
    return {
      label: 'Online · Synchronizing',
      heading: 'Online and synchronizing',
      text: 'The latest authorized workspace and saved changes are being synchronized.',
    };
  }
  if (waiting) {
    return {
      label: `Online · ${waiting} pending`,
      heading: 'Online with changes waiting',
      text:
        refused === waiting
          ? 'The server has refused these changes. Each says why: retry it, or remove it.'
          : 'Synchronization will retry automatically. Open a failed item below if it needs attention.',
    };
  }
  if (edits === 'saving') {
    return {
      label: 'Online · Saving',
      heading: 'Online and saving',
      text: 'The last changes on the open page have yet to reach the server.',
    };
  }
  if (waiting === null) {
    return { label: 'Online', heading: 'Online', text: 'Looking for changes that wait on this device…' };
  }
  if (setAside) {
    return {
      label: 'Online · Check your last changes',
      heading: 'Some changes could not be read',
      text: 'Some of what this device had kept can no longer be read. It was set aside, and nothing was written over it. Look whether your last marks and scores are there.',
    };
  }
  return {
    label: 'Online · Synchronized',
    heading: 'Online and synchronized',
    text: 'All queued Class Record, Daily Attendance, and SF2 changes have reached the server.',
    nothingWaits: 'Synchronized. There are no pending offline changes.',
  };
}

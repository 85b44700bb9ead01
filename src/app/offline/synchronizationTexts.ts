type SynchronizationState = { online: boolean; busy: boolean; waiting: number };

type SynchronizationTexts = { label: string; heading: string; text: string };

export function synchronizationTexts({ online, busy, waiting }: SynchronizationState): SynchronizationTexts {
  if (!online) {
    return {
      label: waiting > 0 ? `Offline · ${waiting} pending` : 'Offline',
      heading: 'Offline mode',
      text: 'Changes are saved on this device and will synchronize automatically when the connection returns.',
    };
  }
  if (busy) {
    return {
      label: 'Online · Synchronizing',
      heading: 'Online and synchronizing',
      text: 'The latest authorized workspace and saved changes are being synchronized.',
    };
  }
  if (waiting > 0) {
    return {
      label: `Online · ${waiting} pending`,
      heading: 'Online with changes waiting',
      text: 'Synchronization will retry automatically. Open a failed item below if it needs attention.',
    };
  }
  return {
    label: 'Online · Synchronized',
    heading: 'Online and synchronized',
    text: 'All queued Class Record, Daily Attendance, and SF2 changes have reached the server.',
  };
}

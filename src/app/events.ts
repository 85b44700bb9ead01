/** The window events by which screens that are open at the same time learn of each other's changes. */
export type AppEvents = {
  'nimbra:attendance:changed': { source?: string; section_id?: number; date?: string } | undefined;
  /** The account has other functions than this device knows; it may have lost the one in which the user works. */
  'nimbra:function-lost': undefined;
  'nimbra:health-changed': undefined;
  'nimbra:learner-information-changed': undefined;
  /** What was pressed got no answer. */
  'nimbra:answer-lost': undefined;
  /** The same, once no dialog is open any more. */
  'nimbra:maybe-saved': undefined;
  'nimbra:tavrel-offline-changed': undefined;
  'nimbra:tavrel-data-synced': { processed: number };
  'nimbra:notifications-updated': { unreadCount?: number } | undefined;
  'nimbra:exam-submission-changed': undefined;
  'nimbra:exam-state': undefined;
  'nimbra:inventory-queue-changed': { pending: number };
  'nimbra:inventory-sync-needed': { pending: number };
  'nimbra:inventory-data-synced': { processed: number };
  'nimbra:pdf-preview': { url?: string; title?: string };
  'nimbra:scrabble-games-changed': undefined;
  'nimbra:scrabble-profile-updated': undefined;
  'nimbra:scrabble-guide-requested': undefined;
  'nimbra:chess-profile-updated': undefined;
};

type EventsWithoutDetail = {
  [K in keyof AppEvents]: undefined extends AppEvents[K] ? K : never;
}[keyof AppEvents];

export function announce(name: EventsWithoutDetail): void;
export function announce<K extends keyof AppEvents>(name: K, detail: AppEvents[K]): void;
export function announce(name: string, detail?: unknown): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Returns the unsubscribe function. */
export function listen<K extends keyof AppEvents>(
  name: K,
  handler: (detail: AppEvents[K]) => void,
): () => void {
  const onEvent = (event: Event) =>
    handler((event as CustomEvent<AppEvents[K]>).detail ?? (undefined as AppEvents[K]));
  window.addEventListener(name, onEvent);
  return () => window.removeEventListener(name, onEvent);
}

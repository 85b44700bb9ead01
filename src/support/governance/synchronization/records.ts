/** Attendance that was taken offline, and what became of it, as the server sends it. */

export type SyncStatus = 'pending' | 'synchronized' | 'failed' | 'conflicting';

export type SynchronizationRecord = {
  id: number;
  uuid: string;
  status: SyncStatus;
  student: string;
  section: string | null;
  attendance_date: string | null;
  requested_status: string | null;
  device: string | null;
  user: string | null;
  last_sync: string | null;
  retry_count: number;
  retry_status: string | null;
  resolution_rule: string | null;
};

export type SyncSummary = Partial<Record<SyncStatus, number>> & { last_sync?: string | null };

export type SynchronizationLedger = {
  summary?: SyncSummary;
  rules?: string[];
  records?: SynchronizationRecord[];
};

import { deviceRecords } from '@/app/offline/deviceRecords';
import type { OfflineOperation } from './offlineOperation';

export const outboxStore = deviceRecords<OfflineOperation>('outbox');

/*
 * Turns the counts per synchronization status into a share, a heading and two texts, and gives the
 * statuses their labels and icons. Pending, failed and conflicting operations weigh alike: a
 * single one of them switches the verdict from clear to needing attention.
 */
import { CircleCheck, Clock, type LucideIcon, Shield, TriangleAlert } from 'lucide-react';
import { grouped } from '@/app/ui/counted';
import type { SyncStatus, SyncSummary } from './records';

export const syncStatuses: { key: SyncStatus; label: string; icon: LucideIcon }[] = [
  { key: 'pending', label: 'Pending', icon: Clock },
  { key: 'synchronized', label: 'Synchronized', icon: CircleCheck },
  { key: 'failed', label: 'Failed', icon: TriangleAlert },
  { key: 'conflicting', label: 'Conflicting', icon: Shield },
];

/** What the counts of the ledger come to. */
export function syncVerdict(summary: SyncSummary) {
  // A status the summary leaves out becomes NaN and then 0, so a partial summary still adds up.
  const count = (status: SyncStatus) => Number(summary[status]) || 0;
  const attention = count('pending') + count('failed') + count('conflicting');
  const total = attention + count('synchronized');
  // With nothing counted, 0 / 0 would be NaN, so an empty ledger stands at 100 instead.
  const share = total > 0 ? (count('synchronized') / total) * 100 : 100;
  if (attention > 0) {
    return {
      total,
      attention,
      share,
      heading: 'Synchronization needs attention',
      line: `${grouped(attention)} operation(s) require review`,
      text: 'Open pending, failed, or conflicting operations below and use the safe retry workflow after verifying the source evidence.',
    };
  }
  // Nothing needs attention here, so total alone tells a finished ledger from an empty one.
  return {
    total,
    attention,
    share,
    heading: total > 0 ? 'All offline changes synchronized' : 'No offline changes waiting',
    line: 'Ledger is clear',
    text: 'Nimbra found no unresolved offline operation in your authorized sections.',
  };
}

import { Badge } from '@/app/ui/Badge';
import { statusTone } from './vocabulary';

export function InventoryStatusPill({ value }: { value: string | null | undefined }) {
  return <Badge tone={statusTone(value)}>{(value || 'unknown').replaceAll('_', ' ')}</Badge>;
}

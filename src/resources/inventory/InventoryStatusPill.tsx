/*
 * Shows a status as a badge: "not_returned" reads "not returned", an empty value "unknown", and
 * the tone follows the value unless given.
 */
import { Badge } from '@/app/ui/Badge';
import { statusTone } from './vocabulary';

type Props = {
  value: string | null | undefined;
  tone?: ReturnType<typeof statusTone>;
};

export function InventoryStatusPill({ value, tone = statusTone(value) }: Props) {
  return <Badge tone={tone}>{(value || 'unknown').replaceAll('_', ' ')}</Badge>;
}

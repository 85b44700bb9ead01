/*
 * Shows a status in words, toned as success once it is settled, else as warning.
 */
import { Badge } from '@/app/ui/Badge';
import { inWords } from './registerRules';

const settled = ['reviewed', 'resolved', 'closed'];

export const StatusBadge = ({ status }: { status: string }) => (
  <Badge tone={settled.includes(status) ? 'success' : 'warning'}>{inWords(status)}</Badge>
);

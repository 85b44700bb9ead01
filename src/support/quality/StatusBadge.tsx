/*
 * Shows a status code as a labelled badge, coloured by a class built from the code.
 */
import { Badge } from '@/app/ui/Badge';
import { dataQualityStatusLabel } from './statuses';
import './statuses.css';

export const StatusBadge = ({ status }: { status: string }) => (
  <Badge className={`quality-status quality-status--${status}`}>{dataQualityStatusLabel(status)}</Badge>
);

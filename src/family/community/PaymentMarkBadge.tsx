/*
 * Turns the payment mark of a family into a badge with a matching tone, icon and wording.
 */
import { CircleAlert, CircleCheck, Clock } from 'lucide-react';
import { Badge } from '@/app/ui/Badge';
import type { PaymentMark } from './familyPayments';

const marks = {
  paid: { tone: 'success', icon: CircleCheck, text: 'Fully paid' },
  partial: { tone: 'warning', icon: Clock, text: 'Partially paid' },
  unpaid: { tone: 'neutral', icon: CircleAlert, text: 'Unpaid' },
  none: { tone: 'neutral', icon: CircleAlert, text: 'No contribution due' },
} as const;

export function PaymentMarkBadge({ mark, text }: { mark: PaymentMark; text?: string }) {
  // A text that is passed in replaces only the usual wording; tone and icon still follow the mark.
  // Only null or undefined falls back, so an empty string is shown as given.
  const { tone, icon: Icon, text: usual } = marks[mark];
  return (
    <Badge tone={tone}>
      <Icon size={14} aria-hidden />
      <span className="badge__words">{text ?? usual}</span>
    </Badge>
  );
}

import { Badge } from '@/app/ui/Badge';

/** As the dial colours them: both ends need someone soon. */
const tones = {
  'Severely wasted': 'danger',
  Wasted: 'warning',
  Normal: 'success',
  Overweight: 'warning',
  Obese: 'danger',
} as const;

type Props = { category: string | null | undefined /** Said without one. */; blank?: string };

/** A BMI category at a glance. */
export const CategoryChip = ({ category, blank = 'Not measured' }: Props) => (
  <Badge tone={tones[category as keyof typeof tones]}>{category || blank}</Badge>
);

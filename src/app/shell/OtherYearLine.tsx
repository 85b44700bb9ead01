import type { AccessFlags, SchoolContext } from '@/app/access/types';
import { useToday } from '@/app/dates/useToday';
import { Button } from '@/app/ui/Button';
import { otherYear } from './otherYear';
import type { ScopeSwitch } from './useScopeSwitch';
import './OtherYearLine.css';

type Props = { context: SchoolContext; access: AccessFlags; scopeSwitch: ScopeSwitch };

/** The choice of a school year outlives the day on which something was looked up in it. */
export function OtherYearLine({ context, access, scopeSwitch: { chosen, choose } }: Props) {
  const [today] = useToday();
  const other = otherYear(context, access, today);
  if (!other) return null;
  const { text, usual, wayThere } = other;
  const school_id = context.school?.id ?? context.school_id;
  return (
    <p className="other-year" data-print="hide">
      {text}
      <Button
        variant="quiet"
        size="sm"
        busy={chosen !== null}
        onClick={() => void choose({ school_id, school_year_id: usual.id })}
      >
        {wayThere}
      </Button>
    </p>
  );
}

import { useSearchParams } from 'react-router';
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
  const [params] = useSearchParams();
  const other = otherYear(context, access, today);
  // A family's page may show a year of its own.
  const yearOfPage = Number(params.get('school_year_id')) || context.school_year?.id;
  if (!other || yearOfPage !== context.school_year?.id) return null;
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

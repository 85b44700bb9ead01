import type { AccessFlags, SchoolContext, SchoolYear } from '@/app/access/types';

const startOf = ({ start_date }: SchoolYear) => start_date ?? '';

/** What is said while the workspace shows another school year than the one that opens by itself, and the way to that one. */
export function otherYear(
  { school_year: shown, scope_options }: SchoolContext,
  { canManageRecords, canEncode }: Pick<AccessFlags, 'canManageRecords' | 'canEncode'>,
  today: string,
): { text: string; usual: SchoolYear; wayThere: string } | null {
  const years = scope_options?.school_years ?? [];
  // After the end of a year there may be no present one: then the newest opens.
  const usual =
    years.find(({ is_current }) => is_current) ??
    years.reduce<SchoolYear | undefined>(
      (newest, year) => (newest && startOf(newest) >= startOf(year) ? newest : year),
      undefined,
    );
  if (!shown || !usual || usual.id === shown.id) return null;
  const name = `This is the school year ${shown.label}`;
  const isBehind = startOf(shown) <= startOf(usual) && startOf(usual) <= today;
  return {
    text: canManageRecords || canEncode ? `${name}: new learners, marks and grades go there.` : `${name}.`,
    usual,
    wayThere: `${isBehind ? 'Back to' : 'Open'} ${usual.label}`,
  };
}

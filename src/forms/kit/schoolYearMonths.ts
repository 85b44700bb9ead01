import { currentManilaMonth, isMonth, shiftMonth } from '@/app/dates/calendarDates';

/** The months (YYYY-MM) of a school year that have begun, at most twelve. */
export function schoolYearMonths(
  startDate: string | null | undefined,
  endDate: string | null | undefined,
  currentMonth = currentManilaMonth(),
): string[] {
  const start = (startDate ?? '').slice(0, 7);
  const end = (endDate || currentMonth).slice(0, 7);
  if (!isMonth(start)) return [];
  return Array.from({ length: 12 }, (_, index) => shiftMonth(start, index)).filter(
    (month) => month <= end && month <= currentMonth,
  );
}

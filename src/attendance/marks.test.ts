/*
 * Checks the counting of marks on one date, over learners with a whole-day mark, with marks by
 * period, with none, and excluded on that date.
 */
import { expect, test } from 'vitest';
import { palcCountsOn } from './marks';

test('a date counts the mark of each period, or of the day, and those without a mark not at all', () => {
  const learner = (id: number, date: string, status: 'present' | 'late' | null) => ({
    id,
    name: `Learner ${id}`,
    records: [{ date, status }],
  });
  const students = [
    learner(1, '2026-10-05', 'present'),
    learner(2, '2026-10-05', 'late'),
    learner(3, '2026-10-05', null),
    learner(4, '2026-10-06', 'present'),
    { ...learner(6, '2026-10-05', 'present'), excluded_dates: ['2026-10-05'] },
    {
      ...learner(5, '2026-10-05', 'present'),
      records: [
        {
          date: '2026-10-05',
          status: 'present' as const,
          periods: (['present', 'absent', null] as const).map((status, id) => ({ id, status })),
        },
      ],
    },
  ];
  // Present are learner 1 and the first period of learner 5, whose second gives the absence.
  // Learner 4 has another date and learner 6 is excluded.
  expect(palcCountsOn({ students }, '2026-10-05')).toEqual({
    present: 2,
    absent: 1,
    late: 1,
    cutting_class: 0,
  });
});

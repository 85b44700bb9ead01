/*
 * Renders the personal health page and the monthly reminder in a browser and checks them through
 * roles and visible text. The fixtures hold one approved and one pending measurement plus one
 * month that is due, which is enough to tell results from waiting entries. The casts let them
 * carry only the fields that these tests need.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { HealthMeasurement, HealthMonthSlot, HealthWorkspaceData } from '../records';
import { MonthlyReminder } from './MonthlyReminder';
import { PersonalHealthPage } from './PersonalHealthPage';

/**
 * The id also sets the month and the BMI: id 1 gives 2026-06-17 and 18, id 2 gives 2026-07-17 and
 * 19. The month has a fixed leading zero, so ids above 4 would make invalid dates.
 */
const measured = (id: number, height_cm: number, review_status: string) =>
  ({
    id,
    term: 1,
    measurement_date: `2026-0${5 + id}-17`,
    height_cm,
    weight_kg: 42,
    bmi: 17 + id,
    bmi_category: 'Normal',
    review_status,
  }) as HealthMeasurement;

const approved = measured(1, 155.4, 'approved');
/**
 * Due and without a record, so it opens for exactly those who may measure.
 */
const july = { month: '2026-07', label: 'July 2026', term: 1, record: null, is_due: true } as HealthMonthSlot;

const dataOf = (can_self_measure: boolean) =>
  ({
    permissions: { personal_view: true, can_self_measure },
    terms: [],
    personal: {
      student: { id: 7, name: 'Dela Cruz, Juan' },
      latest: approved,
      history: [approved, measured(2, 170, 'pending')],
      term_comparison: [{ term: 1, record: approved }],
      evidence: { latest: null, comparison: null, review_flags: [], model_status: 'Approved measurements' },
      monthly_calendar: [july],
    },
  }) as unknown as HealthWorkspaceData;

test.each([true, false])('who may measure themselves (%s) can add a month that is missing', async (may) => {
  // One spy stands in for all the callbacks; the check on its argument tells that it was the month
  // which was passed on.
  const open = vi.fn();
  const screen = await render(
    <PersonalHealthPage
      data={dataOf(may)}
      onPrint={open}
      onAdd={open}
      onAddMonth={open}
      onOpenHistory={open}
    />,
  );
  const month = screen.getByRole('button', { name: /July 2026/ });
  // Counts the elements because in one of the two cases the button must be absent.
  expect(screen.getByRole('button', { name: 'Add measurement' }).elements()).toHaveLength(may ? 1 : 0);
  if (may) {
    await month.click();
    expect(open).toHaveBeenCalledWith(july);
  } else {
    await expect.element(month).toBeDisabled();
  }
  // What waits for review stands in the table alone, without a result.
  const latest = screen.getByRole('region', { name: 'Latest personal health measurement' });
  // The pending record is later and taller at 170 cm, so this would fail if it were shown as the
  // latest.
  await expect.element(latest).toHaveTextContent('155.4 cm');
  // 19 is the BMI of id 2, and the badge follows it at once. A category shown between them would
  // break the match.
  await expect.element(screen.getByRole('row', { name: /170 cm/ })).toHaveTextContent('19Awaiting review');
});

test('the reminder stays away once it was put off, until another month is missing', async () => {
  const prompt = { required: true, month: '2026-07', month_label: 'July 2026', term: 1, message: '' };
  const screen = await render(<MonthlyReminder prompt={prompt} onAdd={() => {}} />);
  await screen.getByRole('button', { name: 'Not now' }).click();
  // The copy has equal values but is a new object, as after a refetch: the month must count, not
  // the identity of the prompt.
  await screen.rerender(<MonthlyReminder prompt={{ ...prompt }} onAdd={() => {}} />);
  expect(screen.getByRole('dialog').elements()).toEqual([]);
  // Only the month and its label change, on the same mounted component, so its remembered month is
  // still July.
  await screen.rerender(
    <MonthlyReminder prompt={{ ...prompt, month: '2026-08', month_label: 'August 2026' }} onAdd={() => {}} />,
  );
  await expect.element(screen.getByRole('dialog', { name: 'Add your August 2026 BMI record' })).toBeVisible();
});

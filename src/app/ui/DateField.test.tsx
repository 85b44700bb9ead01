/*
 * Drives the day and month fields in a real browser, since the outcome hangs on native validity,
 * blur and form submission. The tests pair what the field shows with what it passes on, first
 * standing alone and then inside a form, where leaving it has another effect.
 */
import { type FormEvent, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { DateField } from './DateField';

test('a half-typed year chooses no other day, and on leaving the field names the day shown', async () => {
  const choose = vi.fn();
  const field = (value: string) => (
    <DateField label="Day" type="date" value={value} max="2027-03-31" onChange={choose} />
  );
  const screen = await render(field('2026-10-05'));
  const day = screen.getByLabelText('Day');
  // The year 0002 lies before the field's default minimum of 2000-01-01, so the input is invalid:
  // the text stays in sight, but `onChange` isn't called.
  await day.fill('0002-10-05');
  await expect.element(day).toHaveValue('0002-10-05');
  expect(choose).not.toHaveBeenCalled();
  // Outside a form, blur drops the typed text and goes back to `value`.
  (day.element() as HTMLElement).blur();
  await expect.element(day).toHaveValue('2026-10-05');

  await day.fill('2026-09-05');
  expect(choose).toHaveBeenCalledWith('2026-09-05');
  await screen.rerender(field('2026-09-05'));
  (day.element() as HTMLElement).blur();
  // Another control of the screen goes back.
  await screen.rerender(field('2026-10-05'));
  // The new `value` differs from the one the text was typed over, so the field takes it on.
  await expect.element(day).toHaveValue('2026-10-05');
});

test('a form is not saved with the former date while its field shows one that is too late', async () => {
  // A submission that did get through would otherwise load another page and end the test.
  const save = vi.fn((event: FormEvent) => event.preventDefault());
  const screen = await render(
    <form onSubmit={save}>
      <DateField label="Birthdate" type="date" value="2012-03-04" max="2026-10-06" onChange={vi.fn()} />
      <button type="submit">Save</button>
    </form>,
  );
  const birthdate = screen.getByLabelText('Birthdate');
  await birthdate.fill('2032-03-04');
  await screen.getByText('Save').click();
  await expect.element(birthdate).toHaveValue('2032-03-04');
  // The date is past `max`, so the browser's own validation stops the submission before `save` is
  // reached.
  expect(save).not.toHaveBeenCalled();
});

test('a month is chosen from a list, within its limits or near the one shown', async () => {
  const choose = vi.fn();
  const field = (limits: object) => (
    <DateField label="Month" type="month" value="2026-10" onChange={choose} {...limits} />
  );
  const screen = await render(field({ min: '2026-06', max: '2027-03' }));
  const month = screen.getByLabelText('Month');
  const choices = () => [...(month.element() as HTMLSelectElement).options].map(({ text }) => text);
  // June to December 2026 makes seven months, January to March 2027 three more: ten.
  expect([choices().length, choices()[0], choices().at(-1)]).toEqual([10, 'June 2026', 'March 2027']);
  await month.selectOptions('September 2026');
  expect(choose).toHaveBeenCalledWith('2026-09');
  // October lies before the new minimum but is still listed, being the month shown; without a
  // maximum the list ends a year after it.
  await screen.rerender(field({ min: '2026-11', max: null }));
  expect([choices()[0], choices().at(-1)]).toEqual(['October 2026', 'October 2027']);
});

/**
 * The earliest due date follows the borrowed one, so a change in one field can make the other
 * valid.
 */
function Loan({ save }: { save: (due: string) => void }) {
  const [borrowed, setBorrowed] = useState('2026-10-06');
  const [due, setDue] = useState('2026-10-13');
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        // Hands over the state, not the input's text, so the test notices when the two differ.
        save(due);
      }}
    >
      <DateField label="Borrowed" type="date" required value={borrowed} onChange={setBorrowed} />
      <DateField label="Due" type="date" required min={borrowed} value={due} onChange={setDue} />
      <button type="submit">Save</button>
    </form>
  );
}

test('a date that another field of the form makes possible is saved as it is shown', async () => {
  const save = vi.fn();
  const screen = await render(<Loan save={save} />);
  // The 5th is before the borrowed date, the 6th, so typing alone doesn't pass it on. Moving to
  // the other field does: in a form, blur reports the date even beyond its limits. Borrowed on the
  // 1st then makes it valid.
  await screen.getByLabelText('Due').fill('2026-10-05');
  await screen.getByLabelText('Borrowed').fill('2026-10-01');
  await screen.getByText('Save').click();
  await expect.element(screen.getByLabelText('Due')).toHaveValue('2026-10-05');
  expect(save).toHaveBeenCalledWith('2026-10-05');
});

function Visit() {
  const [day, setDay] = useState('2026-10-06');
  return (
    <form>
      <DateField label="Day" type="date" value={day} onChange={setDay} />
      <button type="button" onClick={() => setDay('2026-10-06')}>
        Go on with it
      </button>
    </form>
  );
}

test('a form that gets back the date it began with shows it', async () => {
  const screen = await render(<Visit />);
  // The field must note that its value is now the 1st. If it still remembered the 6th as its
  // starting point, the return to the 6th would look like no change and the 1st would stay in
  // sight.
  await screen.getByLabelText('Day').fill('2026-10-01');
  await screen.getByText('Go on with it').click();
  await expect.element(screen.getByLabelText('Day')).toHaveValue('2026-10-06');
});

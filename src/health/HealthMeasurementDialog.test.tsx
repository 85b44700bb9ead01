/*
 * Exercises the measurement dialog from key press to request against a test server that answers
 * both the BMI previews and the saves. Most tests go through `open`, which mounts the dialog in an
 * owner that closes it as a real page would and notes the callbacks in order. `bodies` then
 * reduces the requests to the saves, so that previews do not disturb the counts. The cases cover
 * keyboard use, the choice of learner, terms, late or lost answers, kept drafts, height units and
 * review.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setAuthToken } from '@/app/http/apiClient';
import { alignScopeWithUser } from '@/app/http/schoolScope';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { untilKept } from '@/app/saving/testTexts';
import { HealthMeasurementDialog } from './HealthMeasurementDialog';
import type { HealthPermissions } from './records';

const ana = { id: 31, name: 'Reyes, Ana', section_id: 4, section_name: 'Rosal', sex: 'F' };
const begun = { student_id: 31, section_id: 4, measurement_date: '2026-06-15' };
/**
 * The casts allow naming just the permissions that matter here; the others are undefined and count
 * as not given.
 */
const nurse = { can_edit_scoped: true, can_override_height: true } as HealthPermissions;
const learner = { personal_view: true, can_self_measure: true } as HealthPermissions;

/**
 * Previews are sent while values are being entered, so each fake server has to tell them from
 * saves.
 */
const isPreview = ({ url }: SentRequest) => url === '/health/bmi-preview';
const screened = { data: { data: { bmi: 19.1, bmi_category: 'Normal' } } };

type OwnerProps = { permissions: HealthPermissions; record: object; called: string[] };

/**
 * Holds the open state itself, so that closing really unmounts the form. `called` shows the order
 * of the callbacks as well as their number.
 */
function Owner({ permissions, record, called }: OwnerProps) {
  const [isOpen, setOpen] = useState(true);
  return (
    <HealthMeasurementDialog
      open={isOpen}
      record={{ ...begun, ...record }}
      data={{ permissions, student_options: [ana] }}
      scope={{ school_id: 1, school_year_id: 3 }}
      onSaved={() => called.push('saved')}
      onClose={() => {
        called.push('closed');
        setOpen(false);
      }}
    />
  );
}

async function open(permissions = nurse, record = {}) {
  const called: string[] = [];
  const screen = await render(<Owner permissions={permissions} record={record} called={called} />);
  // The tests type without clicking first, so the height field must have the focus before they go
  // on.
  await expect.element(screen.getByLabelText('Height (cm)')).toHaveFocus();
  return { screen, called };
}

/**
 * Bodies are sent as JSON text and parsed here, so that numbers can be told from strings.
 */
const bodies = (requests: SentRequest[]) =>
  requests
    .filter((request) => !isPreview(request))
    .map(({ method, url, data }) => [method, url, JSON.parse(data ?? '')]);

test('a learner is measured with the keyboard alone, and pressing twice saves once', async () => {
  const { requests } = startTestServer((request) =>
    isPreview(request) ? screened : { data: { data: { id: 7 } } },
  );
  const { screen, called } = await open();
  await userEvent.keyboard('165.4{Tab}52.3');
  await expect.element(screen.getByRole('region', { name: 'BMI 19.1, Normal' })).toBeVisible();
  // The second Enter comes without waiting for the first save to be answered.
  await userEvent.keyboard('{Enter}{Enter}');
  await vi.waitFor(() => expect(called).toEqual(['saved', 'closed']));
  // An array must match in length too, so a second save would fail this.
  expect(bodies(requests)).toMatchObject([
    [
      'post',
      '/health/records',
      { ...begun, height_cm: 165.4, weight_kg: 52.3, height_override_reason: null },
    ],
  ]);
});

test('without a choice nobody is measured, and another name ends the former choice', async () => {
  const { requests } = startTestServer((request) =>
    isPreview(request) ? screened : { data: { data: { id: 7 } } },
  );
  // Shares the surname with Ana, so that "reyes" alone leaves two learners to choose from.
  const ben = { ...ana, id: 32, name: 'Reyes, Ben', section_id: 5, section_name: 'Adelfa' };
  const data = { permissions: nurse, student_options: [ana, ben] };
  const screen = await render(
    <HealthMeasurementDialog open data={data} onSaved={() => {}} onClose={() => {}} />,
  );
  const learnerField = screen.getByRole('combobox', { name: /^Learner/ });
  await expect.element(learnerField).toHaveFocus();
  // The words come from the name and the section; the Enter takes the match rather than sending
  // the form.
  await userEvent.keyboard('ana rosal{Enter}');
  await expect.element(learnerField).toHaveValue('Reyes, Ana · Rosal');
  await screen.getByLabelText('Height (cm)').fill('160');
  // Typing over the chosen name has to clear the learner, otherwise the next Enter would save
  // Ana's measurement under a text that no longer names her.
  await learnerField.fill('reyes');
  await screen.getByLabelText('Weight (kg)').fill('50');
  await userEvent.keyboard('{Enter}');
  expect(bodies(requests)).toEqual([]);
  await learnerField.fill('reyes');
  // The arrow moves on to Ben, the first Enter chooses him and the second one saves. His section
  // has to come along with his id.
  await userEvent.keyboard('{ArrowDown}{Enter}{Enter}');
  await vi.waitFor(() =>
    expect(bodies(requests)).toMatchObject([
      ['post', '/health/records', { student_id: 32, section_id: 5, height_cm: 160 }],
    ]),
  );
});

test('on the first day of a term, the form says for which one a measurement counts', async () => {
  startTestServer(() => screened);
  // The two terms adjoin without a gap, so the 27th and 28th of December test the last day of one
  // and the first day of the next.
  const terms = [
    { term: 2, start_date: '2026-09-14', end_date: '2026-12-27' },
    { term: 3, start_date: '2026-12-28', end_date: '2027-04-02' },
  ];
  const screen = await render(
    <HealthMeasurementDialog
      open
      record={{ ...begun, measurement_date: '2026-12-28' }}
      data={{ permissions: nurse, student_options: [ana], terms }}
      onSaved={() => {}}
      onClose={() => {}}
    />,
  );
  const day = screen.getByLabelText('Measurement date');
  await expect.element(day).toHaveAccessibleDescription('Counts for Term 3');
  await day.fill('2026-12-27');
  await expect.element(day).toHaveAccessibleDescription('Counts for Term 2');
});

test('the screening of former values never stands beside newer ones', async () => {
  // Each preview waits here until the test lets it go, which makes an answer arrive late on
  // purpose.
  const replies: (() => void)[] = [];
  startTestServer(async ({ params }) => {
    await new Promise<void>((resolve) => replies.push(resolve));
    // The weight is sent back as the BMI, so the number on the gauge tells which request it
    // answers.
    return { data: { data: { bmi: params.weight_kg, bmi_category: 'Normal' } } };
  });
  const { screen } = await open(nurse, { height_cm: 160, weight_kg: 50 });
  // Height and weight are there from the start, so the first preview goes out without typing.
  await vi.waitFor(() => expect(replies).toHaveLength(1));
  await screen.getByLabelText('Weight (kg)').fill('60');
  // This answer belongs to 50 kg, while the form already says 60.
  replies[0]?.();
  const gauge = screen.getByRole('region', { name: /^BMI / });
  // Until the new answer comes, the value is reckoned in the browser: 60 / 1.6² = 23.4375, shown
  // as 23.44. A gauge that took the late answer would say 50.
  await expect.element(gauge).toHaveAccessibleName('BMI 23.44, Calculating age-aware remark…');
  await vi.waitFor(() => expect(replies).toHaveLength(2));
  replies[1]?.();
  await expect.element(gauge).toHaveAccessibleName('BMI 60, Normal');
});

test('corrected after its answer was lost, the measurement is changed, not added again', async () => {
  // Counts the posts alone. The first one gets no answer, the second a 409 with the id of the
  // record that the first one had created.
  let presses = 0;
  const { requests } = startTestServer((request) => {
    if (isPreview(request)) return screened;
    if (request.method === 'put') return { data: { data: { id: 7 } } };
    presses += 1;
    return presses === 1
      ? 'unreachable'
      : { status: 409, data: { message: 'Saved before.', data: { id: 7 } } };
  });
  const { screen, called } = await open(nurse, { height_cm: 160, weight_kg: 50 });
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText(/Unable to reach/)).toBeVisible();
  await screen.getByLabelText('Weight (kg)').fill('51');
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(called).toEqual(['saved', 'closed']));
  // The last request must be a put to that id with the corrected weight; ending with the post
  // would lose the correction.
  expect(bodies(requests).at(-1)).toMatchObject(['put', '/health/records/7', { weight_kg: 51 }]);
});

test('who goes on with an unfinished measurement saves the height that the form shows', async () => {
  const { requests } = startTestServer((request) =>
    isPreview(request) ? screened : { data: { data: { id: 7 } } },
  );
  setAuthToken('token');
  alignScopeWithUser({ id: 81, school_id: 1 });
  const record = { id: 7, height_cm: 153.9, weight_kg: 50 };
  const first = await open(nurse, record);
  await first.screen.getByLabelText('Height (cm)').fill('152.9');
  // Leaves without saving, so 152.9 exists only as a kept draft.
  await first.screen.unmount();
  // Keeping takes a moment; opening again too early might find no draft.
  await untilKept('152.9');

  const { screen, called } = await open(nurse, record);
  // Typing first gives the height field a text of its own, which the restored draft then has to
  // replace.
  await screen.getByLabelText('Height (cm)').fill('160');
  await screen.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(screen.getByLabelText('Height (cm)')).toHaveValue(152.9);
  await screen.getByLabelText('Height unit').selectOptions('m');
  // Changing the unit rewrites the text, 152.9 cm as 1.529 m, but the saved height further down is
  // still 152.9.
  await expect.element(screen.getByLabelText('Height (m)')).toHaveValue(1.529);
  await screen.getByRole('button', { name: 'Save measurement' }).click();
  await vi.waitFor(() => expect(called).toEqual(['saved', 'closed']));
  expect(bodies(requests)).toMatchObject([['put', '/health/records/7', { height_cm: 152.9 }]]);
});

test('a height in feet and inches is sent in centimetres, within the limits of all units', async () => {
  const { requests } = startTestServer((request) =>
    isPreview(request) ? screened : { data: { data: { id: 7 } } },
  );
  // 166.37 cm is 5 ft 5.5 in: 65.5 × 2.54.
  const { screen, called } = await open(nurse, { id: 7, height_cm: 166.37, weight_kg: 50 });
  await screen.getByLabelText('Height unit').selectOptions('ft_in');
  // One foot is allowed by the feet field itself, but with the 5.5 inches it makes 44.45 cm, below
  // the common limit of 50 cm.
  await screen.getByLabelText('Feet (ft)').fill('1');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText(/Enter a height between 50 cm and 250 cm/)).toBeVisible();
  expect(called).toEqual([]);
  await screen.getByLabelText('Feet (ft)').fill('5');
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(called).toEqual(['saved', 'closed']));
  // Back at 5 feet the height is again exactly 166.37, so going through feet and inches loses
  // nothing.
  expect(bodies(requests)).toMatchObject([['put', '/health/records/7', { height_cm: 166.37 }]]);
});

test('a learner is told that the measurement waits for review', async () => {
  startTestServer((request) =>
    isPreview(request)
      ? screened
      : { status: 202, data: { message: 'The nurse looks at it.', data: { id: 7 } } },
  );
  const { screen, called } = await open(learner);
  expect(screen.getByLabelText('Blood pressure').elements()).toHaveLength(0);
  await userEvent.keyboard('165{Tab}52{Enter}');
  await expect.element(screen.getByText('The nurse looks at it.')).toBeVisible();
  // Nothing is reported while the message is open; the Enter that closes it sets off both
  // callbacks.
  expect(called).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(called).toEqual(['saved', 'closed']));
});

/*
 * Runs the enrollment panel in a workspace against a test server that answers in place of the real
 * one. The tests cover asking for a section, withdrawing and replacing a request, and recovering
 * from a refusal. Each checks both what the learner sees and what was sent, since a request too
 * many would not show on the screen.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { OwnEnrollment } from './api';
import { EnrollmentPanel } from './EnrollmentPanel';

/**
 * The learner is in section 1, Rizal STEM. Rizal has two parts and Mabini only one without a name,
 * so the two groups lead to different choices in the form.
 */
const enrollment: OwnEnrollment = {
  school_year: { label: '2026-2027' },
  current: { section_id: 1, base_name: 'Rizal', subsection: 'STEM', grade_name: 'Grade 11' },
  pending_request: null,
  can_update: true,
  unavailable_message: null,
  section_groups: [
    { name: 'Rizal', sections: [1, 2].map((id) => ({ id, subsection: id === 1 ? 'STEM' : 'ABM' })) },
    { name: 'Mabini', sections: [{ id: 3, subsection: null }] },
  ],
};

// Mabini has a single part, so choosing the section is enough and no subsection is selected here.
test('a learner asks for a section, whose only part is chosen at once', async () => {
  // The first answer, to the reading, holds no request; the one to the PUT already contains it.
  const server = startTestServer(({ method, data }) => {
    if (method !== 'put') return { data: { data: enrollment } };
    // Id 3 shows that the form filled in the only part by itself.
    expect(JSON.parse(data ?? '')).toEqual({ section_id: 3 });
    return {
      data: { data: { ...enrollment, pending_request: { section_name: 'Mabini' } }, message: 'Sent.' },
    };
  });
  const { screen } = await openInWorkspace(<EnrollmentPanel />, '/settings/profile');
  const ask = screen.getByRole('button', { name: 'Request section change' });
  // The present section is no change.
  await expect.element(ask).toBeDisabled();
  // The exact match keeps the label Subsection from being found as well.
  await screen.getByLabelText('Section', { exact: true }).selectOptions('Mabini');
  await ask.click();
  await expect.element(screen.getByText(/Requested: Mabini\./)).toBeVisible();
  await expect.element(screen.getByText('Sent.')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Update request' })).toBeVisible();
  // One reading and one PUT: the panel shows the reply to the PUT and does not read the record
  // again.
  expect(server.urls()).toHaveLength(2);
});

// One button has three names here, depending on whether a request waits and whether the chosen
// section is the present one.
test('the own section withdraws the request, another one replaces it', async () => {
  // Stands for the request kept by the server. Each PUT turns it over, so the first one makes a
  // request and the second one removes it.
  let waits = false;
  const sent: string[] = [];
  startTestServer(({ method, data }) => {
    if (method === 'put') {
      sent.push(data ?? '');
      waits = !waits;
    }
    // Readings and PUTs get the same kind of reply, built after the change.
    return { data: { data: { ...enrollment, pending_request: waits ? { section_name: 'Mabini' } : null } } };
  });
  const { screen } = await openInWorkspace(<EnrollmentPanel />, '/settings/profile');
  await screen.getByLabelText('Section', { exact: true }).selectOptions('Mabini');
  await screen.getByRole('button', { name: 'Request section change' }).click();
  // A locator is looked up anew at each use, so this one serves before the button changes its name
  // and after it has come back.
  const withdraw = screen.getByRole('button', { name: 'Withdraw request' });
  await expect.element(withdraw).toBeVisible();
  // With the request waiting, the form is back at the present section, so Mabini must be chosen
  // again to get an update.
  await screen.getByLabelText('Section', { exact: true }).selectOptions('Mabini');
  await expect.element(screen.getByRole('button', { name: 'Update request' })).toBeEnabled();
  await expect.element(withdraw).not.toBeInTheDocument();
  await screen.getByLabelText('Section', { exact: true }).selectOptions('Rizal');
  // Rizal has two parts, so the subsection has to be chosen too. STEM is section 1, the learner's
  // own.
  await screen.getByLabelText('Subsection').selectOptions('STEM');
  await withdraw.click();
  await expect.element(screen.getByText(/Requested:/)).not.toBeInTheDocument();
  // A withdrawal is sent as a PUT with the own section, not as a deletion. Choosing Mabini the
  // second time sent nothing, as the button was not clicked.
  expect(sent).toEqual(['{"section_id":3}', '{"section_id":1}']);
});

// Trying again means reading the record, not repeating the PUT.
test('after a failure the record is read again, and nothing is sent twice', async () => {
  const methods: (string | undefined)[] = [];
  startTestServer(({ method }) => {
    methods.push(method);
    // Only the PUT is refused, so the reading after it can succeed.
    return method === 'put'
      ? { status: 422, data: { message: 'This section is full.' } }
      : { data: { data: enrollment } };
  });
  const { screen } = await openInWorkspace(<EnrollmentPanel />, '/settings/profile');
  await screen.getByLabelText('Section', { exact: true }).selectOptions('Mabini');
  await screen.getByRole('button', { name: 'Request section change' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('This section is full.');
  await screen.getByRole('button', { name: 'Try again' }).click();
  // The new reading also resets the form: the refused choice gives way to the present section.
  await expect.element(screen.getByLabelText('Section', { exact: true })).toHaveValue('Rizal');
  // The order proves it: the single PUT is followed by a reading and not by a second PUT.
  expect(methods).toEqual(['get', 'put', 'get']);
});

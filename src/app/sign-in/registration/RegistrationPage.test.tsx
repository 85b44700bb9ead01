import { createMemoryRouter, RouterProvider } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { RegistrationPage } from './RegistrationPage';

afterEach(() => void vi.restoreAllMocks());

const options = {
  districts: [{ id: 4, name: 'Maliwanag' }],
  positions: ['Teacher I'],
  designations: [],
  school_year: { id: 2, year_label: '2026-2027' },
};

test('a learner who began as staff keeps the name, and sends no password', async () => {
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ data: options }));
  const server = startTestServer(({ url, method }) => {
    if (url === '/catalog/schools')
      return { data: { data: { schools: [{ id: 1, name: 'National High' }] } } };
    if (method === 'get') {
      return { data: { data: { sections: [{ id: 8, grade_name: 'Grade 7', section_name: 'Rosal' }] } } };
    }
    return { data: {} };
  });
  const router = createMemoryRouter([{ path: '/register/:type', element: <RegistrationPage /> }], {
    initialEntries: ['/register/teacher'],
  });
  const screen = await render(<RouterProvider router={router} />);
  await screen.getByLabelText('First name').fill('Amihan');
  await screen.getByLabelText('Last name').fill('Reyes');
  await screen.getByRole('textbox', { name: 'Password', exact: true }).fill('lihim-2026');
  await screen.getByRole('link', { name: 'Student' }).click();

  await screen.getByLabelText('LRN').fill('1082-2120-00019');
  await screen.getByLabelText('Sex').selectOptions('F');
  await screen.getByLabelText('Birthdate').fill('2014-02-03');
  await screen.getByLabelText('District').selectOptions('4');
  await screen.getByRole('combobox', { name: 'School' }).selectOptions('1');
  await screen.getByLabelText('Current class').selectOptions('8');
  const submit = screen.getByRole('button', { name: 'Submit for approval' });
  await expect.element(submit).toBeDisabled();
  await screen.getByRole('checkbox').click();
  await submit.click();

  await expect.element(screen.getByText('Registration submitted.')).toBeVisible();
  expect(JSON.parse(server.requests.at(-1)?.data ?? '')).toMatchObject({
    lrn: '108221200001',
    firstname: 'Amihan',
    section_id: '8',
    password: '',
  });
});

/*
 * Tests the chart panels against a fake server: the officer board, the loading of a class by term,
 * and the school page with its tabs and its assignment form. Each test starts a server with a
 * function that answers the requests, opens a component in the workspace and works it through
 * roles and labels, as a user would. Three of the four also read the recorded requests to see what
 * was asked or sent.
 */
import { expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { OrganizationChart, SchoolOrganizationData } from '../chartRecords';
import type { OrganizationChartViewer } from '../OrganizationChartViewer';
import { SectionChartPanel } from '../SectionChartPanel';
import { SchoolOrganizationPage } from './SchoolOrganizationPage';

// What the viewer draws is its own concern; here counts which chart it gets, and what it asks for.
vi.mock('../OrganizationChartViewer', () => ({
  // The file name is how the tests tell one chart from another. The button for a term appears only
  // when the panel passes onTermChange. Vitest moves this mock above the imports, so the real
  // viewer is used for its type alone.
  OrganizationChartViewer: ({ fileName, onTermChange }: Parameters<typeof OrganizationChartViewer>[0]) => (
    <figure>
      <figcaption>{fileName}</figcaption>
      {onTermChange && (
        <button type="button" onClick={() => onTermChange(2)}>
          Term 2
        </button>
      )}
    </figure>
  ),
}));

/**
 * An officer's position_key points to the key of a position; Ben is president and Ana represents
 * grade 7. Only Ana has an LRN, so both wordings of a learner's line turn up.
 */
const government: OrganizationChart = {
  chart_type: 'sslg',
  can_manage: true,
  positions: [
    { key: 'president', position: 'president', label: 'President' },
    { key: 'secretary', position: 'secretary', label: 'Secretary' },
    {
      key: 'representative_7',
      position: 'grade_representative',
      label: 'Grade 7 Representative',
      grade_level_id: 1,
    },
  ],
  eligible_students: [
    {
      id: 1,
      name: 'Cruz, Ana',
      lrn: '108213200001',
      grade_level: 7,
      grade_level_id: 1,
      section_name: 'Rizal',
    },
    { id: 2, name: 'Reyes, Ben', grade_level: 8, grade_level_id: 2, section_name: 'Narra' },
  ],
  officers: [
    { id: 2, name: 'Ben Reyes', position: 'president', position_key: 'president' },
    { id: 1, name: 'Ana Cruz', position: 'grade_representative', position_key: 'representative_7' },
  ],
};

test('saves the positions that are filled, and keeps the board open when that fails', async () => {
  // Loading succeeds and saving doesn't, until the answer is replaced further down.
  const school = startTestServer(({ method }) =>
    method === 'put' ? { status: 500, data: { message: 'Try later.' } } : { data: { data: government } },
  );
  const { screen } = await openInWorkspace(<SectionChartPanel type="sslg" schoolYearId={3} />, '/');
  await screen.getByRole('button', { name: 'Manage officers' }).click();
  await expect.element(screen.getByText('108213200001 · Grade 7 · Rizal')).toBeVisible();
  await expect.element(screen.getByText('No LRN · Grade 8 · Narra')).toBeVisible();
  // Ben is the president, so removing him empties that seat and leaves Ana's as the only one
  // filled.
  await screen.getByRole('button', { name: /Ben/ }).click();
  await screen.getByRole('button', { name: 'Remove' }).click();
  const vacant = screen.getByRole('button', { name: /President Vacant position/ });
  // Measured again and again until the layout has settled. A vacant seat has to stay lower than
  // 120 pixels.
  await expect.poll(() => vacant.element().getBoundingClientRect().height).toBeLessThan(120);
  await screen.getByRole('button', { name: 'Save SSLG officers' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Try later.');

  // The second officer is Ana. From here on a save succeeds and returns a chart with her alone.
  const [, representative] = government.officers ?? [];
  school.answer = () => ({ data: { data: { ...government, officers: [representative] } } });
  // This button can be clicked again only if the board stayed open after the failure.
  await screen.getByRole('button', { name: 'Save SSLG officers' }).click();
  await expect.element(screen.getByText(/assignments saved and published/)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Manage officers' })).toBeVisible();
  // The last request is the second save, its body still JSON text. The vacant presidency is left
  // out altogether, not sent without a student.
  expect(JSON.parse(school.requests.at(-1)?.data ?? '')).toEqual({
    school_year_id: 3,
    officers: [{ position: 'grade_representative', grade_level_id: 1, student_id: 1 }],
  });
});

test('loads a class for the chosen term, and shows no chart of another term when that fails', async () => {
  const school = startTestServer(() => ({ data: { data: { section: { name: 'Rizal' } } } }));
  const panel = <SectionChartPanel type="section" sectionId={4} schoolYearId={3} />;
  const { screen } = await openInWorkspace(panel, '/');
  await expect.element(screen.getByText('Rizal-all-terms-organization-chart')).toBeVisible();
  // query doesn't wait, so it proves something only now that the line above has seen the chart
  // appear.
  expect(screen.getByRole('button', { name: 'Manage officers' }).query()).toBeNull();
  // The working answer is put aside, to come back before the retry.
  const answer = school.answer;
  school.answer = () => 'unreachable';
  await screen.getByRole('button', { name: 'Term 2' }).click();
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // The chart of all terms has to go as well: left under the choice of term 2, it would pass for
  // that term's.
  expect(screen.getByText(/organization-chart$/).query()).toBeNull();
  school.answer = answer;
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('Rizal-term-2-organization-chart')).toBeVisible();
  // The first load, the failed one and the retry. The retry must ask for term 2 again and not fall
  // back to all.
  expect(school.requests.map(({ params }) => params?.term)).toEqual(['all', 2, 2]);
});

/**
 * There is a staffing chart and one subject area, but no shs chart. Teacher 5 already has a
 * position and coordinates grade 7, which is what the assignment form should start from.
 */
const organization: SchoolOrganizationData = {
  charts: { staffing: { chart_type: 'school', title: 'School Staffing', tiers: [] } },
  subject_area_charts: [{ key: 'math', name: 'Mathematics', title: 'Mathematics' }],
  can_manage: true,
  teachers: [{ id: 5, name: 'Abad, Ana', employee_id: '4518', position: 'Teacher II' }],
  grade_levels: [{ id: 1, name: 'Grade 7', level: 7 }],
  position_options: ['Teacher II', 'Master Teacher I'],
  grade_level_coordinators: [
    { grade_level_id: 1, grade_name: 'Grade 7', teacher_id: 5, teacher_name: 'Ana Abad' },
  ],
};

test('shows one chart of the school at a time, and says when there is none', async () => {
  startTestServer(() => ({ data: { data: { ...organization, can_manage: false } } }));
  const { screen } = await openInWorkspace(<SchoolOrganizationPage />, '/');
  await expect.element(screen.getByText('school-staffing-organization')).toBeVisible();
  await screen.getByRole('tab', { name: 'Subject area' }).click();
  // No area was picked by hand; math is the only one in the records.
  await expect.element(screen.getByText('school-subject-math')).toBeVisible();
  // The charts have no shs entry, for which chartOfView returns null, and the page has to say so.
  await screen.getByRole('tab', { name: 'SHS' }).click();
  await expect.element(screen.getByText('No chart records yet')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Assign position' }).query()).toBeNull();
  expect(screen.getByRole('link', { name: 'Teacher directory' }).query()).toBeNull();
});

test('starts an assignment from what the teacher holds, and still tells of the save after the reload', async () => {
  const school = startTestServer(() => ({ data: { data: organization } }));
  const { screen } = await openInWorkspace(<SchoolOrganizationPage />, '/');
  await screen.getByRole('button', { name: 'Assign position' }).click();
  // Choosing the teacher fills the form from two places: the position from teachers, the grade
  // from grade_level_coordinators.
  await screen.getByRole('combobox', { name: 'Teacher' }).selectOptions('Abad, Ana · 4518');
  await expect.element(screen.getByRole('combobox', { name: 'Position' })).toHaveValue('Teacher II');
  await expect.element(screen.getByRole('combobox', { name: 'Grade level' })).toHaveValue('1');
  await screen.getByRole('combobox', { name: 'Position' }).selectOptions('Master Teacher I');
  // The teacher is a coordinator already, so this click takes the tick away. That is why the
  // request below has false and a null grade.
  await screen.getByText('Assign as Grade Level Coordinator').click();
  await screen.getByRole('button', { name: 'Save management' }).click();
  await expect.element(screen.getByText(/assignment saved and reflected/)).toBeVisible();
  // The form is empty again after the save, while the message stays.
  await expect.element(screen.getByRole('combobox', { name: 'Position' })).toHaveValue('');
  // The second get is the reload after the save. It is polled for, as it may start later than the
  // message appears.
  await expect.poll(() => school.requests.map(({ method }) => method)).toEqual(['get', 'put', 'get']);
  expect(JSON.parse(school.requests[1]?.data ?? '')).toEqual({
    teacher_id: 5,
    position: 'Master Teacher I',
    is_grade_level_coordinator: false,
    grade_level_id: null,
  });
  // Looked for once more now that the reload has begun, since a page that started afresh would
  // lose the message.
  await expect.element(screen.getByText(/assignment saved and reflected/)).toBeVisible();
});

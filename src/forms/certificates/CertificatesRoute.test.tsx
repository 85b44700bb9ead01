/*
 * Checks which certificate register an address opens and that a register loads again when the
 * school year changes. The cases of the first test render the route inside a workspace with given
 * access and context, then read the page heading. The second test swaps the outlet context by hand
 * and counts the requests that reached the shared test server.
 */
import { useState } from 'react';
import { MemoryRouter, Outlet, Route, Routes } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { CertificatesRoute } from './CertificatesRoute';

const lac = 'My LAC certificates';
const attendance = 'My Attendance Certificate';
const teaching = { active_work_mode: 'subject_teacher' };

let school: ReturnType<typeof startTestServer>;

beforeEach(() => {
  // One empty reply serves both kinds of register, since it carries the lists of either.
  school = startTestServer(() => ({
    data: { data: { items: [], events: [], sessions: [], signatories: [] } },
  }));
});

// Columns are the case, the query, the access, the context and the expected heading. The subject
// teacher may view SF2 and still lands on LAC, because the work mode alone is enough there.
test.each([
  ['the address asks for it', '?view=lac', { canViewSf2: true }, {}, lac],
  ['a subject teacher', '', { canViewLacCertificates: true, canViewSf2: true }, teaching, lac],
  ['an adviser at work', '', { canViewLacCertificates: true, canViewSf2: true }, {}, attendance],
  ['a teacher without a class', '', { canViewLacCertificates: true }, {}, lac],
  ['a learner', '', {}, {}, attendance],
])('%s', async (_who, search, access, context, title) => {
  const address = `/certificates/attendance${search}`;
  const { screen } = await openInWorkspace(<CertificatesRoute type="attendance" />, address, {
    access,
    context,
  });
  await expect.element(screen.getByRole('heading', { name: title })).toBeVisible();
});

function SchoolYears() {
  const [id, setId] = useState(3);
  return (
    <>
      <button type="button" onClick={() => setId(4)}>
        Next year
      </button>
      <Outlet context={{ nimbraContext: { school: { id: 1 }, school_year: { id } }, access: {} }} />
    </>
  );
}

test.each(['attendance', 'honors', 'attendance?view=lac'])(
  'certificates/%s asks for its rows anew in another school year',
  async (address) => {
    const type = address === 'honors' ? 'honors' : 'attendance';
    const page = await render(
      <MemoryRouter initialEntries={[`/${address}`]}>
        <Routes>
          <Route element={<SchoolYears />}>
            <Route path="*" element={<CertificatesRoute type={type} />} />
          </Route>
        </Routes>
      </MemoryRouter>,
    );
    await expect.element(page.getByRole('heading', { level: 1 })).toBeVisible();
    await page.getByRole('button', { name: 'Next year' }).click();
    // Year 3 gives the key 1-3 and year 4 gives 1-4, so the register mounts anew and sends the
    // second request.
    await expect.poll(() => school.requests).toHaveLength(2);
  },
);

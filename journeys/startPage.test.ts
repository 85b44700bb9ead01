import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

/** What only this person's start page shows; learners and families have regions in place of a role's heading. */
const startPages: Record<string, string> = {
  superadmin: 'Administrator dashboard',
  principal: 'Principal dashboard',
  headteacher: 'Department head dashboard',
  registrar: 'School records dashboard',
  adviser: 'Class adviser dashboard',
  teacher: 'Subject teacher dashboard',
  learner: 'My finalized grades',
  beadle: 'My finalized grades',
  parent: 'Learner and family workspace',
  nurse: 'Guidance personnel dashboard',
  guidance: 'Guidance personnel dashboard',
  librarian: 'Subject teacher dashboard',
};

test.concurrent.each(Object.entries(startPages))(
  '%s lands on "%s", and no source is asked twice',
  async (username, heading) => {
    const device = await school.newDevice();
    const page = await device.newPage();
    const asked: { source: string; at: number }[] = [];
    const refused: string[] = [];
    page.on('response', (response) => {
      const request = response.request();
      const { pathname, search } = new URL(request.url());
      if (request.method() !== 'GET' || !pathname.startsWith('/api/') || pathname.endsWith('/photo')) return;
      // Asked every so often, however long the page takes.
      if (pathname.endsWith('/tournament-presence')) return;
      asked.push({ source: pathname + search, at: request.timing().startTime });
      if (response.status() >= 400) refused.push(pathname);
    });
    await school.signIn(page, username);
    await page.getByRole('heading', { name: heading }).waitFor();
    await page.getByText('Current events and due dates').waitFor();
    expect(asked.map(({ source }) => source).join(' ')).toContain('/tavrel/dashboard?');
    // On a busy machine the page is open for long enough to ask by the clock, every 15 seconds at most.
    const again = asked.filter(({ source, at }, index) =>
      asked.slice(0, index).some((earlier) => earlier.source === source && at - earlier.at < 10_000),
    );
    expect(again).toEqual([]);
    expect(refused).toEqual([]);
    await device.close();
  },
);

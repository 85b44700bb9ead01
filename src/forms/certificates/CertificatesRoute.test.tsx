import { beforeEach, expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { CertificatesRoute } from './CertificatesRoute';

const lac = 'My LAC certificates';
const attendance = 'My Attendance Certificate';
const teaching = { active_work_mode: 'subject_teacher' };

beforeEach(() => {
  startTestServer(() => ({ data: { data: { items: [], events: [], sessions: [], signatories: [] } } }));
});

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

/*
 * Runs the certificate verification page in a browser against a test server. The tests cover which
 * path a serial is looked up at, what the page says of issued, revoked, refused and empty answers,
 * and what reaches paper. The page is mounted under a memory route, so the serial comes in as a
 * route parameter. Each server answer is set before the step that asks for it.
 */
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import type { CertificateVerification } from '../records';
import { CertificateVerificationPage } from './CertificateVerificationPage';

const visitor = { ready: true, initializationError: '' } as AuthSession;
/**
 * The angle brackets in the name show that it is rendered as text and not as markup.
 */
const record: CertificateVerification = {
  type: 'attendance',
  status: 'issued',
  serial_number: 'ATT-1',
  learner_name: 'Ana <Peña>',
  school_name: 'Nimbra High',
  school_year: '2026-2027',
  period: 1,
  lrn: '123456789012',
};

afterEach(() => vi.restoreAllMocks());

function open(serial: string) {
  return render(
    <AuthContext value={visitor}>
      <MemoryRouter initialEntries={[`/verify/${serial}`]}>
        <Routes>
          <Route path="/verify/:serial" element={<CertificateVerificationPage />} />
        </Routes>
      </MemoryRouter>
    </AuthContext>,
  );
}

// Each row holds the serial, the path expected for it, changes to the record, texts that must
// appear and texts that must not. 'lac-1' goes to the LAC path despite its lower case, while
// 'X-LAC-1' does not, as LAC is not at its start. The last row's record still has an lrn, which a
// LAC certificate must not show.
test.each<[string, string, Partial<CertificateVerification>, string[], string[]]>([
  [
    'lac-1',
    '/certificates/lac/verify/lac-1',
    { type: 'lac_participation', total_sessions: 4, completed_sessions: 3 },
    ['Official certificate record', 'Certificate of Participation', '3 of 4', 'Nimbra High'],
    ['Print'],
  ],
  [
    'X-LAC-1',
    '/certificates/verify/X-LAC-1',
    { coverage_start: '2026-06-08' },
    [
      'Verified NIMBRA certificate',
      'for attendance with no absences during Term 1 of School Year 2026-2027.',
      '123456789012',
    ],
    ['REVOKED'],
  ],
  [
    'LAC-2',
    '/certificates/lac/verify/LAC-2',
    { type: 'lac_facilitator', status: 'revoked', citation: 'for leading', position: 'Teacher I' },
    [
      'Revoked certificate',
      'Certificate of Appreciation',
      'for leading',
      'LAC participation record',
      'REVOKED',
    ],
    ['123456789012'],
  ],
])('%s asks %s and shows what it is', async (serial, path, part, shown, hidden) => {
  const server = startTestServer(() => ({ data: { data: { ...record, ...part } } }));
  const page = await open(serial);
  for (const text of [...shown, 'Ana <Peña>']) {
    await expect.element(page.getByText(text, { exact: true }).first()).toBeVisible();
  }
  // These checks do not wait, so they mean something only after the texts above have appeared.
  // textContent also covers elements hidden by styles.
  for (const text of hidden) expect(page.container.textContent).not.toContain(text);
  expect(server.urls()).toEqual([path]);
});

test("the server's refusal is shown; a reply without a record can be asked for again", async () => {
  const server = startTestServer(() => ({ status: 401, data: { message: 'Sign in to verify it.' } }));
  const refused = await open('ATT-1');
  await expect.element(refused.getByText('Certificate unavailable')).toBeVisible();
  await expect.element(refused.getByText('Sign in to verify it.')).toBeVisible();
  await expect.element(refused.getByRole('link', { name: 'Sign in' })).toHaveAttribute('href', '/login');
  // Removed before the second page opens, so that its texts cannot satisfy the checks that follow.
  await refused.unmount();

  server.answer = () => ({ data: { data: null } });
  const empty = await open('ATT-1');
  await expect.element(empty.getByText('The certificate could not be verified.')).toBeVisible();
  server.answer = () => ({ data: { data: record } });
  await empty.getByRole('button', { name: 'Try again' }).click();
  await expect.element(empty.getByText('Verified NIMBRA certificate')).toBeVisible();
});

test('a revoked certificate says so on paper', async () => {
  startTestServer(() => ({ data: { data: { ...record, status: 'revoked' } } }));
  const page = await open('ATT-1');
  await expect.element(page.getByRole('button', { name: 'Download / save PDF' })).toBeVisible();
  let printed = '';
  // The text is taken during the call, as the page may look different before and after printing.
  vi.spyOn(window, 'print').mockImplementation(() => {
    // biome-ignore lint/performance/useDomNodeTextContent: only what is printed counts
    printed = document.body.innerText;
    // The replaced print fires no event of its own, so the end of printing is announced by hand.
    window.dispatchEvent(new Event('afterprint'));
  });
  // innerText leaves out what styles hide, so print media must be on before the text is taken.
  // That is how the button's label can be missing from it below.
  await cdp().send('Emulation.setEmulatedMedia', { media: 'print' });
  try {
    // A click through the DOM works even if the print styles hide the button.
    page.container.querySelector<HTMLElement>('button')?.click();
    await vi.waitFor(() => expect(printed).toContain('REVOKED'));
  } finally {
    // The emulation is set on the browser page, not on this component, and would outlast a failed
    // test if it were not reset here.
    await cdp().send('Emulation.setEmulatedMedia', { media: '' });
  }
  expect(printed).toContain('Certificate of Attendance');
  expect(printed).not.toContain('Download / save PDF');
});

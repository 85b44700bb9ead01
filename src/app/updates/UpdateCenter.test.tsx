/*
 * Renders `UpdateCenter` beside a small form and checks when release notices appear, wait and stay
 * away. The server's reply, the user and the path are set for each case, while the forms, the exam
 * mark and the stored choices work as in the app. Within a test the storage outlives an unmount,
 * which is how a second visit is played; it is cleared between tests.
 */
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { pass } from '@/app/ui/testTime';
import { UpdateCenter } from './UpdateCenter';

const newVersion = 'A new Nimbra School Records web version is ready';
const button = (name: string) => page.getByRole('button', { name });

function publish(version: string, update_policy: object) {
  const reply = () => Response.json({ data: { frontend: { version }, update_policy } });
  // Each call needs a `Response` of its own, because a body can be read only once.
  vi.spyOn(window, 'fetch').mockImplementation(async () => reply());
}

/**
 * Leaving out the user, or passing `undefined`, gives the teacher; only `null` means signed out.
 */
function open(user: object | null = { id: 7, role: 'Subject Teacher' }, path = '/') {
  const session = { user } as Partial<AuthSession> as AuthSession;
  return render(
    <MemoryRouter initialEntries={[path]}>
      <AuthContext value={session}>
        <form onSubmit={(event) => event.preventDefault()}>
          <input aria-label="Remarks" />
          <button type="submit">Save</button>
        </form>
        <UpdateCenter />
      </AuthContext>
    </MemoryRouter>,
  );
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  localStorage.setItem('nimbra.install.choice.v1', 'installed');
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  localStorage.clear();
  sessionStorage.clear();
});

test('a required release waits for the end of an exam and of what is being written', async () => {
  publish('3.0.0', { required: true, role_notes: { teacher: 'Scores in one column.', nurse: 'Clinic.' } });
  // Set before rendering, as the exam state is read from storage on the first render and
  // afterwards only on the event.
  sessionStorage.setItem('nimbra.exam.active', '1');
  await open();
  await pass(3);
  // The release is fetched during the exam all the same; only showing it is held back.
  await expect.poll(() => vi.mocked(window.fetch).mock.calls).toHaveLength(1);
  await pass(10);
  await expect.element(page.getByText(newVersion)).not.toBeInTheDocument();

  await page.getByLabelText('Remarks').fill('Was ill');
  sessionStorage.removeItem('nimbra.exam.active');
  // Removing a storage item raises no event in the same window, so the exam's end has to be
  // announced. The filled-in field then still holds the dialog back.
  window.dispatchEvent(new Event('nimbra:exam-state'));
  await pass(10);
  await expect.element(page.getByText(newVersion)).not.toBeInTheDocument();

  // Submitting ends the unfinished form. The click also starts the quiet second anew, hence the
  // three that follow.
  await button('Save').click();
  await pass(3);
  await expect.element(page.getByRole('alertdialog', { name: newVersion })).toBeVisible();
  await expect.element(page.getByText('Scores in one column.')).toBeVisible();
  await expect.element(page.getByText('Clinic.')).not.toBeInTheDocument();
  // A required dialog ignores Escape, so its button must still be there.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Restart and update')).toBeVisible();
});

test('an optional release restarts over nothing unsaved, and once put aside it stays away', async () => {
  publish('3.0.0', {});
  const first = await open();
  await page.getByLabelText('Remarks').fill('Was ill');
  await pass(3);
  await expect.element(page.getByText(newVersion)).toBeVisible();
  // An optional notice doesn't wait for the form. It may appear while someone types, but must not
  // take the focus.
  await expect.element(page.getByLabelText('Remarks')).toHaveFocus();
  await button('Restart and update').click();
  await expect.element(page.getByText('Save or close the form that you are filling in first.')).toBeVisible();
  await button('Remind me later').click();
  await expect.element(page.getByText(newVersion)).not.toBeInTheDocument();
  await first.unmount();

  const second = await open();
  await pass(10);
  await expect.element(page.getByText(newVersion)).not.toBeInTheDocument();
  await second.unmount();

  // What was put aside is kept by the signature of the release, so the next version is told again.
  publish('3.0.1', {});
  await open();
  await pass(3);
  await expect.element(page.getByText(newVersion)).toBeVisible();
});

test('what is new is told on the start page to who has signed in, once', async () => {
  // With an empty version there is no update to offer, which leaves room for the announcement.
  publish('', { role_notes: { teacher: 'Scores in one column.' } });
  const news = page.getByText('What’s new in Nimbra School Records');
  const signedOut = await open(null);
  await pass(5);
  await expect.element(news).not.toBeInTheDocument();
  await signedOut.unmount();

  // Neither the signed-out visit nor this one uses up the news: it counts as told only once it is
  // put aside.
  const atWork = await open(undefined, '/attendance');
  await pass(5);
  await expect.element(news).not.toBeInTheDocument();
  await atWork.unmount();

  const signedIn = await open();
  await pass(3);
  await expect.element(news).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(news).not.toBeInTheDocument();
  await signedIn.unmount();

  await open();
  await pass(5);
  await expect.element(news).not.toBeInTheDocument();
});

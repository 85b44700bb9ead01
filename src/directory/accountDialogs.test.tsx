/*
 * Checks the dialogs that reset a password and rename a learner, from the click to the body that
 * reaches the server. Each test gets its own server: `answer` sets the next reply and may be
 * changed halfway, `requests` keeps what was sent in order. A reply's outer `data` is its body,
 * the inner one a field of that body.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { RenameStudentDialog } from './learners/RenameStudentDialog';
import { ResetPasswordDialog } from './ResetPasswordDialog';

let school: ReturnType<typeof startTestServer>;
beforeEach(() => {
  school = startTestServer();
});

test('a learner gets the first password back, and what did not follow is said', async () => {
  // The reset itself succeeds while two things that should follow it do not, so the outcome is put
  // together from three sentences.
  school.answer = () => ({
    data: {
      data: {
        synchronization: { complete: false, message: 'The library follows later.' },
        quillet: { status: 'failed' },
      },
    },
  });
  const target = { name: 'Cruz, Ana', endpoint: '/tavrel/students/4/reset-password', learner: true };
  const screen = await render(<ResetPasswordDialog target={target} onClose={vi.fn()} />);
  // The dialog starts with the first password, and then there is nothing to type.
  expect(screen.getByLabelText('New password').query()).toBeNull();
  await screen.getByRole('button', { name: 'Reset password and email user' }).click();
  await expect
    .element(screen.getByRole('status'))
    .toHaveTextContent(
      'Password reset successfully. The library follows later. Quillet password synchronization failed; ask an administrator to retry.',
    );
  expect(JSON.parse(school.requests[0]?.data ?? '')).toEqual({ reset_to_initial: true });
  // With the button gone, the finished reset can not be sent again.
  expect(screen.getByRole('button', { name: /Reset password/ }).query()).toBeNull();
});

test('where the school has no first password, the dialog asks for a temporary one', async () => {
  const refusal = 'The school has set no first password. Type a temporary one.';
  // The refusal names the field `password`, and that is what makes the dialog change over to
  // typing one.
  school.answer = () => ({ status: 422, data: { errors: { password: [refusal] } } });
  const target = { name: 'Cruz, Ana', endpoint: '/tavrel/students/4/reset-password', learner: true };
  const screen = await render(<ResetPasswordDialog target={target} onClose={vi.fn()} />);
  const send = screen.getByRole('button', { name: 'Reset password and email user' });
  await send.click();
  const password = screen.getByLabelText('New password');
  await expect.element(password).toHaveFocus();
  // The refusal arrives while its field is not there yet; this shows that the field was drawn in
  // time to carry it.
  await expect.element(password).toHaveAccessibleDescription(refusal);
  // Said once, beside the field, and not again as a problem of the whole form.
  expect(screen.getByText(refusal).elements()).toHaveLength(1);
  await expect.element(screen.getByLabelText('Use initial learner password')).not.toBeChecked();

  school.answer = () => ({ data: {} });
  await password.fill('pansamantala-1');
  await screen.getByLabelText('Confirm password').fill('pansamantala-1');
  await send.click();
  await expect.element(screen.getByText(/^Password reset successfully/)).toBeVisible();
  // The second request, as the first was the refused one.
  expect(JSON.parse(school.requests[1]?.data ?? '')).toMatchObject({ password: 'pansamantala-1' });
});

test('a temporary password must be typed twice, and stays typed when the server refuses it', async () => {
  school.answer = () => ({ status: 422, data: { errors: { password: ['Choose a longer one.'] } } });
  const target = { name: 'Reyes, Ben', endpoint: '/tavrel/accounts/9/reset-password' };
  const screen = await render(<ResetPasswordDialog target={target} onClose={vi.fn()} />);
  const send = screen.getByRole('button', { name: 'Reset password and email user' });
  await screen.getByLabelText('New password').fill('pansamantala-1');
  // Only one field is filled, and the two must be equal before anything can be sent.
  await expect.element(send).toBeDisabled();
  await screen.getByLabelText('Confirm password').fill('pansamantala-1');
  await send.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Choose a longer one.');
  // A refused password stays in the draft, so it can be corrected instead of typed anew.
  await expect.element(screen.getByLabelText('New password')).toHaveValue('pansamantala-1');
});

test('a new name is saved once, also when pressed twice', async () => {
  const onSaved = vi.fn();
  const learner = { id: 4, lrn: '108213200052', lastname: 'Lakan', firstname: 'Tala' };
  const screen = await render(<RenameStudentDialog learner={learner} onClose={vi.fn()} onSaved={onSaved} />);
  await screen.getByLabelText('Suffix').fill('Jr.');
  // The bare element is taken because a locator waits until a button can be clicked, and the
  // second press would then not come at once.
  const save = screen.getByRole('button', { name: 'Save name' }).element() as HTMLElement;
  // Both clicks fall into the same turn, before a disabled button could have been drawn.
  for (const press of [save, save]) press.click();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalled());
  // One request for two presses. The missing middle name goes as an empty text, and the LRN is not
  // sent with the name.
  expect(school.requests.map(({ method, url, data }) => [method, url, JSON.parse(data ?? '')])).toEqual([
    [
      'patch',
      '/tavrel/students/4/name',
      { firstname: 'Tala', middlename: '', lastname: 'Lakan', suffix: 'Jr.' },
    ],
  ]);
});

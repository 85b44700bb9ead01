/*
 * Runs the email settings page in a workspace against a test server and follows what the user is
 * told after a save or a test, and when leaving the page. The replies are chosen by request
 * method: a `put` is the save, and whatever else is asked gets the settings. The cases cover a
 * failed save followed by a test, a typed password that isn't saved, and a refused password that
 * is then accepted.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { EmailSettingsPage } from './EmailSettingsPage';

test('what is told is the end of the last step, not of a save that failed before', async () => {
  const stored = { smtp_host: 'smtp.school.example', smtp_from_email: 'records@school.example' };
  // The save fails, while reading the settings and sending the test email both succeed.
  startTestServer(({ method }) =>
    method === 'put' ? { status: 500, data: { message: 'Not saved.' } } : { data: { data: stored } },
  );
  const { screen } = await openInWorkspace(<EmailSettingsPage />, '/settings/email', {
    access: { canManageSettings: true },
  });
  await screen.getByRole('button', { name: 'Save SMTP settings' }).click();
  // Proves that the failure was shown at first; without this, its absence at the end would say
  // nothing.
  await expect.element(screen.getByRole('alert')).toBeVisible();
  await screen.getByLabelText('Recipient email').fill('ana@school.example');
  await screen.getByRole('button', { name: 'Send test email' }).click();
  await expect
    .element(screen.getByText('The themed test email was sent to ana@school.example.'))
    .toBeVisible();
  // The outcome of the test goes before the problem of the save, so the alert has to give way to
  // the success message.
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('a password that was typed and not saved is not left behind unasked', async () => {
  startTestServer(() => ({ data: { data: { smtp_host: 'smtp.school.example' } } }));
  const { screen, router } = await openInWorkspace(<EmailSettingsPage />, '/settings/email', {
    access: { canManageSettings: true },
  });
  const password = screen.getByRole('textbox', { name: 'Password' });
  // No other field is touched, so the question on leaving can come from the password alone.
  await password.fill('a new secret');
  void router.navigate('/elsewhere');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // "Cancel" has to keep the page as well as the text that was typed.
  await expect.element(password).toHaveValue('a new secret');
  void router.navigate('/elsewhere');
  await screen.getByRole('button', { name: 'Discard' }).click();
  await expect.element(screen.getByText('Another page')).toBeVisible();
});

test('a refused password says so beside its field; once saved, nothing is asked on leaving', async () => {
  // Lets the same server refuse the first save and accept the second.
  let refuses = true;
  const message = 'The smtp password must have at most 500 characters.';
  startTestServer(({ method, data }) => {
    if (method !== 'put') return { data: { data: { smtp_from_email: 'a@school.example' } } };
    if (refuses) return { status: 422, data: { message, errors: { smtp_password: [message] } } };
    // The reply leaves the password out and tells just whether there is one, so the form has to
    // get along without reading it back.
    const { smtp_password, ...settings } = JSON.parse(data ?? '');
    return { data: { data: { ...settings, password_configured: Boolean(smtp_password) } } };
  });
  const { screen, router } = await openInWorkspace(<EmailSettingsPage />, '/settings/email', {
    access: { canManageSettings: true },
  });
  await screen.getByLabelText('SMTP host').fill('smtp.school.example');
  const password = screen.getByRole('textbox', { name: 'Password' });
  await password.fill('much too long');
  await screen.getByRole('button', { name: 'Save SMTP settings' }).click();
  // Checks the accessible description, so the message has to be tied to the field and not merely
  // stand near it.
  await expect.element(password).toHaveAccessibleDescription(message);
  // One element means that the notice above the form doesn't repeat what the field already says.
  expect(screen.getByText(message).elements()).toHaveLength(1);
  // The password isn't typed again: the refused text is still in the field and goes out with the
  // second save.
  refuses = false;
  await screen.getByRole('button', { name: 'Save SMTP settings' }).click();
  await expect.element(screen.getByText(/^SMTP settings saved/)).toBeVisible();
  // If the typed password outlived the save, the question would come up here and the other page
  // wouldn't appear.
  void router.navigate('/elsewhere');
  await expect.element(screen.getByText('Another page')).toBeVisible();
});

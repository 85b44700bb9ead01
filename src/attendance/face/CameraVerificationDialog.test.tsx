/*
 * Runs the dialog in a browser page with the check itself and the location replaced by mocks. What
 * is left under test is the counting of attempts, the handing in of the proof and the ending of a
 * check when the dialog goes away. The camera and the face engine are not used.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ShownError } from '@/app/http/reply';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { CameraVerificationDialog } from './CameraVerificationDialog';
import { type Verified, verifyAtCamera } from './verifyAtCamera';

/**
 * Hoisted because vi.mock is moved above the imports, and its factory refers to this value.
 */
const atSchool = vi.hoisted(() => ({ latitude: 14.27 }));
vi.mock('./verifyAtCamera', () => ({ verifyAtCamera: vi.fn() }));
vi.mock('../deviceLocation', () => ({ captureDeviceLocation: async () => atSchool }));
const check = vi.mocked(verifyAtCamera);

beforeEach(() => {
  // Failed attempts are counted in session storage, so a count left by one test would pause the
  // next.
  sessionStorage.clear();
  check.mockReset();
});

const open = async (onVerified = vi.fn(async () => {})) => {
  const dialog = (
    <CameraVerificationDialog
      open
      testMode
      actorId={7}
      profileReady
      onClose={() => {}}
      onVerified={onVerified}
    />
  );
  const { screen } = await openInWorkspace(dialog, '/settings/profile');
  return { screen, press: (name: string | RegExp) => screen.getByRole('button', { name }).click() };
};
/**
 * The button's name changes after an error, and this finds it under both names.
 */
const start = /^(Open camera|Try camera)/;

test('pauses after three failures before the open camera; what fails earlier doesn’t count', async () => {
  const { screen, press } = await open();
  check.mockRejectedValueOnce(new ShownError('No location.'));
  await press(start);
  // The anchors prove that no count of attempts was added, since onCameraOpen had not been called.
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/^No location\.$/);
  check.mockImplementation(async ({ onCameraOpen }) => {
    onCameraOpen();
    throw new ShownError('No match.');
  });
  for (const text of [
    '2 camera attempts remain',
    '1 camera attempt remain',
    'Camera verification is now paused',
  ]) {
    await press(start);
    await expect.element(screen.getByRole('alert')).toHaveTextContent(`No match. ${text}`);
  }
  // This press is refused before the check starts: one early failure and three counted ones make
  // the four calls expected below.
  await press(start);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('paused after three failed attempts');
  expect(check).toHaveBeenCalledTimes(4);
});

test('a proof that could not be handed in can be handed in again, from another place', async () => {
  const proved = { verification: { nonce: 'n' }, location: { latitude: 14.28 } } as unknown as Verified;
  check.mockResolvedValue(proved);
  const onVerified = vi.fn(async () => {});
  onVerified.mockRejectedValueOnce(new ShownError('You are 800 m from the school.'));
  const { screen, press } = await open(onVerified);
  await press(start);
  await press('Complete camera test');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('You are 800 m from the school.');
  await press('Complete camera test');
  // The second call carries the same proof with the newly captured location instead of 14.28.
  await expect.poll(() => onVerified.mock.calls).toEqual([[proved], [{ ...proved, location: atSchool }]]);
});

test('closing the dialog ends the check', async () => {
  // Never settles, so the check is still running when the dialog is unmounted.
  check.mockReturnValue(new Promise(() => {}));
  const { screen, press } = await open();
  await press(start);
  await expect.poll(() => check.mock.calls.length).toBe(1);
  await screen.unmount();
  expect(check.mock.calls[0]?.[0].signal.aborted).toBe(true);
});

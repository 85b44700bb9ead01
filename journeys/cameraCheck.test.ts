/*
 * Plays a drawn face to the browser as its camera and takes a learner through saving a selfie and
 * then testing the face check. Two recorders run beside the page: `downloads` notes which model
 * files are requested, `sent` notes what leaves the phone during the check. The first try is made
 * to fail on one model, so the second shows both that the check recovers and that it loads no more
 * than it needs.
 */
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

const drawnFace = fileURLToPath(new URL('support/drawn-face.mjpeg', import.meta.url));
const gate = { latitude: 14.2719, longitude: 121.4155, accuracy: 12 };

/** Without a graphics card, and beside other tests, each frame takes seconds. */
const patience = 300_000;

let school: School;

beforeEach(async () => {
  school = await openSchool({
    // After class, when nobody is asked to check in.
    now: '2026-10-06T17:30:00+08:00',
    browserArgs: [
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${drawnFace}`,
      '--enable-unsafe-swiftshader',
    ],
  });
});

afterEach(() => school.close());

test(
  'a learner takes a selfie and is recognised by it, and no picture of the check leaves the phone',
  async () => {
    const phone = await school.newDevice({
      viewport: { width: 390, height: 844 },
      permissions: ['camera', 'geolocation'],
      geolocation: gate,
    });
    const page = await phone.newPage();
    const downloads: string[] = [];
    await phone.route('**/face-models/*.bin', (route) => {
      const model = route.request().url().replace(/.*\//, '');
      // Worked out before the name is noted, so the first request for this model is cut off and
      // the second goes through.
      const breaksOff = model === 'faceres.bin' && !downloads.includes(model);
      downloads.push(model);
      return breaksOff ? route.abort() : route.continue();
    });
    await school.signIn(page, 'learner', '/settings/profile?tab=photo');
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    await page.getByRole('button', { name: /current selfie & crop$/ }).click();
    const preview = page.getByLabel('Live profile selfie camera preview');
    // The width stays 0 until the video has delivered something, and a capture before then would
    // have no picture to take.
    await expect
      .poll(() => preview.evaluate((video: HTMLVideoElement) => video.videoWidth))
      .toBeGreaterThan(0);
    await press('Capture current selfie');
    await press('Save cropped selfie');
    await page.getByText('Current profile selfie saved.').waitFor();

    await press('Test camera now');
    // Opening the test must not load models yet; that waits for the camera to be opened.
    expect(downloads).toEqual([]);
    await press('Open camera & verify location');
    await page.getByText('The face check could not be loaded.').waitFor({ timeout: patience });
    // The time allowed for the check passes more slowly, too.
    await page.evaluate(() => {
      // The original function is kept and bound, so the replacement doesn't call itself. After 20
      // real seconds the page sees 2 seconds gone by.
      const now = performance.now.bind(performance);
      const start = now();
      performance.now = () => start + (now() - start) / 10;
    });
    // Recording starts after the selfie was saved, because that step does send a picture. From
    // here on, anything but a GET is noted with its path and body.
    const sent: string[] = [];
    page.on('request', (request) => {
      const { pathname } = new URL(request.url());
      // Every page tells now and then that somebody is there to play with.
      const isPresence = pathname.endsWith('/games/scrabble/presence') && !request.postData();
      if (request.method() !== 'GET' && !isPresence) sent.push(`${pathname} ${request.postData()}`);
    });
    await press('Try camera again');
    await page.getByText('Verification passed').waitFor({ timeout: patience });
    expect(sent).toEqual([]);
    // Only what hadn't arrived was loaded again.
    expect(downloads.sort()).toEqual([
      'antispoof.bin',
      'blazeface.bin',
      'facemesh.bin',
      'faceres.bin',
      'faceres.bin',
      'liveness.bin',
    ]);
    await press('Complete camera test');
    await page.getByText('Camera test passed. No attendance was recorded.').waitFor();
    expect(sent).toHaveLength(1);
    expect(sent[0]).toMatch(/^\/api\/v1\/tavrel\/attendance\/camera-test \{"verification":\{"method"/);
    // Path and body together stay under 600 characters, which leaves no room for a photo.
    expect(sent[0]?.length).toBeLessThan(600);
  },
  2 * patience,
);

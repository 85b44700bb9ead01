/*
 * Checks which photo is asked for, and what stands in its place until it arrives or when it
 * doesn't. The requests are intercepted at apiClient, so no server is needed. Where the order of
 * answers matters, slowServer keeps each request open until the test answers it by its path.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { apiClient } from '@/app/http/apiClient';
import { LearnerPhoto } from './LearnerPhoto';
import { PersonPhoto } from './PersonPhoto';

afterEach(() => {
  vi.restoreAllMocks();
});

/** The server, answering each photo when the test says so. */
function slowServer() {
  // Holds the resolver of each open request by path; a second request for the same path would take
  // the place of the first.
  const answers = new Map<string, (photo: Blob) => void>();
  const get = vi
    .spyOn(apiClient, 'get')
    .mockImplementation(
      (path) => new Promise((resolve) => answers.set(path, (photo) => resolve({ status: 200, data: photo }))),
    );
  return { get, answer: (path: string, photo: Blob) => answers.get(path)?.(photo) };
}

test('a late photo of the last learner is dropped, and a replaced one is released', async () => {
  const server = slowServer();
  const created = vi.spyOn(URL, 'createObjectURL');
  const released = vi.spyOn(URL, 'revokeObjectURL');
  const photo = (studentId: number) => (
    <LearnerPhoto studentId={studentId} name="Cruz, Maria Anna" version="v2" />
  );
  const screen = await render(photo(1));
  expect(server.get.mock.calls[0]).toMatchObject([
    '/tavrel/students/1/photo',
    { params: { v: 'v2' }, responseType: 'blob' },
  ]);

  await screen.rerender(photo(2));
  expect(screen.container.textContent).toBe('CM');
  const current = new Blob(['second']);
  // The first learner's photo arrives after the second has taken over, and before the second's
  // own.
  server.answer('/tavrel/students/1/photo', new Blob(['first']));
  server.answer('/tavrel/students/2/photo', current);
  await vi.waitFor(() => expect(screen.container.querySelector('.has-photo img')).not.toBeNull());
  // Only one object URL was made, so the late photo never got as far as the page.
  expect(created.mock.calls).toEqual([[current]]);

  await screen.rerender(photo(3));
  expect(screen.container.textContent).toBe('CM');
  // An object URL keeps its blob in memory until it is revoked.
  expect(released).toHaveBeenCalledWith(created.mock.results[0]?.value);
});

test('without a photo or a person nothing is asked, and a refused one stays silent', async () => {
  const get = vi.spyOn(apiClient, 'get').mockRejectedValue(new Error('404'));
  const screen = await render(
    <>
      <LearnerPhoto studentId={4} ready={false} name="" />
      <LearnerPhoto name="Lakan Abad" />
      <PersonPhoto name="Reyna" />
    </>,
  );
  expect(get).not.toHaveBeenCalled();
  // The three texts run together: L for the learner without a name, LA for Lakan Abad, R for
  // Reyna.
  expect(screen.container.textContent).toBe('LLAR');
  await screen.rerender(<PersonPhoto type="teacher" personId={9} name="Reyna" />);
  await vi.waitFor(() => expect(get).toHaveBeenCalledOnce());
  expect(screen.container.textContent).toBe('R');
});

// The rows show what goes first: a given endpoint before the own profile, that before the person's
// id, and a parent's id before the type. A nurse is asked for among the accounts.
test.each([
  [{ personId: 5, endpointOverride: '/tavrel/requests/5/selfie', self: true }, '/tavrel/requests/5/selfie'],
  [{ personId: 5, self: true }, '/tavrel/profile/image'],
  [{ personId: 5, parentId: 6, type: 'teacher' }, '/family-links/parents/6/photo'],
  [{ personId: 5, type: 'teacher' }, '/tavrel/teachers/5/photo'],
  [{ personId: 5, type: 'nurse' }, '/tavrel/accounts/5/photo'],
])('%j is asked for at %s', async (props, path) => {
  const { get } = slowServer();
  await render(<PersonPhoto {...props} />);
  expect(get.mock.calls.map(([asked]) => asked)).toEqual([path]);
});

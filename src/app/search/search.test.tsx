/*
 * Runs the search dialog and the floating search button in a browser page, against a test server
 * whose replies each dialog test sets. The dialog tests type into the search field and follow what
 * is requested, listed and opened. The button tests send pointer events or resize the window, then
 * read where the button lies. A moved button keeps its place in localStorage, so those tests clear
 * it before they render.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { Grid } from '@/app/ui/grid/Grid';
import { FloatingSearchButton } from './FloatingSearchButton';
import { GlobalSearchDialog, type MenuEntry } from './GlobalSearchDialog';

const menuEntries: MenuEntry[] = [
  {
    id: 'menu-/attendance/sf2',
    type: 'menu',
    title: 'SF2 Attendance Report',
    subtitle: 'Official Reports',
    path: '/attendance/sf2',
  },
];
const learner = (title: string) => ({
  type: 'learner',
  id: 1,
  title,
  subtitle: 'Grade 7',
  path: '/students/1',
});

test('shows the menu first, then what the server finds for the newest text, whichever reply comes last', async () => {
  // Holds each reply back under its query, so that the test decides in which order the two answers
  // arrive.
  const replies = new Map<unknown, () => void>();
  const server = startTestServer(async ({ params }) => {
    await new Promise<void>((resolve) => {
      replies.set(params.q, resolve);
    });
    return { data: { data: { results: [learner(`Found for ${params.q}`)] } } };
  });
  const onClose = vi.fn();
  const onNavigate = vi.fn();
  const screen = await render(
    <GlobalSearchDialog open onClose={onClose} onNavigate={onNavigate} menuEntries={menuEntries} />,
  );
  // At once: on a busy machine, a pause between two keys would be a search of its own.
  const type = (text: string) => userEvent.fill(document.activeElement as Element, text);
  await type('report');
  await vi.waitFor(() => expect(replies.has('report')).toBe(true));
  await type('report sf2');
  await vi.waitFor(() => expect(replies.has('report sf2')).toBe(true));
  expect(server.requests).toHaveLength(2);
  // The newer reply goes out first and the older one after it, which must not replace or join what
  // is listed.
  replies.get('report sf2')?.();
  const results = screen.getByRole('listitem');
  // Both titles hold "report" and "sf2", and of such equals `withMenuMatches` puts the menu's
  // before the server's.
  await expect.element(results.first()).toHaveTextContent('SF2 Attendance Report');
  replies.get('report')?.();
  await expect.element(results.nth(1)).toHaveTextContent('Found for report sf2');
  expect(results.elements()).toHaveLength(2);
  await results.first().getByRole('button').click();
  expect(onNavigate).toHaveBeenCalledWith('/attendance/sf2');
  expect(onClose).toHaveBeenCalledOnce();
});

test('Enter opens the first result for what was typed, even before it is there, and never a suggestion', async () => {
  const onNavigate = vi.fn();
  // "reyez" brings only a suggestion. "report" brings nothing from the server either, but it
  // matches a title of the menu, so it has a first result.
  const answers: Record<string, object> = {
    reyes: { results: [learner('Reyes, Ana')], suggestions: [] },
    report: { results: [], suggestions: [{ query: 'reyes', label: 'reyes' }] },
    reyez: { results: [], suggestions: [{ query: 'reyes', label: 'reyes' }] },
  };
  const server = startTestServer(({ params }) => ({ data: { data: answers[String(params.q)] } }));
  const screen = await render(
    <GlobalSearchDialog open onClose={() => undefined} onNavigate={onNavigate} menuEntries={menuEntries} />,
  );
  const type = (text: string) => userEvent.fill(screen.getByRole('searchbox'), text);

  await type('reyez');
  // Pressed before the reply is there, so the dialog has to keep the wish until it knows the
  // results.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { name: /^reyes/ })).toBeVisible();
  // The suggestion is in sight by now, and Enter still must not take it for a result.
  await userEvent.keyboard('{Enter}');
  expect(onNavigate).not.toHaveBeenCalled();

  await type('report');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onNavigate.mock.calls).toEqual([['/attendance/sf2']]);
  await type('reyes');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => onNavigate.mock.calls).toEqual([['/attendance/sf2'], ['/students/1']]);
  // One request for each text: Enter repeats none, and "reyes" is asked for only once it is typed.
  expect(server.requests.map(({ params }) => params.q)).toEqual(['reyez', 'report', 'reyes']);
});

test('says when there is more of a kind than it lists', async () => {
  // Each record needs its own path or title, because `withMenuMatches` drops a second entry with
  // the same pair.
  const named = (count: number) =>
    Array.from({ length: count }, (_, id) => ({ ...learner(`Domingo, ${id}`), path: `/students/${id}` }));
  // 12 is `mostOfKind`, at which a list may have been cut; 11 is just below it, so the note must
  // go.
  startTestServer(({ params }) => ({ data: { data: { results: named(params.q === 'domingo' ? 12 : 11) } } }));
  const screen = await render(
    <GlobalSearchDialog
      open
      onClose={() => undefined}
      onNavigate={() => undefined}
      menuEntries={menuEntries}
    />,
  );
  const more = screen.getByText(
    'The first 12 of each kind are listed. Type more of the name to see the others.',
  );
  await userEvent.fill(screen.getByRole('searchbox'), 'domingo');
  await expect.element(more).toBeVisible();
  await userEvent.fill(screen.getByRole('searchbox'), 'domingo a');
  await expect.element(screen.getByText('Domingo, 10')).toBeVisible();
  await expect.element(more).not.toBeInTheDocument();
});

test('a press opens the search, a drag however slow only moves the button', async () => {
  localStorage.clear();
  const onOpen = vi.fn();
  const screen = await render(<FloatingSearchButton onOpen={onOpen} />);
  const button = screen.getByRole('button', { name: 'Move or click to search Nimbra' });
  await button.click();
  expect(onOpen).toHaveBeenCalledOnce();

  const element = button.element() as HTMLElement;
  // The browser knows no active pointer with the number 5, so its own `setPointerCapture` would
  // throw.
  element.setPointerCapture = () => undefined;
  const { left, top } = element.getBoundingClientRect();
  const send = (type: string, x: number) =>
    element.dispatchEvent(
      new PointerEvent(type, { pointerId: 5, clientX: x, clientY: top + 9, bubbles: true, button: 0 }),
    );
  send('pointerdown', left + 20);
  // 40 steps of 2 px, one in a frame. No single step exceeds the 3 px of `hasMoved`; only the
  // distance from the start, 80 px in the end, shows that this is a drag.
  for (let step = 1; step <= 40; step += 1) {
    send('pointermove', left + 20 - step * 2);
    await new Promise(requestAnimationFrame);
  }
  send('pointerup', left - 60);
  // Pointer events sent by a script bring no click after them, so the test adds the one that would
  // follow a real drag. It must not open the search.
  element.click();
  expect(onOpen).toHaveBeenCalledOnce();
  await expect.poll(() => element.getBoundingClientRect().left).toBeCloseTo(left - 80, 0);

  // Only the click that belongs to the drag is ignored: a later one, from the keyboard, opens the
  // search again.
  await userEvent.keyboard('{Tab}');
  element.focus();
  await userEvent.keyboard('{Enter}');
  expect(onOpen).toHaveBeenCalledTimes(2);
});

test('a press that slips leaves the search button in its place, where it also goes back to', async () => {
  localStorage.clear();
  const screen = await render(<FloatingSearchButton onOpen={() => undefined} />);
  const button = screen.getByRole('button').element() as HTMLElement;
  button.setPointerCapture = () => undefined;
  const left = () => Math.round(button.getBoundingClientRect().left);
  const own = left();
  async function drag(by: number) {
    const from = left() + 20;
    const clientY = button.getBoundingClientRect().top + 20;
    const gesture = [
      ['pointerdown', from],
      ['pointermove', from + by],
      ['pointerup', from + by],
    ] as const;
    for (const [type, clientX] of gesture) {
      button.dispatchEvent(
        new PointerEvent(type, { pointerId: 5, clientX, clientY, bubbles: true, button: 0 }),
      );
      await new Promise(requestAnimationFrame);
    }
  }
  // 6 px is beyond the 3 px of `hasMoved` but within the 27 px of `isPutBack`, so the button goes
  // back.
  await drag(-6);
  await expect.poll(left).toBe(own);
  await drag(-90);
  await expect.poll(left).toBe(own - 90);
  // From 90 px away, 84 px back leaves 6 px to go, near enough to count as put back. Then no place
  // of its own stays in localStorage either.
  await drag(84);
  await expect.poll(left).toBe(own);
  expect(Object.keys(localStorage)).toEqual([]);
});

test('the search button returns to its corner once a keyboard is closed', async () => {
  localStorage.clear();
  await page.viewport(390, 800);
  const screen = await render(<FloatingSearchButton onOpen={() => undefined} />);
  const top = () => screen.getByRole('button').element().getBoundingClientRect().top;
  const corner = top();
  // The lower window plays the open keyboard. The button keeps its distance from the bottom edge,
  // so it rises by the same 400 px.
  await page.viewport(390, 400);
  await expect.poll(top).toBe(corner - 400);
  await page.viewport(390, 800);
  await expect.poll(top).toBe(corner);
});

test('where marks or scores are, the search button lies over the names until it is moved', async () => {
  localStorage.clear();
  await page.viewport(390, 800);
  const content = (
    <>
      <main>
        <Grid label="Scores" columns={[]} head={null}>
          {null}
        </Grid>
      </main>
      <FloatingSearchButton onOpen={() => undefined} />
    </>
  );
  const screen = await render(content);
  const left = () => screen.getByRole('button').element().getBoundingClientRect().left;
  expect(left()).toBeLessThan(40);
  localStorage.setItem('nimbra:tavrel:floating-search-position:v2', '{"x":200,"y":300}');
  // The added `div` changes the tree, so React mounts the button anew and it reads the saved
  // place. At 390 px wide, x may be up to 390 - 68 = 322, so 200 stays as it is.
  await screen.rerender(<div>{content}</div>);
  expect(left()).toBe(200);
});

/*
 * Checks that an export draws the timetables as they were when the button was pressed, though the
 * page changes while it runs. The helper starts a real export through the hook, changes the page,
 * and records each timetable that appears on a paper in the document.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { classSheet } from './programSheets';
import { useProgramExport } from './useProgramExport';

/** Presses the button for all programs, `meanwhile` happens, and what `look` finds on each paper is answered. */
async function download(names: string[], meanwhile: () => void, look: (timetable: Element) => unknown) {
  // The click on a link is stubbed, so no file is really saved.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const sheets = names.map((section_name, id) =>
    classSheet(
      {
        section: { id, section_name },
        entries: [],
        days: [],
        references: { subjects: [], teachers: [], rooms: [] },
        can_manage: false,
      },
      () => true,
    ),
  );
  // Equal strings are kept once, but each array that look returns is a new object and stays
  // separate.
  const drawn = new Set<unknown>();
  // Papers are only in the document for a while during the export, so they are caught by watching
  // for changes rather than by looking afterwards.
  const watcher = new MutationObserver(() => {
    const paper = document.querySelector('.program-paper__timetable');
    if (paper) drawn.add(look(paper));
  });
  watcher.observe(document.body, { childList: true, subtree: true });
  const refuse = vi.fn();
  const { result } = await renderHook(() =>
    useProgramExport({
      sheets,
      term: 2,
      schoolYear: '2026-2027',
      schoolName: 'Maliwanag',
      classProgram: null,
      announce: () => undefined,
      refuse,
    }),
  );
  // The export is started but not yet awaited, so meanwhile changes the page after the press and
  // before the export can finish. Awaiting here would make the tests pass without testing
  // anything.
  const done = result.current.exportPrograms('image');
  meanwhile();
  await done;
  watcher.disconnect();
  expect(refuse).not.toHaveBeenCalled();
  return [...drawn];
}

test('class programs keep their timetables when the page is left before all of them are drawn', async () => {
  const names = ['Mabini', 'Narra'];
  document.body.innerHTML = names
    .map((name, id) => `<main data-sheet="${id}"><p class="program-grid">Week of ${name}</p></main>`)
    .join('');
  // Removes both timetables, so the drawing has nothing left on the page to read.
  const leave = () => {
    for (const sheet of document.querySelectorAll('main')) sheet.remove();
  };
  const drawn = await download(names, leave, ({ textContent }) => textContent);
  expect(drawn).toEqual(['Week of Mabini', 'Week of Narra']);
});

test('a program has the photos that come after the press, but not those of another term', async () => {
  const lines = ['ANA REYES', 'JOSE SANTIAGO'].map(
    (name) => `<p><span class="photo" aria-busy="true"></span><a>${name}</a></p>`,
  );
  document.body.innerHTML = `<main data-sheet="0"><div class="program-grid">${lines.join('')}</div></main>`;
  // A data URL needs no network, so the picture can load at once.
  const photo = document.createElement('canvas').toDataURL();
  const arrive = () => {
    for (const place of document.querySelectorAll('.photo')) {
      place.innerHTML = `<img alt="" src="${photo}">`;
      place.removeAttribute('aria-busy');
    }
    // Only the second line is the last child, so JOSE SANTIAGO becomes LIZA CRUZ while ANA REYES
    // stays.
    for (const name of document.querySelectorAll('p:last-child a')) name.textContent = 'LIZA CRUZ';
  };
  const drawn = await download(['Mabini'], arrive, (timetable) =>
    [...timetable.querySelectorAll('p')].map((line) => [
      line.textContent,
      line.querySelectorAll('img').length,
      line.querySelectorAll('[aria-busy]').length,
    ]),
  );
  // The first line gets its late photo. The second keeps its old name and gets none, since the
  // photo now stands beside another name. Neither is still marked as busy.
  expect(drawn[0]).toEqual([
    ['ANA REYES', 1, 0],
    ['JOSE SANTIAGO', 0, 0],
  ]);
});

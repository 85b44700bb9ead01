import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { classSheet } from './programSheets';
import { useProgramExport } from './useProgramExport';

test('class programs keep their timetables when the page is left before all of them are drawn', async () => {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const names = ['Mabini', 'Narra'];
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
  document.body.innerHTML = names
    .map((name, id) => `<main data-sheet="${id}"><p class="program-grid">Week of ${name}</p></main>`)
    .join('');
  const drawn = new Set<string | undefined>();
  const watcher = new MutationObserver(() => {
    const paper = document.querySelector('.program-paper__timetable');
    if (paper) drawn.add(paper.textContent);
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
  const download = result.current.exportPrograms('image');
  for (const sheet of document.querySelectorAll('main')) sheet.remove();
  await download;
  watcher.disconnect();
  expect(refuse).not.toHaveBeenCalled();
  expect([...drawn]).toEqual(['Week of Mabini', 'Week of Narra']);
});

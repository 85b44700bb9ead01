import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { printElement } from '@/app/export/printElement';
import { PaperSheet } from './PaperSheet';
import { splitRows } from './rowsPerSheet';
import { useSheetParts } from './useSheetParts';

const drawn = vi.hoisted(() => new AbortController());
// These letters come after the list is drawn, and need twice the room of those that stood in for them.
vi.mock('@/app/export/typefaceFiles', async (original) => {
  const { faces } = await original<typeof import('@/app/export/typefaceFiles')>();
  const { signal } = drawn;
  if (!signal.aborted) await new Promise((resolve) => signal.addEventListener('abort', resolve));
  return { faces: faces.map((face) => ({ ...face, rule: face.rule.replace('{', '{size-adjust:200%;') })) };
});

const learners = Array.from({ length: 60 }, (_, at) => `Learner ${at + 1}`);

function Register() {
  const { sheets, parts } = useSheetParts(learners);
  return (
    <div ref={sheets}>
      {splitRows(learners, parts).map((listed) => (
        <PaperSheet key={listed[0]} paper="a4" width={700}>
          {listed.map((name) => (
            <p key={name} data-listed style={{ margin: 0, lineHeight: 'normal' }}>
              {name}
            </p>
          ))}
        </PaperSheet>
      ))}
    </div>
  );
}

test('a list that is printed before its letters are here is cut by their size', async () => {
  const { container } = await render(<Register />);
  const sheetCount = () => container.querySelectorAll('.paper-sheet').length;
  const before = sheetCount();
  let printed = 0;
  vi.spyOn(window, 'print').mockImplementation(() => {
    printed = sheetCount();
    window.dispatchEvent(new Event('afterprint'));
  });
  const printing = printElement(container);
  drawn.abort();
  await printing;
  await expect.poll(sheetCount).toBeGreaterThan(before);
  expect(printed).toBe(sheetCount());
  vi.restoreAllMocks();
});

/*
 * Builds complete print pages, lays them out in an iframe and checks where they were cut. sheetsOf
 * returns the elements that carry a running head, of which there is one for each sheet, and texts
 * reads parts of them. The same List serves for a paper that needs three sheets and, with ten
 * rows, for one that needs no cut.
 */
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { officialPage } from './officialPrint';
import { PaperSheet } from './PaperSheet';
import { DocumentTitle, Signature, Signatures } from './pieces';

const numbers = Array.from({ length: 100 }, (_, index) => `Learner ${index + 1}`);

function List({ rows }: { rows: string[] }) {
  return (
    <section data-running-head="Register · Narra · October 6">
      <DocumentTitle title="Register" />
      <table className="records">
        <thead>
          <tr>
            <th>Name</th>
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr key={row}>
              {/* The names are of different height. */}
              <td style={{ height: row.endsWith('7') ? 60 : 20 }}>{row}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <Signatures>
        <Signature name="Ana Reyes" position="Adviser" />
      </Signatures>
    </section>
  );
}

async function sheetsOf(body: ReactNode) {
  const html = await officialPage({ title: 'Register', body, landscape: false });
  const frame = document.createElement('iframe');
  // Line breaks and heights depend on the width. With the 291 mm used below, this is an A4 page
  // less 3 mm on each side.
  frame.style.width = '204mm';
  document.body.append(frame);
  // The frame has a document only once it is attached, so this must follow the append.
  const page = frame.contentDocument;
  page?.write(html);
  page?.close();
  // A cut copies the paper's own element with its attributes, so further sheets are found by the
  // same attribute.
  return [...(page?.querySelectorAll<HTMLElement>('[data-running-head]') ?? [])];
}

const texts = (sheet: Element, selector: string) =>
  [...sheet.querySelectorAll(selector)].map((element) => element.textContent);

// The first sheet leaves the text empty, as the title stands there anyway.
test('every sheet of a long list says what it belongs to, above the column heads, and fits its page', async () => {
  const sheets = await sheetsOf(<List rows={numbers} />);
  expect(sheets.map((sheet) => texts(sheet, '.running-head span'))).toEqual([
    ['', 'Sheet 1 of 3'],
    ['Register · Narra · October 6', 'Sheet 2 of 3'],
    ['Register · Narra · October 6', 'Sheet 3 of 3'],
  ]);
  expect(sheets.map((sheet) => texts(sheet, 'th'))).toEqual([['Name'], ['Name'], ['Name']]);
  // Joined again, the sheets give the whole list: no row is lost, doubled or out of order at a
  // cut.
  expect(sheets.flatMap((sheet) => texts(sheet, 'td'))).toEqual(numbers);
  expect(sheets.map((sheet) => texts(sheet, '.signature').length)).toEqual([0, 0, 1]);
  // The first sheet was measured without its number.
  expect(sheets[0]?.querySelector<HTMLElement>('.document-title')?.offsetTop).toBeLessThan(6);
  const pageHeight = (291 * 96) / 25.4;
  for (const sheet of sheets) expect(sheet.offsetHeight).toBeLessThanOrEqual(pageHeight);
});

// The slip's foot is pushed to the end of the sheet's minimum height. Measured like that, it would
// lie beyond the room, which is 2 pixels less, and move to a second sheet; so the minimum has to
// be lifted while measuring.
test.each([
  ['a short list', <List key="list" rows={numbers.slice(0, 10)} />],
  [
    'a slip whose foot stands at the end of the page',
    <PaperSheet key="slip" paper="a4" width={726} margin={9} runningHead="Slip">
      <p>Borrowed</p>
      <footer style={{ marginTop: 'auto' }}>Generated</footer>
    </PaperSheet>,
  ],
])('%s stays on its one sheet', async (_what, paper) => {
  const [sheet, ...others] = await sheetsOf(paper);
  // A paper that isn't cut gets no running head at all, not even a number.
  expect([others.length, sheet && texts(sheet, '.running-head')]).toEqual([0, []]);
});

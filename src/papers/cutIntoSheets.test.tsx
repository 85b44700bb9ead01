import { expect, test } from 'vitest';
import { officialPage } from './officialPrint';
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

async function sheetsOf(rows: string[]) {
  const html = await officialPage({ title: 'Register', body: <List rows={rows} />, landscape: false });
  const frame = document.createElement('iframe');
  frame.style.width = '204mm';
  document.body.append(frame);
  const page = frame.contentDocument;
  page?.write(html);
  page?.close();
  return [...(page?.querySelectorAll<HTMLElement>('[data-running-head]') ?? [])];
}

const texts = (sheet: Element, selector: string) =>
  [...sheet.querySelectorAll(selector)].map((element) => element.textContent);

test('every sheet of a long list says what it belongs to, above the column heads, and fits its page', async () => {
  const sheets = await sheetsOf(numbers);
  expect(sheets.map((sheet) => texts(sheet, '.running-head span'))).toEqual([
    ['', 'Sheet 1 of 3'],
    ['Register · Narra · October 6', 'Sheet 2 of 3'],
    ['Register · Narra · October 6', 'Sheet 3 of 3'],
  ]);
  expect(sheets.map((sheet) => texts(sheet, 'th'))).toEqual([['Name'], ['Name'], ['Name']]);
  expect(sheets.flatMap((sheet) => texts(sheet, 'td'))).toEqual(numbers);
  expect(sheets.map((sheet) => texts(sheet, '.signature').length)).toEqual([0, 0, 1]);
  const pageHeight = (291 * 96) / 25.4;
  for (const sheet of sheets) expect(sheet.offsetHeight).toBeLessThanOrEqual(pageHeight);
});

test('a paper of one sheet stays as it is', async () => {
  const [sheet, ...others] = await sheetsOf(numbers.slice(0, 10));
  expect([others.length, sheet && texts(sheet, '.running-head')]).toEqual([0, []]);
});

import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { strToU8, zipSync } from 'fflate';
import { figureColumns, type Sf4Figure, sf4Figures, sf4Names, sf4Title } from '../src/forms/sf4/figures.ts';
import { templateRows } from '../src/forms/sf4/workbook/templateRows.ts';
import { type Look, workbookStyles } from './workbookStyles.ts';

/**
 * Makes the workbook that the client fills with the months of School Form 4. After a change:
 * npx tsx tools/sf4-template.ts
 */

const target = fileURLToPath(new URL('../public/templates/sf4-template.xlsx', import.meta.url));

const letters = (number: number): string =>
  number > 26
    ? letters(Math.floor((number - 1) / 26)) + letters(((number - 1) % 26) + 1)
    : String.fromCharCode(64 + number);
const sheetColumns = Array.from({ length: 53 }, (_, index) => letters(index + 1));
const lastColumn = 'BA';

/** Of the columns that share a cell of the table, the wide ones; the others are narrow. */
const widths: Record<string, number> = { A: 14, B: 3, C: 15, D: 5, E: 1.5, F: 6, G: 10, H: 4, I: 5 };
const figureWidth = 5.6;
const wideFigure = 8.4;
const narrow = 1.2;

/** The form has fewer columns than the sheet: a cell reaches up to the next one. */
const starts = [
  ...sf4Names.map(({ column }) => column as string),
  ...figureColumns.map(({ column }) => column),
];
const endOf = (start: string) => {
  const next = starts[starts.indexOf(start) + 1];
  return next ? (sheetColumns[sheetColumns.indexOf(next) - 1] ?? lastColumn) : lastColumn;
};

function widthOf(column: string): number {
  if (widths[column]) return widths[column];
  if (!starts.includes(column)) return narrow;
  const isWide = figureColumns.some((each) => each.column === column && each.figure.isWide);
  return (isWide ? wideFigure : figureWidth) - (endOf(column) === column ? 0 : narrow);
}

type Cell = { from: string; to?: string; rows?: number; text?: string; look: Look };
type Row = { height: number; cells: Cell[] };

const head: Look = { size: 8, bold: true, wrap: true, border: 'box', fill: 'ECEFF2' };
const label: Look = { bold: true, align: 'right' };
const value: Look = { border: 'box' };

const formats: Record<string, string> = {
  'attendance.daily_average': '#,##0.00',
  'attendance.percentage': '0.0',
};
const formatOf = ({ path }: Sf4Figure) => formats[path] ?? '#,##0';

const tableRow = (look: Look): Row => ({
  height: 18,
  cells: [
    ...sf4Names.map(
      ({ column }): Cell => ({
        from: column,
        to: endOf(column),
        look: { ...look, border: 'box', align: 'left' },
      }),
    ),
    ...figureColumns.map(
      ({ column, figure }): Cell => ({
        from: column,
        to: endOf(column),
        look: { ...look, border: 'box', format: formatOf(figure) },
      }),
    ),
  ],
});

const spanOf = (figures: Sf4Figure[]) => ({
  from: figures[0]?.columns[0] ?? '',
  to: endOf(figures.at(-1)?.columns[2] ?? ''),
});
const groups = [...new Set(sf4Figures.map(({ group }) => group))].map((group) =>
  sf4Figures.filter((figure) => figure.group === group),
);

const rows: Record<number, Row> = {
  1: {
    height: 24,
    cells: [{ from: 'A', to: lastColumn, text: sf4Title.title, look: { size: 14, bold: true } }],
  },
  2: { height: 15, cells: [{ from: 'A', to: lastColumn, text: sf4Title.replaces, look: { italic: true } }] },
  3: {
    height: 18,
    cells: [
      { from: 'A', to: 'G', text: 'School ID', look: label },
      { from: 'H', to: 'K', look: value },
      { from: 'L', to: 'N', text: 'Region', look: label },
      { from: 'O', to: 'Y', look: value },
      { from: 'Z', to: 'AC', text: 'Division', look: label },
      { from: 'AD', to: 'AM', look: value },
    ],
  },
  4: {
    height: 18,
    cells: [
      { from: 'A', to: 'G', text: 'School Name', look: label },
      { from: 'H', to: 'Y', look: value },
      { from: 'Z', to: 'AC', text: 'School Year', look: label },
      { from: 'AD', to: 'AM', look: value },
      { from: 'AN', to: 'AT', text: 'Report for the Month of', look: label },
      { from: 'AU', to: lastColumn, look: value },
    ],
  },
  5: {
    height: 15,
    cells: [
      ...sf4Names.map(
        ({ column, heading }): Cell => ({
          from: column,
          to: endOf(column),
          rows: 3,
          text: heading,
          look: head,
        }),
      ),
      ...groups.map((figures): Cell => {
        const [{ group, heading }] = figures as [Sf4Figure];
        return figures.length > 1
          ? { ...spanOf(figures), text: group, look: head }
          : { ...spanOf(figures), rows: 2, text: `${group}\n${heading}`, look: head };
      }),
    ],
  },
  6: {
    height: 27,
    cells: groups.flatMap((figures) =>
      figures.length > 1
        ? figures.map((figure): Cell => ({ ...spanOf([figure]), text: figure.heading, look: head }))
        : [],
    ),
  },
  7: {
    height: 15,
    cells: figureColumns.map(({ column, letter }) => ({
      from: column,
      to: endOf(column),
      text: letter,
      look: head,
    })),
  },
  [templateRows.section]: tableRow({}),
  [templateRows.band]: {
    height: 18,
    cells: [
      {
        from: 'A',
        to: lastColumn,
        look: { size: 10, bold: true, align: 'left', border: 'box', fill: 'DFE4E8' },
      },
    ],
  },
  [templateRows.grade]: tableRow({ bold: true, fill: 'F2F4F6' }),
  [templateRows.total]: tableRow({ bold: true, fill: 'E3ECDF' }),
  40: {
    height: 24,
    cells: [
      { from: 'B', to: 'E', look: { bold: true, align: 'left', low: true } },
      { from: 'AC', to: 'AQ', look: { align: 'left', low: true } },
    ],
  },
  41: {
    height: 36,
    cells: [
      { from: 'C', look: { align: 'left', low: true } },
      { from: 'D', look: { border: 'bottom', low: true } },
      { from: 'G', to: 'H', look: { align: 'right', low: true } },
      { from: 'I', look: { border: 'bottom', low: true } },
      { from: 'L', to: 'R', look: { align: 'right', low: true } },
      { from: 'S', look: { border: 'bottom', low: true } },
      { from: 'AC', to: 'AQ', look: { size: 10, bold: true, border: 'bottom', low: true } },
    ],
  },
  42: {
    height: 15,
    cells: [
      { from: 'AC', to: 'AQ', look: { size: 8, italic: true } },
      { from: 'AR', to: lastColumn, look: { size: 8, align: 'right' } },
    ],
  },
  43: {
    height: 9,
    cells: [{ from: 'A', to: lastColumn, look: { size: 8, bold: true, align: 'left', wrap: true } }],
  },
  44: { height: 15, cells: [{ from: 'A', to: 'T', look: { size: 8, align: 'left' } }] },
};

const escaped = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;');

/** The files of the workbook, packed; the same ones give the same bytes. */
export function sf4Template(): Uint8Array {
  const styles = workbookStyles();
  const merges: string[] = [];
  /** By row and column: a merged cell has its border in each of its places. */
  const places = new Map<number, Map<string, { style: number; text?: string }>>();
  for (const [key, { cells }] of Object.entries(rows)) {
    const first = Number(key);
    for (const { from, to = from, rows: height = 1, text, look } of cells) {
      const last = first + height - 1;
      if (from !== to || height > 1) merges.push(`${from}${first}:${to}${last}`);
      const covered = sheetColumns.slice(sheetColumns.indexOf(from), sheetColumns.indexOf(to) + 1);
      for (let row = first; row <= last; row++) {
        const own = places.get(row) ?? new Map();
        places.set(row, own);
        for (const column of covered) {
          const isFirst = row === first && column === from;
          own.set(column, { style: styles.styleOf(look), ...(isFirst && text && { text }) });
        }
      }
    }
  }
  const rowXml = Object.entries(rows).map(([row, { height }]) => {
    const cells = sheetColumns.flatMap((column) => {
      const place = places.get(Number(row))?.get(column);
      if (!place) return [];
      const content = place.text ? ` t="inlineStr"><is><t>${escaped(place.text)}</t></is></c>` : '/>';
      return [`<c r="${column}${row}" s="${place.style}"${content}`];
    });
    return `<row r="${row}" ht="${height}" customHeight="1">${cells.join('')}</row>`;
  });
  const columnXml = sheetColumns.map(
    (column, index) =>
      `<col min="${index + 1}" max="${index + 1}" width="${widthOf(column)}" customWidth="1"/>`,
  );
  const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
  const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
  const packaged = 'http://schemas.openxmlformats.org/package/2006';
  const contentType = 'application/vnd.openxmlformats-officedocument.spreadsheetml';
  const files: Record<string, string> = {
    '[Content_Types].xml': `<Types xmlns="${packaged}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/xl/workbook.xml" ContentType="${contentType}.sheet.main+xml"/><Override PartName="/xl/worksheets/sheet1.xml" ContentType="${contentType}.worksheet+xml"/><Override PartName="/xl/styles.xml" ContentType="${contentType}.styles+xml"/></Types>`,
    '_rels/.rels': `<Relationships xmlns="${packaged}/relationships"><Relationship Id="rId1" Type="${relations}/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
    'xl/workbook.xml': `<workbook xmlns="${main}" xmlns:r="${relations}"><sheets><sheet name="SF4" sheetId="1" r:id="rId1"/></sheets><definedNames><definedName name="_xlnm.Print_Titles" localSheetId="0">'SF4'!$3:$7</definedName></definedNames></workbook>`,
    'xl/_rels/workbook.xml.rels': `<Relationships xmlns="${packaged}/relationships"><Relationship Id="rId1" Type="${relations}/worksheet" Target="worksheets/sheet1.xml"/><Relationship Id="rId2" Type="${relations}/styles" Target="styles.xml"/></Relationships>`,
    'xl/styles.xml': styles.xml(),
    'xl/worksheets/sheet1.xml': [
      `<worksheet xmlns="${main}"><sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>`,
      `<dimension ref="A1:BB${templateRows.end}"/>`,
      '<sheetViews><sheetView showGridLines="0" workbookViewId="0"><pane xSplit="5" ySplit="7" topLeftCell="F8" activePane="bottomRight" state="frozen"/></sheetView></sheetViews>',
      `<sheetFormatPr defaultRowHeight="15"/><cols>${columnXml.join('')}</cols>`,
      `<sheetData>${rowXml.join('')}</sheetData>`,
      `<mergeCells count="${merges.length}">${merges.map((merge) => `<mergeCell ref="${merge}"/>`).join('')}</mergeCells>`,
      '<printOptions horizontalCentered="1"/><pageMargins left="0.3" right="0.3" top="0.4" bottom="0.5" header="0.2" footer="0.2"/>',
      // A3, as many pages as the sections need.
      '<pageSetup paperSize="8" orientation="landscape" fitToWidth="1" fitToHeight="0"/>',
      '<headerFooter><oddFooter>&amp;RPage &amp;P of &amp;N</oddFooter></headerFooter></worksheet>',
    ].join(''),
  };
  const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
  const packed = Object.entries(files).map(([name, xml]) => [name, strToU8(declaration + xml)] as const);
  return zipSync(Object.fromEntries(packed), { mtime: '2026-06-01T00:00:00' });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  mkdirSync(dirname(target), { recursive: true });
  writeFileSync(target, sf4Template());
}

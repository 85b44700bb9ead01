import { parentPort, workerData } from 'node:worker_threads';
import * as spreadsheet from '@e965/xlsx';
import * as codepages from '@e965/xlsx/dist/cpexcel.full.mjs';
import { unzipSync, zipSync } from 'fflate';

/** Reads a workbook in a thread of its own: a large one takes long, and an odd one may never end. */

const mostUnpacked = 100 * 1024 * 1024;
const mostRows = 2_000;
const mostColumns = 60;
const longestText = 500;
/** Of all cells together: a small file may repeat one long text in each. */
const mostText = 3_000_000;

spreadsheet.set_cptable(codepages);

/** A few megabytes may unpack to thousands: nothing is unpacked before its size is known, nor beyond it. */
function unpacked(bytes) {
  let size = 0;
  unzipSync(bytes, {
    filter: ({ originalSize }) => {
      size += originalSize;
      return false;
    },
  });
  return size > mostUnpacked ? null : zipSync(unzipSync(bytes), { level: 0 });
}

function sheetsOf(bytes) {
  const { Sheets, Workbook, SheetNames } = spreadsheet.read(bytes, {
    type: 'buffer',
    dense: true,
    sheetRows: mostRows,
    // Brings which rows are hidden.
    cellStyles: true,
    cellFormula: false,
    cellHTML: false,
    cellText: false,
  });
  const firstDay = Date.UTC(1899, 11, 30) + (Workbook?.WBProps?.date1904 ? 1_462 : 0) * 86_400_000;
  // By its number: as a moment, a day would be the one before in another time zone.
  const dayOf = (number) => new Date(firstDay + Math.floor(number) * 86_400_000).toISOString().slice(0, 10);
  let size = 0;
  const contentOf = (cell) => {
    if (cell?.t === 'n') return cell.z && spreadsheet.SSF.is_date(cell.z) ? dayOf(cell.v) : cell.v;
    if (cell?.t !== 's') return null;
    const text = cell.v.slice(0, longestText);
    size += text.length;
    return text;
  };
  const sheets = SheetNames.filter((_, at) => !Workbook?.Sheets?.[at]?.Hidden).map((name) => {
    const { '!data': data = [], '!rows': shown = [] } = Sheets[name];
    return {
      name,
      rows: Array.from(data, (row) => Array.from((row ?? []).slice(0, mostColumns), contentOf)),
      hidden: shown.flatMap((row, at) => (row?.hidden ? [at] : [])),
    };
  });
  return size > mostText ? null : sheets;
}

const { bytes } = workerData;
const isPacked = bytes[0] === 0x50;
const content = isPacked ? unpacked(bytes) : bytes;
parentPort.postMessage(content && sheetsOf(content));

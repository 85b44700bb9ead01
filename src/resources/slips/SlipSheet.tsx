/*
 * Lays a slip document out on A4 paper: letterhead, title, label-and-value list, table, sections,
 * then a footer with the link, the QR image and the moment of rendering. SlipSheet reads the
 * document and leaves out its optional parts where they are missing, so a title alone is enough.
 * SlipTable draws the rows by asking each column for its value. Plain values in the list, the
 * cells and the section texts pass through valueText, which puts a dash for null and undefined.
 */
import { momentText, nowIso } from '@/app/dates/clock';
import { officialLetterhead } from '@/papers/letterhead';
import { PaperSheet } from '@/papers/PaperSheet';
import { type SlipDocument, valueText } from './slipDocument';
import './SlipSheet.css';

/** The room between the margins of an A4 page, in pixels of the paper. */
export const slipPage = { width: 726, margin: 9 };

/** One slip as an A4 sheet; a long table runs on to further pages. */
export function SlipSheet<Row extends object>({ slip }: { slip: SlipDocument<Row> }) {
  // The defaults stand in for undefined only, which is why a null school is still read with `?.`
  // below. Meta labels and section titles serve as React keys, so they must differ within one
  // slip.
  const { title, subtitle, school, meta = [], sections = [], qrDataUrl, verificationUrl } = slip;
  // An empty school_name counts as missing and gives way to name. With neither, the running head
  // just drops the school, while the letterhead gets a default wording.
  const schoolName = school?.school_name || school?.name;
  return (
    <PaperSheet
      paper="a4"
      {...slipPage}
      className="slip"
      runningHead={[title, subtitle, schoolName].filter(Boolean).join(' · ')}
    >
      {officialLetterhead(schoolName || 'Authorized Morvad School')}
      <header className="slip-title">
        <p>NIMBRA ACCOUNTABILITY DOCUMENT</p>
        <h1>{title}</h1>
        {subtitle && <p>{subtitle}</p>}
      </header>
      {meta.length > 0 && (
        <dl className="slip-meta">
          {meta.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{valueText(value)}</dd>
            </div>
          ))}
        </dl>
      )}
      <SlipTable columns={slip.columns} rows={slip.rows} />
      {sections.map(({ title: heading, text, content }) => (
        <section key={heading}>
          <h2>{heading}</h2>
          {content || <p>{valueText(text)}</p>}
        </section>
      ))}
      <footer>
        {verificationUrl && (
          <p className="slip-link">
            <strong>Transaction verification:</strong> {verificationUrl}
          </p>
        )}
        {qrDataUrl && (
          <figure className="slip-code">
            <img src={qrDataUrl} alt="Transaction QR code" />
            <figcaption>Scan to view this same authorized transaction</figcaption>
          </figure>
        )}
        <p className="slip-origin">
          Generated {momentText(nowIso())} · Shared Nimbra database · Keep this signed copy for future
          reference
        </p>
      </footer>
    </PaperSheet>
  );
}

/**
 * A column's value is either a field name, read from the row, or a function that is given the
 * whole row. Zero and false print as they are; only null and undefined become a dash.
 */
function SlipTable<Row extends object>({
  columns = [],
  rows = [],
}: Pick<SlipDocument<Row>, 'columns' | 'rows'>) {
  // Without columns there is no table, even if rows were given. Columns without rows still print
  // their headings.
  if (columns.length === 0) return null;
  return (
    <table className="slip-table">
      <thead>
        <tr>
          {columns.map(({ label, holds }) => (
            <th key={label} className={holds && `slip-${holds}`}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows are only read
          <tr key={index}>
            {columns.map(({ label, value, holds }) => (
              <td key={label} className={holds && `slip-${holds}`}>
                {valueText(typeof value === 'function' ? value(row) : row[value])}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

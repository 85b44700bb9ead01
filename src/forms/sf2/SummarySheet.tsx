/*
 * Lays out the closing page of the form: the reading guide on one side, the month's figures on the
 * other, and the signatures below. The guide is fixed text from `guidelines` and
 * `sf2AbsenceReasons`, whereas the figures come from `monthSummary`, which hands over finished
 * strings that are printed as they are. List items and table rows use their own text as React key,
 * so two entries of one list must not read the same.
 */
import { namePartsIn } from '@/app/personNames';
import { Signature, Signatures } from '@/papers/pieces';
import type { Sf2Report } from '../api';
import { sf2AbsenceReasons } from '../sf2Reasons';
import { codes, codesNote, guidelines, openDayNote, steps } from './guidelines';
import { sf2MonthName } from './monthName';
import { monthSummary } from './monthSummary';
import { Sf2Letterhead } from './Sf2Letterhead';
import type { SheetProps } from './sheetActions';
import { partText } from './termText';

/**
 * Of the sheet props just the terms are taken, because nothing on this page can be edited.
 */
type Props = Pick<SheetProps, 'terms'> & { report: Sf2Report; pages: number };

/** The last sheet: how to read the form, the month in figures, and who answers for it. */
export function SummarySheet({ report, terms, pages }: Props) {
  // The section may be missing from a report, which is why its fields are read with `?.` below.
  const { section, principal } = report;
  // The name comes without its year, and serves both the table head and the title.
  const month = sf2MonthName(report.month);
  // The text for the chosen terms takes precedence; when it is empty, the month's name stands in.
  // A report of 2026-09 without such a text ends in "· September". A missing grade or section
  // leaves its place empty but keeps the dash.
  const title = `Guidelines and Monthly Summary · ${section?.grade_name ?? ''} — ${section?.section_name ?? ''} · ${partText(report, terms) || month}`;
  return (
    <>
      <Sf2Letterhead report={report} subtitle={title} page={pages} pages={pages} />
      <div className="sf2-summary">
        <section className="sf2-summary__guidelines">
          <h3>GUIDELINES</h3>
          {guidelines.map(([lead, text]) => (
            <p key={lead}>
              <strong>{lead}</strong> {text}
            </p>
          ))}
          <p>
            <strong>{codes}</strong>
          </p>
          <p>
            {codesNote} {openDayNote}
          </p>
          <ol>
            {steps.map((step) => (
              <li key={step}>{step}</li>
            ))}
          </ol>
          <ul className="sf2-summary__reasons">
            {sf2AbsenceReasons.map((reason) => (
              <li key={reason}>{reason}</li>
            ))}
          </ul>
        </section>
        <section>
          <h3>SUMMARY FOR THE MONTH</h3>
          <table className="records sf2-summary__figures">
            <thead>
              <tr>
                <th scope="col">Month: {month}</th>
                <th scope="col">M</th>
                <th scope="col">F</th>
                <th scope="col">Total</th>
              </tr>
            </thead>
            <tbody>
              {monthSummary(report).map(([label, male, female, total]) => (
                <tr key={label}>
                  <th scope="row">{label}</th>
                  <td>{male}</td>
                  <td>{female}</td>
                  <td>{total}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </section>
      </div>
      <Signatures>
        <Signature
          label="I certify that this is a true and correct report."
          name={namePartsIn(section, 'adviser') ?? section?.adviser_name}
          position="Class Adviser"
        />
        <Signature label="Attested by:" name={principal} fallback="School Principal" position="School Head" />
      </Signatures>
    </>
  );
}

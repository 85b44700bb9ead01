/*
 * Holds the contents of the booklet's four panels, without any paper around them; the caller has
 * to supply that. Three panels carry one term each through the shared TermPart, so grades and
 * acknowledgment look alike in all of them, and the fourth carries attendance, comments and the
 * transfer forms. Text and signatures are shared with the other cards.
 */
import type { SchoolFormReport } from '../api';
import { attendanceMonthColumns } from '../rules/cardMonths';
import { followsK12, type Term, terms, usesGrade12TransitionSubjects } from '../rules/cardSubjects';
import { AttendanceRecord } from './AttendanceRecord';
import { CardField } from './CardField';
import { AdviserSignature, CardSignatures, SchoolHeadSignature } from './CardSignatures';
import { coreValues, parentNote, transitionNote } from './cardTexts';
import { Descriptors } from './Descriptors';
import { Sf9bHeader } from './Sf9bHeader';
import { Sf9bTermTable } from './Sf9bTermTable';

/**
 * blankGrades has no default here, so whoever places a panel must decide it.
 */
type Props = { data: SchoolFormReport; blankGrades: boolean };

/** What a term takes on each panel: its grades, and the parent's signature below them. */
function TermPart({ data, blankGrades, term }: Props & { term: Term }) {
  return (
    <>
      <Sf9bTermTable subjects={data.subjects} term={term} blankGrades={blankGrades} k12={followsK12(data)} />
      <Sf9bAcknowledgment term={term} />
    </>
  );
}

/**
 * The term number appears in both the heading and the statement, so each signature vouches for one
 * term only. Both fields are left blank for the parent.
 */
function Sf9bAcknowledgment({ term }: { term: Term }) {
  return (
    <section className="sf9b-acknowledgment">
      <h2>Term {term} Progress Acknowledgment</h2>
      <p>I have reviewed the learner's Term {term} progress and discussed the next learning targets.</p>
      <div>
        <CardField label="Parent / Guardian" />
        <CardField label="Date" />
      </div>
    </section>
  );
}

/**
 * Carries term 1 below the learner's details. The transition note, completed with the school year,
 * appears only for reports that usesGrade12TransitionSubjects accepts.
 */
export function FrontPanel({ data, blankGrades }: Props) {
  return (
    <>
      <Sf9bHeader data={data} />
      <p>{parentNote}</p>
      <h2>Learning Progress and Achievement</h2>
      {usesGrade12TransitionSubjects(data) && (
        <p className="sf9b-note">
          {transitionNote} SY {data.school_year.year_label}.
        </p>
      )}
      <TermPart data={data} blankGrades={blankGrades} term={1} />
    </>
  );
}

/**
 * Holds nothing but the term part, so a change to TermPart shows here directly.
 */
export function SecondTermPanel(props: Props) {
  return <TermPart {...props} term={2} />;
}

/**
 * Follows term 3 with what is needed once for the card. Descriptors gets a head with three
 * headings, which must match the number of cells in its rows. Core values are listed by name
 * alone, each with an empty cell for comments, and only the adviser signs here.
 */
export function LastTermPanel({ data, blankGrades }: Props) {
  return (
    <>
      <TermPart data={data} blankGrades={blankGrades} term={3} />
      <h2>Performance Descriptors</h2>
      <Descriptors
        head={
          <thead>
            <tr>
              <th scope="col">Grading Scale</th>
              <th scope="col">Description</th>
              <th scope="col">Remarks</th>
            </tr>
          </thead>
        }
      />
      <h2>Learner Development and Core Values</h2>
      <table className="card-table sf9b-values">
        <thead>
          <tr>
            <th scope="col">Core Value</th>
            <th scope="col">Observed Values / Comments</th>
          </tr>
        </thead>
        <tbody>
          {coreValues.map(({ name }) => (
            <tr key={name}>
              <th scope="row">{name}</th>
              <td />
            </tr>
          ))}
        </tbody>
      </table>
      <div className="sf9b-adviser">
        <AdviserSignature section={data.section} />
      </div>
    </>
  );
}

/**
 * Takes no blankGrades because it shows no grades. The month columns are passed on in full, with
 * no limit on their number. The school head signs twice: beside the adviser under the transfer
 * certificate, and alone below the cancellation, where principal_name is read again.
 */
export function AttendancePanel({ data: { section, school_year, attendance } }: { data: SchoolFormReport }) {
  return (
    <>
      <h2>Attendance Record</h2>
      <AttendanceRecord months={attendanceMonthColumns(school_year, attendance)} />
      <h2>Teacher's Comments / Remarks</h2>
      <div className="sf9b-comments">
        {terms.map((term) => (
          <p key={term}>Term {term}</p>
        ))}
      </div>
      <h2>Parent's / Guardian's Signature</h2>
      {terms.map((term) => (
        <CardField key={term} label={`Term ${term}`} />
      ))}
      <h2>Certificate of Transfer</h2>
      <p>
        This is to certify that the above-named learner has satisfactorily completed the requirements for the
        grade level indicated.
      </p>
      <CardField label="Admitted to Grade" />
      <CardField label="Section" />
      <CardField label="Eligible for Admission to Grade" />
      <CardSignatures section={section} />
      <h2>Cancellation of Eligibility to Transfer</h2>
      <div className="sf9b-cancelled">
        <CardField label="Admitted in:" />
        <CardField label="Date:" />
      </div>
      <div className="sf9b-head">
        <SchoolHeadSignature name={section.principal_name} />
      </div>
      <footer className="sf9b-footer">
        SF9 · Senior High School · Generated from authorized NIMBRA school records
      </footer>
    </>
  );
}

/*
 * Builds the second page of the Grade 12 card. Homeroom is taken out once at the top, and that one
 * list feeds the term tables, the specialized table and the general average. Sf9TermTable leaves
 * out year-long specialized subjects and SpecializedTable takes just those, so a subject is not
 * listed in both. Blank grades empty the grade figures but leave the attendance record filled in.
 */
import { orDash } from '@/papers/orDash';
import type { ReportSubject, SchoolFormReport } from '../api';
import { generalAverage } from '../rules/cardGrades';
import { attendanceMonthColumns } from '../rules/cardMonths';
import { isYearLongSpecialized, terms, withoutHomeroom } from '../rules/cardSubjects';
import { AttendanceRecord } from './AttendanceRecord';
import { coreValues, observationLegend, transitionNote } from './cardTexts';
import { Descriptors } from './Descriptors';
import { ProvisionalMark } from './ProvisionalMark';
import { Sf9SeniorPage } from './Sf9SeniorPage';
import { Sf9TermTable } from './Sf9TermTable';

/**
 * blankGrades empties grades, averages and remarks while the subject names stay, giving a form to
 * be written on.
 */
type Props = { data: SchoolFormReport; blankGrades?: boolean };

/**
 * The subject filter used for the specialized table has to remain the exact opposite of the one in
 * Sf9TermTable; if the two drift apart, a subject could appear twice or vanish from the page.
 */
export function Sf9ProgressPage({ data, blankGrades = false }: Props) {
  const { school_year, attendance } = data;
  // Must come before the tables and the average: generalAverage gets this shortened list, so
  // homeroom does not count towards it.
  const subjects = withoutHomeroom(data.subjects);
  // A page with blank grades has nothing on it that may still change, so the mark is left off even
  // when the data is flagged provisional. The resulting false renders nothing in React.
  const isProvisional = data.has_provisional_grades && !blankGrades;
  // The attendance table gets at most the first eleven month columns; a twelfth would be dropped
  // from the page and from the total as well, because the total is summed over the months passed
  // in.
  return (
    <Sf9SeniorPage className="sf9-progress" mark={isProvisional && <ProvisionalMark />}>
      <div className="sf9-progress__heading">
        <h2>Learning Progress and Achievement</h2>
        {transitionNote}
        <br />
        SY {school_year.year_label}.
      </div>
      <div className="sf9-progress__columns">
        <div>
          {terms.map((term) => (
            <Sf9TermTable key={term} subjects={subjects} term={term} blankGrades={blankGrades} />
          ))}
        </div>
        <div>
          <section>
            <p>
              <em>
                The table below applies only to <strong>specialized subjects</strong> offered across the three
                terms.
              </em>
            </p>
            <SpecializedTable subjects={subjects.filter(isYearLongSpecialized)} blankGrades={blankGrades} />
          </section>
          <GeneralAverage average={blankGrades ? '' : orDash(generalAverage(subjects))} />
          <section>
            <h3>PERFORMANCE DESCRIPTORS</h3>
            <Descriptors />
          </section>
          <CoreValues />
          <Acknowledgment />
        </div>
      </div>
      <section>
        <h3>ATTENDANCE RECORD</h3>
        <AttendanceRecord months={attendanceMonthColumns(school_year, attendance).slice(0, 11)} />
      </section>
    </Sf9SeniorPage>
  );
}

/**
 * Here blankGrades is required: the page has already settled its default and passes it down.
 */
type TableProps = { subjects: readonly ReportSubject[]; blankGrades: boolean };

/**
 * The head takes two rows. Term spans three columns over the term numbers, while the other
 * headings span both rows, giving 1 + 3 + 1 + 1 = 6 columns to match the six col elements. A
 * change in the number of terms must be carried into both. With no subjects the body is empty and
 * only the head is printed.
 */
function SpecializedTable({ subjects, blankGrades }: TableProps) {
  return (
    <table className="card-table sf9-specialized">
      <colgroup>
        {[1, 2, 3, 4, 5, 6].map((column) => (
          <col key={column} />
        ))}
      </colgroup>
      <thead>
        <tr>
          <th scope="col" rowSpan={2}>
            SPECIALIZED
            <br />
            SUBJECTS
          </th>
          <th scope="colgroup" colSpan={3}>
            Term
          </th>
          <th scope="col" rowSpan={2}>
            Final
            <br />
            Grade
          </th>
          <th scope="col" rowSpan={2}>
            Remarks
          </th>
        </tr>
        <tr>
          {terms.map((term) => (
            <th key={term} scope="col">
              {term}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {subjects.map((subject) => (
          <tr key={subject.id}>
            <td className="card-subject">{subject.name}</td>
            {terms.map((term) => (
              <td key={term}>{!blankGrades && orDash(subject.grades?.[term])}</td>
            ))}
            <td>{!blankGrades && orDash(subject.final_grade)}</td>
            <td>{!blankGrades && subject.remarks}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * Takes text that is ready to print, so the caller decides between a blank and a figure. The first
 * and last cells are left empty in either case.
 */
function GeneralAverage({ average }: { average: string }) {
  return (
    <table className="card-table">
      <thead>
        <tr>
          <th scope="col">General Average</th>
          <th scope="col">Final Grade</th>
          <th scope="col">Remarks</th>
        </tr>
      </thead>
      <tbody>
        <tr>
          <td />
          <td>
            <strong>{average}</strong>
          </td>
          <td />
        </tr>
      </tbody>
    </table>
  );
}

/**
 * Each behavior statement becomes a row, with the value's name on the first row only: a value with
 * two statements gives one named row and one with an empty heading. Statements serve as row keys
 * within a single body, so their texts must differ across all values. The term cells are empty, to
 * be filled in by hand.
 */
function CoreValues() {
  return (
    <section>
      <h3>LEARNER DEVELOPMENT AND CORE VALUES</h3>
      <table className="card-table sf9-values">
        <colgroup>
          {[1, 2, 3, 4, 5].map((column) => (
            <col key={column} />
          ))}
        </colgroup>
        <thead>
          <tr>
            <th scope="col">Core Values</th>
            <th scope="col">Behavior Statements</th>
            <th scope="colgroup" colSpan={3}>
              Term
            </th>
          </tr>
        </thead>
        <tbody>
          {coreValues.flatMap(({ name, statements }) =>
            statements.map((statement, index) => (
              <tr key={statement}>
                <th scope="row">{index === 0 && name}</th>
                <td>{statement}</td>
                {terms.map((term) => (
                  <td key={term} />
                ))}
              </tr>
            )),
          )}
        </tbody>
      </table>
      <p className="sf9-progress__legend">{observationLegend}</p>
    </section>
  );
}

/**
 * Prints one signature line per term, whatever grades are shown.
 */
function Acknowledgment() {
  return (
    <section>
      <h3>PROGRESS ACKNOWLEDGMENT</h3>
      <p>
        <em>I have reviewed the learner's progress and discussed the next learning targets.</em>
      </p>
      {terms.map((term) => (
        <div key={term} className="sf9-progress__signature">
          <span>Term {term}</span>
          <small>Parent / Guardian Signature</small>
        </div>
      ))}
    </section>
  );
}

/*
 * Prints one legal-size sheet for a section: letterhead and section details once at the top, then
 * a block per learner with a personal line and a subject table, and the signatures once at the
 * end. The rows come from ReportSubjectRows with its defaults, so subject codes, all terms and the
 * grades are shown.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { officialLetterhead } from '@/papers/letterhead';
import { PaperSheet } from '@/papers/PaperSheet';
import { DocumentTitle, MetaTable } from '@/papers/pieces';
import type { PermanentRecord } from '../api';
import { gradeAndSection } from '../rules/cardNames';
import { CardSignatures } from './CardSignatures';
import { ProvisionalMark } from './ProvisionalMark';
import { ReportSubjectRows } from './ReportSubjectRows';
import { SubjectTable } from './SubjectTable';
import './reportCard.css';
import './Sf10Sheet.css';

/**
 * Handed to PaperSheet as its layout width; exported so that other code can use the same number.
 */
export const sf10SheetWidth = 1320;

/** A third of an inch, as the long bond's forms have it. */
const margin = 8.89;

/** The permanent record of one or more learners of a section. */
export function Sf10Sheet({ data }: { data: PermanentRecord }) {
  // The provisional flag belongs to the whole record, not to a learner: once it is set, every
  // learner's block gets its own mark. With no students the heading and signatures are still
  // printed.
  const { section, school_year, students } = data;
  return (
    <PaperSheet paper="legal" width={sf10SheetWidth} margin={margin} className="report-card sf10-sheet">
      {officialLetterhead(section.school_name)}
      <DocumentTitle title="SCHOOL FORM 10 (SF10)" subtitle="Learner's Permanent Academic Record" />
      <MetaTable
        rows={[
          [
            ['School', section.school_name],
            ['School ID', section.school_id],
          ],
          [
            ['Grade and Section', gradeAndSection(section)],
            ['School Year', school_year.year_label],
          ],
        ]}
      />
      {students.map((student) => (
        <section key={student.id} className="sf10-learner">
          {data.has_provisional_grades && <ProvisionalMark />}
          <h3>
            <strong>{student.name}</strong>
            <span>
              LRN {student.lrn} · {student.sex} · {dateLabel(student.birthdate) || 'Birthdate not recorded'}
            </span>
          </h3>
          <SubjectTable>
            <ReportSubjectRows subjects={student.subjects} />
          </SubjectTable>
        </section>
      ))}
      <CardSignatures section={section} />
    </PaperSheet>
  );
}

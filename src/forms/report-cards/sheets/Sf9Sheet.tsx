/*
 * Prints the whole card on a single landscape A4 sheet: letterhead, learner details, subject table
 * and signatures. All of that sits inside FittedContent, so a learner with many subjects gets
 * smaller print, not a second page. The provisional mark stays outside and keeps its size.
 */
import { officialLetterhead } from '@/papers/letterhead';
import { PaperSheet } from '@/papers/PaperSheet';
import { DocumentTitle, MetaTable } from '@/papers/pieces';
import type { SchoolFormReport } from '../api';
import { sexHeading } from '../rules/cardLearner';
import { adviserSignatureName, gradeAndSection } from '../rules/cardNames';
import { withoutHomeroom } from '../rules/cardSubjects';
import { CardSignatures } from './CardSignatures';
import { FittedContent } from './FittedContent';
import { ProvisionalMark } from './ProvisionalMark';
import { ReportSubjectRows } from './ReportSubjectRows';
import { SubjectTable } from './SubjectTable';
import './reportCard.css';
import './Sf9Sheet.css';

/** In millimetres, around the sheet. */
export const sf9SheetMargin = 6;
/**
 * The proportion follows from the margin: landscape A4 less 6 mm on each side is 285 by 198 mm,
 * and 1120 × 198 / 285 is about 778. Change the margin or the width and the height has to be
 * worked out again.
 */
export const sf9SheetSize = { width: 1120, height: 778 };

/** The report card of every grade but the twelfth. */
export function Sf9Sheet({ data }: { data: SchoolFormReport }) {
  // Homeroom is removed only where the rows are built; the list taken from the data here still
  // includes it.
  const { student, section, school_year, subjects } = data;
  return (
    <PaperSheet
      paper="a4"
      landscape
      width={sf9SheetSize.width}
      margin={sf9SheetMargin}
      className="report-card report-card-serif card-page sf9-sheet"
    >
      {data.has_provisional_grades && <ProvisionalMark />}
      <FittedContent>
        {officialLetterhead(section.school_name)}
        <DocumentTitle title="SCHOOL FORM 9 (SF9)" subtitle="Learner Progress Report Card" />
        <MetaTable
          rows={[
            [
              ['Learner', student.name],
              ['LRN', student.lrn],
            ],
            [
              ['Grade and Section', gradeAndSection(section)],
              ['School Year', school_year.year_label],
            ],
            [
              ['Sex', sexHeading(student.sex)],
              ['Class Adviser', adviserSignatureName(section)],
            ],
          ]}
        />
        <h2>Learning Progress and Achievement</h2>
        <SubjectTable>
          <ReportSubjectRows subjects={withoutHomeroom(subjects)} />
        </SubjectTable>
        <CardSignatures section={section} />
      </FittedContent>
    </PaperSheet>
  );
}

/*
 * Composes the first page of the Grade 12 card from the learner, the section and the school year;
 * no grades are read here. The upper part is filled from data, while the transfer and cancellation
 * parts hold CardFields without a value, which stay blank for handwriting. Everything goes through
 * Sf9SeniorPage, so a long cover is set smaller instead of being cut.
 */
import { orDash } from '@/papers/orDash';
import { paperSettings } from '@/papers/paperSettings';
import { Seal } from '@/papers/Seal';
import type { SchoolFormReport } from '../api';
import { ageOnDate, sexHeading } from '../rules/cardLearner';
import { shortGrade } from '../rules/cardNames';
import { CardField } from './CardField';
import { CardSignatures } from './CardSignatures';
import { parentNote } from './cardTexts';
import { Sf9SeniorPage } from './Sf9SeniorPage';

/**
 * The age is reckoned at the school year's end date, not today, so printing the card again later
 * gives the same age.
 */
export function Sf9CoverPage({ data: { student, section, school_year } }: { data: SchoolFormReport }) {
  // Only the first letter keeps its case when this is printed: a heading of "MALE" would come out
  // as "Male".
  const sex = sexHeading(student.sex);
  // Empty parts are dropped before joining, so a section without a barangay gives "City, Province"
  // with no stray comma.
  const place = [section.barangay_name, section.city_name, section.province_name].filter(Boolean).join(', ');
  // The same element is placed twice, under the note to the parent and under the transfer
  // certificate; a change here alters both.
  const signatures = <CardSignatures section={section} />;
  return (
    <Sf9SeniorPage className="sf9-cover">
      <p>
        <em>School Form 9</em>
      </p>
      <Seal of="school" alt={`${section.school_name ?? 'School'} seal`} />
      <div className="sf9-cover__school">
        {paperSettings.country}
        <strong>{paperSettings.department}</strong>
        {paperSettings.region}
        <strong>{paperSettings.division}</strong>
        <strong>{section.school_name?.toLocaleUpperCase('en-PH')}</strong>
        {place}
      </div>
      <div className="sf9-cover__learner">
        <CardField label="Name:" value={student.name.toLocaleUpperCase('en-PH')} />
        <CardField label="Age:" value={orDash(ageOnDate(student.birthdate, school_year.end_date))} />
        <CardField label="Sex:" value={sex.charAt(0) + sex.slice(1).toLowerCase()} />
        <CardField label="LRN:" value={student.lrn} />
        <CardField label="Grade:" value={shortGrade(section)} />
        <CardField label="Section:" value={section.section_name} />
        <CardField label="Track:" value={section.track_name} className="sf9-cover__wide" />
        <CardField
          label="Strand:"
          value={section.strand_name || section.specialization_name}
          className="sf9-cover__wide"
        />
      </div>
      <p>
        <em>{parentNote}</em>
      </p>
      {signatures}
      <section className="sf9-cover__part">
        <h2>Certificate of Transfer</h2>
        <p>
          <em>
            This is to certify that the above-named learner has satisfactorily completed the requirements for
            the grade indicated.
          </em>
        </p>
        <CardField label="Admitted to Grade" />
        <CardField label="Section" />
        <CardField label="Eligible for Admission to Grade" />
        {signatures}
      </section>
      <section className="sf9-cover__part">
        <h2>Cancellation of Eligibility to Transfer</h2>
        <div className="sf9-cover__cancelled">
          <CardField label="Admitted in" />
          <CardField label="Date" />
        </div>
      </section>
    </Sf9SeniorPage>
  );
}

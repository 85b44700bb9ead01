/*
 * Prints the letterhead between two seals, the form's title, and a grid of learner details, all
 * from one report. Unlike the fields meant for handwriting, each CardField here is given a value
 * from the data, with the age reckoned at the end of the school year so that it does not depend on
 * the day of printing.
 */
import { orDash } from '@/papers/orDash';
import { paperSettings } from '@/papers/paperSettings';
import { Seal } from '@/papers/Seal';
import type { SchoolFormReport } from '../api';
import { ageOnDate, sexHeading } from '../rules/cardLearner';
import { CardField } from './CardField';

/** The head of the booklet's front. */
export function Sf9bHeader({ data: { student, section, school_year } }: { data: SchoolFormReport }) {
  // A missing city is replaced by a printed placeholder, so the list has at least one entry; a
  // missing province is dropped together with its comma.
  const place = [section.city_name || 'Municipality / City', section.province_name].filter(Boolean);
  // Either part may be missing: with only a strand the field shows that strand, without the
  // separating dot.
  const track = [section.track_name, section.strand_name].filter(Boolean);
  return (
    <header className="sf9b-header">
      <div className="sf9b-letterhead">
        <Seal of="division" />
        <div>
          <small>{paperSettings.country}</small>
          <strong>{paperSettings.department}</strong>
          {paperSettings.region}
          <span>{paperSettings.division}</span>
          <strong>{section.school_name}</strong>
          {place.join(', ')}
        </div>
        <Seal of="school" />
      </div>
      <div className="sf9b-title">
        <strong>SF9 · SCHOOL REPORT CARD</strong>
        <span>Senior High School</span>
      </div>
      <div className="sf9b-learner">
        <CardField label="Name" value={student.name} />
        <CardField label="Age" value={orDash(ageOnDate(student.birthdate, school_year.end_date))} />
        <CardField label="Sex" value={sexHeading(student.sex)} />
        <CardField label="LRN" value={student.lrn} />
        <CardField label="Grade" value={section.grade_name} />
        <CardField label="Section" value={section.section_name} />
        <CardField label="Track / Strand" value={orDash(track.join(' · '))} className="sf9b-track" />
        <CardField label="School Year" value={school_year.year_label} />
      </div>
    </header>
  );
}

/*
 * Shows what is known of one person: photo and name, a list of facts, then the family and the
 * holders of the same office. It loads nothing itself but draws two load states handed in by its
 * parent. Waiting, error and data are drawn independently for each, so the facts stay readable
 * while a load runs or after it fails. A click on an officer's card goes back through `onSelect`.
 */
import type { ReactNode } from 'react';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { Spinner } from '@/app/ui/Spinner';
import type { FamilyRecord } from '@/family/familyRecord';
import type { ChartPerson } from '../chartRecords';
import { ChartPersonCard } from './ChartPersonCard';
import { ChartPhoto } from './ChartPhoto';
import {
  ageText,
  formatBirthdate,
  humanizeKey,
  officerFamilyKey,
  officerFamilyLabel,
  subjectParts,
} from './chartTexts';
import './ChartPersonDetails.css';

/**
 * `data` is null as long as there is nothing to show, and an empty `error` means that no notice is
 * drawn.
 */
type Loading<T> = { loading: boolean; data: T | null; error: string };

type Props = {
  person: ChartPerson;
  familyState: Loading<FamilyRecord>;
  /** Those who hold the same office in other classes. */
  presidentState: Loading<ChartPerson[]>;
  /**
   * Gets the officer whose card was clicked, not the person now shown.
   */
  onSelect: (person: ChartPerson) => void;
};

/**
 * Builds every possible fact for any kind of person and lets the empty ones drop out at the end,
 * so no case per person type is needed. The order here is the order on the screen.
 */
function factsOf(person: ChartPerson): [string, ReactNode][] {
  const { birthdate, grade_level } = person;
  const subjects = (person.subjects ?? []).map((subject) => {
    const { name, terms } = subjectParts(subject);
    // Terms go in brackets after the name; a subject without terms keeps its bare name instead of
    // empty brackets.
    return terms.length > 0 ? `${name} (${terms.join(', ')})` : name;
  });
  const facts: [string, ReactNode][] = [
    ['Position', officerFamilyLabel(person.position)],
    ['Association', person.type?.toUpperCase()],
    ['Person type', humanizeKey(person.candidate_type || person.person_type)],
    ['Employee ID', person.employee_id],
    ['LRN', person.lrn],
    ['Age', birthdate && ageText(birthdate)],
    ['Birthdate', birthdate && formatBirthdate(birthdate)],
    ['Grade', grade_level && `Grade ${grade_level}`],
    ['Section / subsection', person.subsection_name || person.section_name],
    ['Assigned sections', person.section_names],
    ['Linked learner', person.learner],
    ['Designation', person.designation],
    ['Specialization', person.major_specialization],
    ['Subjects', subjects.join(' · ')],
    ['Subject areas', person.subject_areas?.map(({ name }) => name).join(' · ')],
  ];
  // Drops null, undefined and empty text alike. A person without subjects has `''` from `join`,
  // and a grade of 0 stays 0 through the `&&`, so neither leaves a label without a value. Grade 7
  // has become `Grade 7` and stays.
  return facts.filter(([, value]) => value);
}

/**
 * The `status` role lets a screen reader announce the wait without moving the focus.
 */
function Wait({ children }: { children: string }) {
  return (
    <p className="chart-details__wait" role="status">
      <Spinner /> {children}
    </p>
  );
}

/**
 * Parents come with their relationship labels, learners with grade and section. Children and
 * siblings share one list, children first, with no mark to tell them apart.
 */
function FamilyTree({ parents, children, siblings }: FamilyRecord) {
  return (
    <section className="chart-details__family">
      <p className="eyebrow">Authorized family relationships</p>
      <h3>Family tree</h3>
      <ul>
        {parents.map(({ id, displayName, relationshipLabels }) => (
          <li key={id}>
            <strong>{displayName}</strong> {relationshipLabels.join(' · ')}
          </li>
        ))}
      </ul>
      <ul className="chart-details__learners">
        {[...children, ...siblings].map(({ id, displayName, grade, section }) => (
          <li key={id}>
            <strong>{displayName}</strong> {grade.name} · {section.name}
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * The person shown is also marked in the list of officers if it holds them. Ids are turned into
 * numbers before they are compared, so `12` and `"12"` match. Each list key joins id, position and
 * section, since an id alone needn't be unique when one learner holds several offices.
 */
export function ChartPersonDetails({ person, familyState, presidentState, onSelect }: Props) {
  // No data becomes an empty list, which leaves out the whole section with its heading.
  const sameOffice = presidentState.data ?? [];
  return (
    <div className="chart-details">
      <div className="chart-details__identity">
        <ChartPhoto person={person} className="chart-details__photo" />
        <p>
          <strong>{person.name}</strong>
          {officerFamilyLabel(person.position || person.person_type)}
        </p>
      </div>
      <FactList facts={factsOf(person)} />
      {familyState.loading && <Wait>Loading authorized family tree</Wait>}
      {familyState.error && <Notice tone="danger">{familyState.error}</Notice>}
      {familyState.data && <FamilyTree {...familyState.data} />}
      {presidentState.loading && <Wait>Loading matching class officers</Wait>}
      {presidentState.error && <Notice tone="danger">{presidentState.error}</Notice>}
      {sameOffice.length > 0 && (
        <section className="chart-details__officers">
          <p className="eyebrow">Authorized leadership directory</p>
          <h3>All {officerFamilyLabel(officerFamilyKey(person.position))} Officers</h3>
          <ul>
            {sameOffice.map((officer) => (
              <li key={`${officer.id} ${officer.position} ${officer.section_id}`}>
                <ChartPersonCard
                  person={officer}
                  tone="officer"
                  subtitle={officerFamilyLabel(officer.position)}
                  selected={Number(officer.id) === Number(person.id)}
                  onSelect={onSelect}
                />
              </li>
            ))}
          </ul>
        </section>
      )}
    </div>
  );
}

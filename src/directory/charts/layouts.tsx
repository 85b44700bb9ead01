/*
 * Draws the sheets of five kinds of organization chart: a class, a learner government, a
 * parent-teacher association, a faculty association and a whole school. The components keep no
 * state. Apart from the school chart, whose tiers arrive ready-made, they sort people into groups
 * with the helpers of chartRules and hand the groups to the row components along with onSelect.
 * The order of the elements is the order down the sheet.
 */
import { Fragment } from 'react';
import type { ChartPerson, OrganizationChart } from '../chartRecords';
import {
  ChartConnector,
  ChartDivider,
  ChartGrid,
  ChartLeadershipBranch,
  ChartPeopleTier,
  OrgPeopleGroup,
} from './ChartRows';
import { ChartSheet, OrganizationChartHeading, SectionChartHeading } from './ChartSheet';
import { balancedColumnCount, gradeGroups, membersWithoutOffice, splitOfficers } from './chartRules';
import { ageText, formatBirthdate } from './chartTexts';

type Props = { data: OrganizationChart; onSelect?: (person: ChartPerson) => void };
/**
 * showSecondary adds the long list below the officers: class presidents on two charts, faculty
 * members on the third.
 */
type WithSecondary = Props & { showSecondary?: boolean };

export type SectionView = 'officers' | 'all' | 'teachers';

/**
 * The views build on one another: 'officers' shows the officers and the adviser, 'all' adds the
 * members, and 'teachers' shows all of that and the subject teachers too.
 */
export function SectionOrganizationChart({
  data,
  onSelect,
  viewMode = 'all',
}: Props & { viewMode?: SectionView }) {
  // A single subsection tells nobody apart, so the names count from two on: with one entry this is
  // false and specialization becomes null.
  const hasSubsections = (data.section?.subsections?.length ?? 0) > 1;
  // The learners here share one class, hence hide_section. A copy is returned, so the records in
  // data stay as they came. Only an undefined birthdate drops the line of age and date; null still
  // goes to ageText and formatBirthdate.
  const asClassmate = (person: ChartPerson): ChartPerson => ({
    ...person,
    hide_section: true,
    specialization: hasSubsections ? person.subsection_name : null,
    // Left out, a birthdate isn't for this reader.
    chart_meta:
      person.birthdate === undefined
        ? null
        : `${ageText(person.birthdate)} · ${formatBirthdate(person.birthdate)}`,
  });
  // The whole result is spread into the leadership branch, while its others fill the tier below.
  const officers = splitOfficers(data.officers?.map(asClassmate), 'president', 'vice_president');
  const members = membersWithoutOffice(data).map(asClassmate);
  // One person or nobody, but the group takes a list, so it is wrapped below into a list of one or
  // none.
  const adviser = data.section?.adviser;
  return (
    <ChartSheet data={data}>
      <SectionChartHeading data={data} />
      <ChartLeadershipBranch {...officers} onSelect={onSelect} />
      <ChartPeopleTier people={officers.others} onSelect={onSelect} />
      {viewMode !== 'officers' && (
        <>
          <ChartDivider>Class members · Alphabetical</ChartDivider>
          <ChartGrid
            className="chart-grid--balanced"
            people={members}
            columns={balancedColumnCount(members.length)}
            tone="member"
            onSelect={onSelect}
          />
        </>
      )}
      <OrgPeopleGroup
        label="Class Adviser"
        people={adviser ? [adviser] : []}
        tone="adviser"
        onSelect={onSelect}
      />
      {viewMode === 'teachers' && (
        <OrgPeopleGroup
          label="Subject Teachers · Active Class Program"
          people={data.subject_teachers}
          tone="subject-teacher"
          onSelect={onSelect}
        />
      )}
    </ChartSheet>
  );
}

/**
 * Shared by the learner government and the parent-teacher association, which differ only in the
 * label and subtitle they pass. Grades follow the order that gradeGroups returns. Each grid asks
 * for five columns, so a grade with seven presidents needs a second row.
 */
function ClassPresidents({ data, label, subtitle, onSelect }: Props & { label: string; subtitle: string }) {
  return (
    <>
      <ChartDivider>{label}</ChartDivider>
      <div className="chart-grades">
        {gradeGroups(data.class_presidents).map(({ grade, people }) => (
          <section key={grade} className="chart-grade">
            <h4>Grade {grade}</h4>
            <ChartGrid people={people} columns={5} tone="president" subtitle={subtitle} onSelect={onSelect} />
          </section>
        ))}
      </div>
    </>
  );
}

export function SslgOrganizationChart({ data, onSelect, showSecondary }: WithSecondary) {
  // The split and the filter below must name the same position, or a representative could stand
  // both among the other officers and in the group of representatives.
  const representative = 'grade_representative';
  const officers = splitOfficers(data.officers, 'president', 'vice_president', representative);
  // filter makes a new array, so the sort in place leaves data.officers alone. Grades 7, 12 and 9
  // come out as 12, 9, 7, as the group's label promises.
  const representatives = (data.officers ?? [])
    .filter(({ position }) => position === representative)
    .sort((a, b) => Number(b.grade_level) - Number(a.grade_level));
  return (
    <ChartSheet data={data}>
      <OrganizationChartHeading
        data={data}
        category="Supreme Secondary Learner Government"
        title="SSLG Organization Chart"
        description="Executive officers, one representative per active grade level, and classroom presidents"
      />
      <ChartLeadershipBranch {...officers} presidentTone="sslg" onSelect={onSelect} />
      <ChartPeopleTier people={officers.others} onSelect={onSelect} />
      <OrgPeopleGroup
        label="Grade-level representatives · Highest grade first"
        people={representatives}
        tone="representative"
        onSelect={onSelect}
      />
      {showSecondary && (
        <ClassPresidents
          data={data}
          label="Classroom presidents · By grade and section"
          subtitle="Class President"
          onSelect={onSelect}
        />
      )}
      <OrgPeopleGroup label="SSLG Adviser and School Principal" people={data.advisers} onSelect={onSelect} />
    </ChartSheet>
  );
}

export function PtaOrganizationChart({ data, onSelect, showSecondary }: WithSecondary) {
  // Board members are named here to keep them out of the other officers; the groups below find
  // them by their seat.
  const officers = splitOfficers(data.officers, 'president', 'vice_president', 'board_member');
  // Part of the key is enough, because a key can go on after the seat: 'board_member_parent_0'
  // matches 'board_member_parent'. An officer without a seat_key matches neither seat.
  const inSeat = (seat: string) => (data.officers ?? []).filter(({ seat_key }) => seat_key?.includes(seat));
  // Drawn in this order. The label is also the React key, so no two groups may share one.
  const groups: [string, ChartPerson[]][] = [
    ['Other Officers', officers.others],
    ['Board Members · Parents and Guardians', inSeat('board_member_parent')],
    ['Board Members · Faculty', inSeat('board_member_faculty')],
  ];
  return (
    <ChartSheet data={data}>
      <OrganizationChartHeading
        data={data}
        category="Parent-Teacher Association"
        title="PTA Organization Chart"
        description="GPTA officers, parent and faculty board members, and HRPTA class presidents"
      />
      <ChartLeadershipBranch {...officers} onSelect={onSelect} />
      {groups.map(([label, people]) => (
        <OrgPeopleGroup key={label} label={label} people={people} onSelect={onSelect} />
      ))}
      {showSecondary && (
        <ClassPresidents
          data={data}
          label="HRPTA Class Presidents · By Grade and Section"
          subtitle="HRPTA President"
          onSelect={onSelect}
        />
      )}
      <OrgPeopleGroup label="PTA Adviser and School Principal" people={data.advisers} onSelect={onSelect} />
    </ChartSheet>
  );
}

/**
 * Here showSecondary stands for the faculty members, in one grid of six columns rather than grade
 * by grade. This chart doesn't draw data.advisers.
 */
export function FacultyAssociationChart({ data, onSelect, showSecondary }: WithSecondary) {
  const officers = splitOfficers(data.officers, 'president', 'vice_president');
  return (
    <ChartSheet data={data}>
      <OrganizationChartHeading
        data={data}
        category="Faculty Association"
        title="Faculty Association Organization Chart"
        description="Current elected faculty-association officers"
      />
      <ChartLeadershipBranch {...officers} onSelect={onSelect} />
      <ChartPeopleTier people={officers.others} onSelect={onSelect} />
      {showSecondary && (
        <>
          <ChartDivider>Faculty members · Alphabetical</ChartDivider>
          <ChartGrid
            className="chart-grid--wide"
            people={membersWithoutOffice(data)}
            columns={6}
            tone="member"
            subtitle="Faculty member"
            onSelect={onSelect}
          />
        </>
      )}
    </ChartSheet>
  );
}

/**
 * Nobody is sorted or filtered here: the order of data.tiers is the order on the sheet. A
 * connector goes before each tier but the first, so three tiers get two. The label is the tier's
 * key and has to be unique within the chart. Without tiers, only the heading is left.
 */
export function SchoolOrganizationChart({ data, onSelect }: Props) {
  return (
    <ChartSheet data={data}>
      <OrganizationChartHeading
        data={data}
        category="School Organization"
        title={data.title}
        description="Current staffing, designation, class-program, and subject-area records"
      />
      {data.tiers?.map(({ label, people }, index) => (
        <Fragment key={label}>
          {index > 0 && <ChartConnector />}
          <OrgPeopleGroup label={label} people={people} onSelect={onSelect} />
        </Fragment>
      ))}
    </ChartSheet>
  );
}

/*
 * Draws the white sheet of a chart and the two kinds of heading that can stand on it. Both
 * headings begin with the same letterhead of seals, offices and school, and both take the school
 * year from the chart data. The plain heading gets its title and category from the caller, while
 * the heading of a section builds its lines from the section itself and fits the letterhead to the
 * number of officer cards.
 */
import type { ReactNode } from 'react';
import { useTypeface } from '@/app/export/useTypeface';
import { paperSettings } from '@/papers/paperSettings';
import { Seal } from '@/papers/Seal';
import type { ChartSchool, OrganizationChart } from '../chartRecords';
import { schoolYearText, titleCaseName } from './chartTexts';
import './ChartSheet.css';

/** The white sheet on which a chart is drawn, in the proportions of A1. */
export function ChartSheet({ data, children }: { data: OrganizationChart; children: ReactNode }) {
  useTypeface();
  // The style goes into the class name as it stands, so the stylesheet has to use the same words.
  return <article className={`chart-sheet chart-sheet--${data.chart_style ?? 'plain'}`}>{children}</article>;
}

function ChartLetterhead({ school, width = 1040 }: { school?: ChartSchool | null; width?: number }) {
  // Missing parts are dropped before joining, so a city alone gets no comma; with neither, the
  // text is empty and its paragraph is left out.
  const place = [school?.city_name, school?.province_name].filter(Boolean).join(', ');
  return (
    <div className="chart-letterhead" style={{ width }}>
      <Seal of="division" />
      <div>
        <p>{paperSettings.country}</p>
        <p className="chart-letterhead__department">{paperSettings.department}</p>
        <p>{school?.region_name || paperSettings.region}</p>
        <p>{paperSettings.division}</p>
        <p className="chart-letterhead__school">{school?.school_name || school?.name || 'School'}</p>
        {place && <p>{place}</p>}
      </div>
      <Seal of="school" />
    </div>
  );
}

type HeadingProps = {
  data: OrganizationChart;
  title?: string | null;
  category: string;
  description?: string;
};

export function OrganizationChartHeading({ data, title, category, description }: HeadingProps) {
  return (
    <header className="chart-heading">
      <ChartLetterhead school={data.school} />
      <p className="chart-heading__category">{category}</p>
      <h2>{title}</h2>
      <p className="chart-heading__year">{schoolYearText(data)}</p>
      {description && <p>{description}</p>}
    </header>
  );
}

/** As wide as the row of officers below it, so that the two read as one block. */
function widthOfOfficers({ officers = [] }: OrganizationChart): number {
  const leaders = ['president', 'vice_president'];
  const count = officers.filter(({ position }) => !leaders.includes(position ?? '')).length;
  // Reckons 270 for a card and 14 for a gap: four officers make 4 × 270 + 3 × 14 = 1122, while
  // three make 838 and are raised to 1040, the letterhead's default width. Eight make exactly
  // 2258, so a ninth no longer widens it.
  return Math.max(1040, Math.min(2258, count * 270 + Math.max(0, count - 1) * 14));
}

export function SectionChartHeading({ data }: { data: OrganizationChart }) {
  const { section, selected_term } = data;
  const subsections = section?.subsections ?? [];
  const term = selected_term && selected_term !== 'all' ? `Term ${selected_term}` : '';
  // The recorded name wins; without it, level 7 becomes "Grade 7". An empty grade or term is
  // filtered out below, so no stray bar is left.
  const grade = section?.grade_name || (section?.grade_level ? `Grade ${section.grade_level}` : '');
  return (
    <header className="chart-heading">
      <ChartLetterhead school={data.school} width={widthOfOfficers(data)} />
      <h2>{[grade, titleCaseName(section?.name)].filter(Boolean).join(' | ')}</h2>
      {subsections.length > 1 && <p>{subsections.map(titleCaseName).join(' | ')}</p>}
      <p className="chart-heading__year">{[term, schoolYearText(data)].filter(Boolean).join(' | ')}</p>
    </header>
  );
}

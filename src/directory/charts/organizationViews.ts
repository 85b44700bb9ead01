import type { OrganizationChart, SchoolOrganizationData } from '../chartRecords';

export type OrganizationViewKey = 'staffing' | 'advisory' | 'subject' | 'shs';

/** The chart of a view with what the reply says of all its charts; none when the school has nobody to show there. */
export function chartOfView(
  data: SchoolOrganizationData,
  view: OrganizationViewKey,
  area: string,
): OrganizationChart | null {
  const chart =
    view === 'subject' ? data.subject_area_charts?.find(({ key }) => key === area) : data.charts?.[view];
  if (!chart) return null;
  const { school, school_year, school_year_id, detail_access } = data;
  return { ...chart, school, school_year, school_year_id, detail_access };
}

/*
 * Picks the poster layout that fits a chart's type and hands it the chart with the select handler.
 * `sectionView` and `showSecondary` are split off from the props first, so that each goes only to
 * the layouts that take it.
 */
import { memo } from 'react';
import type { ChartPerson, OrganizationChart } from '../chartRecords';
import {
  FacultyAssociationChart,
  PtaOrganizationChart,
  SchoolOrganizationChart,
  SectionOrganizationChart,
  type SectionView,
  SslgOrganizationChart,
} from './layouts';

type Props = {
  data: OrganizationChart;
  sectionView: SectionView;
  showSecondary: boolean;
  /**
   * Must stay the same function between renders: `memo` compares props by identity, and a new one
   * draws the whole chart again.
   */
  onSelect: (person: ChartPerson) => void;
};

/** A chart in the layout of its type. It isn't drawn anew while the reader zooms. */
export const ChartLayout = memo(function ChartLayout({ sectionView, showSecondary, ...props }: Props) {
  switch (props.data.chart_type) {
    case 'sslg':
      return <SslgOrganizationChart {...props} showSecondary={showSecondary} />;
    case 'pta':
      return <PtaOrganizationChart {...props} showSecondary={showSecondary} />;
    case 'faculty_association':
      return <FacultyAssociationChart {...props} showSecondary={showSecondary} />;
    case 'school':
      return <SchoolOrganizationChart {...props} />;
    // A chart without a type lands here too.
    default:
      return <SectionOrganizationChart {...props} viewMode={sectionView} />;
  }
});

/*
 * Shows one organization chart at a time behind a row of tabs. The tabs are rebuilt at each render
 * from the learner's sections and the family right, and the user's choice is then looked up in
 * them. The panel below follows the tab that was found, not the stored choice. Charts of the same
 * component carry a key, so a change of tab or section starts a new one instead of keeping the
 * state of the last.
 */
import { GraduationCap, HeartHandshake, type LucideIcon, School, TreePine, Users } from 'lucide-react';
import { useState } from 'react';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Tabs } from '@/app/ui/Tabs';
import { SectionChartPanel } from '@/directory/SectionChartPanel';
import { OwnFamilyTree } from '@/family/OwnFamilyTree';
import { CommunityOrganizationChart } from './overview/CommunityOrganizationChart';
import type { StudentOverview } from './records';

type Props = {
  schoolId?: number;
  schoolYearId?: number;
  /** The learner's own. */
  sections?: StudentOverview['sections'];
  canViewFamilyLinks: boolean;
};

type Tab = 'school' | 'pta' | 'sslg' | 'section' | 'family';

/** Who is who around a learner: one organization chart at a time. */
export function MySchoolCommunity({ schoolId, schoolYearId, sections = [], canViewFamilyLinks }: Props) {
  // Both choices are only wishes: the tab or section may be gone at a later render, so they are
  // looked up again before use.
  const [chosenTab, chooseTab] = useState<Tab>('school');
  const [chosenSection, chooseSection] = useState('');

  const tabs: { key: Tab; label: string; icon: LucideIcon }[] = [
    { key: 'school', label: 'School', icon: School },
    { key: 'pta', label: 'PTA', icon: HeartHandshake },
    { key: 'sslg', label: 'SSLG', icon: Users },
  ];
  // Without a section there is nothing to chart, so the tab is left out.
  if (sections.length > 0) tabs.push({ key: 'section', label: 'My section', icon: GraduationCap });
  if (canViewFamilyLinks) tabs.push({ key: 'family', label: 'Family tree', icon: TreePine });

  // If the chosen tab is no longer offered, for example when the family right is gone, the school
  // chart is shown.
  const tab = tabs.find(({ key }) => key === chosenTab) ?? { key: 'school', label: 'School' };
  // Choice values are strings, hence the conversion of the id. With sections 4 and 9, section 4 is
  // shown until "9" is chosen, and again if 9 leaves the list. With no sections this is undefined,
  // which the panel checks.
  const section = sections.find(({ id }) => String(id) === chosenSection) ?? sections[0];
  return (
    <Card eyebrow="My school community" title="Organization charts">
      <Tabs label="My organization charts" items={tabs} value={tab.key} onChange={chooseTab} />
      <div role="tabpanel" aria-label={tab.label}>
        {(tab.key === 'school' || tab.key === 'pta') && (
          <CommunityOrganizationChart
            key={tab.key}
            type={tab.key}
            schoolId={schoolId}
            schoolYearId={schoolYearId}
          />
        )}
        {tab.key === 'sslg' && <SectionChartPanel type="sslg" schoolYearId={schoolYearId} />}
        {tab.key === 'section' && section && (
          <>
            {sections.length > 1 && (
              <ChoiceField
                label="Section"
                choices={sections.map(({ id, name }) => ({ value: String(id), label: name }))}
                value={String(section.id)}
                onChange={chooseSection}
              />
            )}
            <SectionChartPanel
              key={section.id}
              type="section"
              sectionId={section.id}
              schoolYearId={schoolYearId}
            />
          </>
        )}
        {tab.key === 'family' && <OwnFamilyTree schoolId={schoolId} schoolYearId={schoolYearId} />}
      </div>
    </Card>
  );
}

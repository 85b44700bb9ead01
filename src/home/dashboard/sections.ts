import { useRef } from 'react';
import { useSectionVisibility } from '@/directory/useSectionVisibility';

/** The parts of the page that the user may hide. */
export const dashboardSections = {
  workspace: 'Dashboard workspace',
  quality: 'Data quality and grade levels',
  events: 'Calendar and collections',
  active_subjects: 'Top active subjects',
  attendance_risk: 'Adviser attention',
};

export type DashboardSection = keyof typeof dashboardSections;

export function useDashboardSections() {
  const visibility = useSectionVisibility('dashboard');
  const { sections, setVisible } = visibility;
  /** Its button goes and comes back with the page's content; the focus returns to it. */
  const pressed = useRef<DashboardSection | null>(null);
  return {
    ...visibility,
    pressed,
    isShown: (section: string) => sections.workspace === true && sections[section] === true,
    toggle: (section: DashboardSection) => {
      pressed.current = section;
      void setVisible(section, sections[section] !== true);
    },
  };
}

export type DashboardSections = ReturnType<typeof useDashboardSections>;

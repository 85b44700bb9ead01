/*
 * Keeps which view of a directory is chosen, organization chart or list, and tells whether it may
 * be shown. The labels supply the tabs and the title, and the visibility settings bear on learners
 * alone.
 */
import { useState } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Tabs } from '@/app/ui/Tabs';
import type { DirectoryType } from '../records';
import { useSectionVisibility } from '../useSectionVisibility';

type View = 'organization' | 'directory';

/**
 * A type without an entry has no tabs and an empty title, and stays on its list.
 */
const labels: Partial<Record<DirectoryType, { group: string; views: [View, string][] }>> = {
  students: {
    group: 'Student workspace views',
    views: [
      ['organization', 'SSLG organization chart'],
      ['directory', 'Student directory'],
    ],
  },
  teachers: {
    group: 'Teacher workspace views',
    views: [
      ['organization', 'Faculty Association chart'],
      ['directory', 'Teacher directory'],
    ],
  },
};

/** Learners and teachers have their organization chart beside the list; learners' views can be hidden for good. */
export function useDirectoryView(type: DirectoryType) {
  const { access } = useWorkspace();
  const isFamily = access.isStudent || access.isFamily;
  // Read on the first render alone; a later change of access doesn't switch the view.
  const [view, setView] = useState<View>(type === 'students' && isFamily ? 'organization' : 'directory');
  // A hook has to run on every render, so other types call it with an empty name instead of
  // skipping it.
  const visibility = useSectionVisibility(type === 'students' ? 'students' : '');
  const offered = labels[type];
  // Learners' views stay hidden until the settings are ready, and then need an explicit true.
  // Other types don't wait.
  const isVisible = type !== 'students' || (visibility.ready && visibility.sections[view] === true);
  return {
    tabs: offered && (
      <Tabs
        label={offered.group}
        items={offered.views.map(([key, label]) => ({ key, label }))}
        value={view}
        onChange={setView}
      />
    ),
    view,
    title: offered?.views.find(([key]) => key === view)?.[1] ?? '',
    visibility,
    isVisible,
    isDirectory: view === 'directory' && isVisible,
  };
}

export type DirectoryView = ReturnType<typeof useDirectoryView>;

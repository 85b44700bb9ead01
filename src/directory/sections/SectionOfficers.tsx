/*
 * Wraps two dialogs so that their rooms, sections and school year come from useFormOptions instead
 * of from each caller. The rest props carry onSaved and onClose through unchanged.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { ClassOfficersDialog } from '../officers/ClassOfficersDialog';
import type { DirectoryOptions, Section } from '../records';
import { useFormOptions } from '../records/useFormOptions';
import { AddSubsectionDialog } from '../roster/AddSubsectionDialog';
import { keepsOfficers } from './keptSections';

type Props = { options: DirectoryOptions; onSaved(): void; onClose(): void };

/** The officers of the section, or of one to be chosen. */
export function SectionOfficers({ section, options, ...on }: Props & { section?: Section }) {
  const workspace = useWorkspace();
  const { sections, schoolYear } = useFormOptions(options);
  // The sections to choose from are narrowed to those whose officers this reader keeps; with no
  // section given, the dialog starts without one.
  return (
    <ClassOfficersDialog
      initialSection={section}
      sections={sections.filter((one) => keepsOfficers(workspace, one))}
      schoolYear={schoolYear}
      {...on}
    />
  );
}

export function NewSubsection({ section, options, ...on }: Props & { section: Section }) {
  const { rooms, schoolYear } = useFormOptions(options);
  return <AddSubsectionDialog section={section} rooms={rooms} schoolYear={schoolYear} {...on} />;
}

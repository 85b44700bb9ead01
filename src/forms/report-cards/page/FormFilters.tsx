/*
 * Passes the page's sections, filter and search to the input fields and their changes back to the
 * page; it keeps no state itself.
 */
import { TextField } from '@/app/ui/TextField';
import { Toolbar } from '@/app/ui/Toolbar';
import { SectionFields } from '@/directory/SectionFields';
import type { SchoolForms } from './useSchoolForms';

/** Chooses whose records are listed. */
export function FormFilters({ page }: { page: SchoolForms }) {
  // Without a chosen section the id falls back to 0, and the summary asks for one.
  const { section } = page;
  return (
    <Toolbar summary={section?.name ?? 'Select subsection'}>
      <SectionFields
        sections={page.sections}
        filter={page.filter}
        section={section?.id ?? 0}
        allSubsections="Select subsection"
        onFilter={page.filterSections}
        onSection={page.chooseSection}
      />
      <TextField
        label="Search learner"
        type="search"
        placeholder="Name or LRN"
        value={page.search}
        onChange={page.find}
      />
    </Toolbar>
  );
}

/*
 * Renders the filter controls for community records and holds no filter state: each change goes to
 * the caller as a partial update to merge. Students get the search box alone, while other users
 * also get a grade list and a section list, both derived from the sections passed in.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import type { CommunityFilters } from './communityRecords';
import type { CommunitySection } from './records';

type Props = {
  sections: readonly CommunitySection[];
  filters: CommunityFilters;
  onChange: (change: Partial<CommunityFilters>) => void;
};

export function CommunityFilterFields({ sections, filters, onChange }: Props) {
  const { access } = useWorkspace();
  // The Set drops grades shared by several sections, and the numeric comparison puts 10 after 9,
  // where the default text sort would put it first.
  const grades = [...new Set(sections.map(({ grade_level }) => grade_level))].sort((a, b) => a - b);
  // Filters hold strings, so the numeric grade is converted before comparing; an empty grade keeps
  // every section. Choosing another grade also clears the section, which might not belong to it.
  const ofGrade = sections.filter(
    ({ grade_level }) => !filters.grade || String(grade_level) === filters.grade,
  );
  return (
    <Toolbar>
      {!access.isStudent && (
        <>
          <ChoiceField
            label="Grade level"
            blank="All grades"
            choices={grades.map((grade) => ({ value: String(grade), label: `Grade ${grade}` }))}
            value={filters.grade}
            onChange={(grade) => onChange({ grade, section: '' })}
          />
          <ChoiceField
            label="Section / subsection"
            blank="All authorized sections"
            choices={ofGrade.map(({ id, name }) => ({ value: String(id), label: name }))}
            value={filters.section}
            onChange={(section) => onChange({ section })}
          />
        </>
      )}
      <SearchBox
        label="Search name, LRN, or record"
        value={filters.search}
        onChange={(search) => onChange({ search })}
      />
    </Toolbar>
  );
}

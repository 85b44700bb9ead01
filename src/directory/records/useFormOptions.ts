import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { listRecords } from '../api';
import type { DirectoryFormOptions } from '../form/options';
import type { DirectoryOptions } from '../records';

/** The school's sections, rooms and teachers, asked for when a form needs them. */
export function useFormOptions(options: DirectoryOptions, needed: boolean): DirectoryFormOptions {
  const { nimbraContext } = useWorkspace();
  const { data } = useLoad(
    async (signal) => {
      // A list that fails leaves its field without choices, and the others with theirs.
      const all = await Promise.allSettled([
        listRecords('sections', {}, signal),
        listRecords('rooms', {}, signal),
        listRecords('teachers', {}, signal),
      ]);
      const [sections, rooms, teachers] = all;
      return {
        sections: sections.status === 'fulfilled' ? sections.value.data : [],
        rooms: rooms.status === 'fulfilled' ? rooms.value.data : [],
        teachers: teachers.status === 'fulfilled' ? teachers.value.data : [],
      };
    },
    [nimbraContext.school?.id, nimbraContext.school_year?.id],
    { enabled: needed },
  );
  return {
    ...options,
    grades: options.grade_levels,
    ...(data ?? { sections: [], rooms: [], teachers: [] }),
    schoolYear: nimbraContext.school_year,
    schoolId: nimbraContext.school?.id,
  };
}

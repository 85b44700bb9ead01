import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { listRecords } from '../api';
import type { DirectoryFormOptions } from '../form/options';
import type { DirectoryOptions, DirectoryRecords, DirectoryType } from '../records';

/** A list that fails leaves its field without choices, and the others with theirs. */
const allOf = <Type extends DirectoryType>(
  type: Type,
  signal: AbortSignal,
): Promise<DirectoryRecords[Type][]> =>
  listRecords(type, {}, signal).then(
    ({ data }) => data,
    () => [],
  );

/** The school's sections, rooms and teachers, for a form to choose from. */
export function useFormOptions(options: DirectoryOptions): DirectoryFormOptions {
  const { nimbraContext } = useWorkspace();
  const { data } = useLoad(
    async (signal) => {
      const lists = [allOf('sections', signal), allOf('rooms', signal), allOf('teachers', signal)] as const;
      const [sections, rooms, teachers] = await Promise.all(lists);
      return { sections, rooms, teachers };
    },
    [nimbraContext.school?.id, nimbraContext.school_year?.id],
  );
  return {
    ...options,
    grades: options.grade_levels,
    ...(data ?? { sections: [], rooms: [], teachers: [] }),
    schoolYear: nimbraContext.school_year,
    schoolId: nimbraContext.school?.id,
  };
}

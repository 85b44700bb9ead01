import { useLoad } from '@/app/http/useLoad';
import { getStaffCatalogs, getTeacherDesignations, getTeacherSubjectAreas } from '../api';
import { type Draft, keptRows, rowsOf, teacherPayload, textOf } from './recordDraft';

type Form = { draft: Draft; change: (fields: Draft) => void };

/** What a teacher's form adds to the record: designations and subject areas, which are kept apart from it. */
export function useTeacherEdits(isTeacher: boolean, record: Draft, { draft, change }: Form) {
  const id = Number(record.id ?? 0);
  const governance = useLoad(
    async (signal) => {
      const [{ catalog, teachers }, areas] = await Promise.all([
        getTeacherDesignations(signal),
        id ? getTeacherSubjectAreas(id, signal) : null,
      ]);
      const own = teachers.find((teacher) => teacher.id === id)?.designations ?? [];
      return {
        catalog,
        names: own.map(({ name }) => name.trim()).filter(Boolean),
        area: areas?.areas[0]?.name,
      };
    },
    [id],
    { enabled: isTeacher },
  );
  const catalogs = useLoad(getStaffCatalogs, [], { enabled: isTeacher });

  // What the user has chosen stays, whatever arrives later.
  const loaded = governance.data?.names.length ? governance.data.names : rowsOf(record.designation);
  const rows = (draft.chosen_designations as string[] | undefined) ?? loaded;
  const areaTouched = draft.has_chosen_area === true;

  return {
    rows,
    loading: isTeacher && governance.loading,
    catalogs: catalogs.data,
    setRows: (chosen_designations: string[]) => change({ chosen_designations }),
    /** The subject area of the draft, or the one that leadership has assigned. */
    area: (!areaTouched && governance.data?.area) || textOf(draft.subject_area),
    setArea: (subject_area: string) => change({ subject_area, has_chosen_area: true }),
    payload: (sent: Draft) =>
      teacherPayload(sent, {
        rows,
        rowsTouched: keptRows(rows).join() !== keptRows(loaded).join(),
        areaTouched,
        catalog: governance.data?.catalog ?? [],
        subjectAreas: catalogs.data?.subject_areas ?? [],
      }),
  };
}

export type TeacherEdits = ReturnType<typeof useTeacherEdits>;

import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { getStaffCatalogs, getTeacherDesignations, getTeacherSubjectAreas } from '../api';
import { type Draft, rowsOf, teacherPayload, textOf } from './recordDraft';

/** What a teacher's form adds to the record: designations and subject areas, which are kept apart from it. */
export function useTeacherEdits(isTeacher: boolean, record: Draft) {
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

  // What the user has touched stays, whatever arrives later.
  const [rows, setRows] = useState<string[] | null>(null);
  const [rowsTouched, setRowsTouched] = useState(false);
  const [areaTouched, setAreaTouched] = useState(false);
  const loaded = governance.data?.names.length ? governance.data.names : rowsOf(record.designation);
  const shown = rows ?? loaded;

  return {
    rows: shown,
    loading: isTeacher && governance.loading,
    unsaved: rowsTouched || areaTouched,
    catalogs: catalogs.data,
    setRows(next: string[]) {
      setRows(next);
      const kept = (list: string[]) => list.filter(Boolean).join('|');
      if (kept(next) !== kept(shown)) setRowsTouched(true);
    },
    touchArea: () => setAreaTouched(true),
    /** The subject area of the draft, or the one that leadership has assigned. */
    areaOf: (draft: Draft) =>
      areaTouched ? textOf(draft.subject_area) : (governance.data?.area ?? textOf(draft.subject_area)),
    payload: (draft: Draft) =>
      teacherPayload(draft, {
        rows: shown,
        rowsTouched,
        areaTouched,
        catalog: governance.data?.catalog ?? [],
        subjectAreas: catalogs.data?.subject_areas ?? [],
      }),
  };
}

export type TeacherEdits = ReturnType<typeof useTeacherEdits>;

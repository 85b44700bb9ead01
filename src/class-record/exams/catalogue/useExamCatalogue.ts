/*
 * Joins the filters kept in the address with the exam list they select and the choices offered for
 * them. Subjects, classes and exams load separately, so the list can appear although a choice list
 * failed. The page number is no reason to load: turning a page moves within the list already
 * fetched.
 */
import { offeredIn, useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { getDirectoryOptions, listRecords } from '@/directory/api';
import type { DirectoryOptions } from '@/directory/records';
import { fetchExamsWithRetry } from './fetchExams';

export type ClassChoices = Pick<DirectoryOptions, 'grade_levels' | 'sections'>;

const noFilters = { term: '', grade_level: '', section_id: '', subject_id: '' };

/** The examinations that the filters in the address leave, and what these can be set to. */
export function useExamCatalogue({ isStaff }: { isStaff: boolean }) {
  // Without these the list can still be read.
  const subjects = useLoad(
    async (signal) => (await listRecords('subjects', { integrated: isStaff ? '' : '1' }, signal)).data,
    [isStaff],
  );
  // Not requested for learners and families, who get empty lists below instead.
  const classes = useLoad<ClassChoices>(getDirectoryOptions, [], { enabled: isStaff });
  // Learners and families are offered neither grades nor sections.
  const offered = isStaff ? classes.data : { grade_levels: [], sections: [] };
  // For staff, lists that have not arrived are passed as undefined, which keeps them apart from
  // the empty lists that offer nothing.
  const { filters, set, page, setPage } = useAddressFilters(noFilters, {
    term: ['', '1', '2', '3'],
    grade_level: offeredIn(offered?.grade_levels, ({ level }) => level),
    section_id: offeredIn(offered?.sections, ({ id }) => id),
    subject_id: offeredIn(subjects.data ?? undefined, ({ id }) => id),
  });
  // The filter values, not the object around them, decide when to load again.
  const exams = useLoad((signal) => fetchExamsWithRetry(filters, signal), Object.values(filters), {
    keepAs: 'exams',
    fallback: 'Exam catalogue could not be loaded.',
  });
  const all = subjects.data ?? [];
  return {
    filters,
    setFilters: set,
    clearFilters: () => set(noFilters),
    isFiltered: Object.values(filters).some(Boolean),
    page,
    setPage,
    exams,
    subjects: all,
    integrated: all.filter((subject) => subject.lms_integration_enabled),
    reloadSubjects: subjects.reload,
    classes: isStaff ? (classes.data ?? { grade_levels: [], sections: [] }) : undefined,
  };
}

export type ExamCatalogue = ReturnType<typeof useExamCatalogue>;

/*
 * Works out, from the address filters and two loads, which section and learner are in view, then
 * loads that learner's record. Each load builds on the one before: options give the sections, a
 * section gives the roster, a learner gives the report. An id of 0 means nothing is chosen yet and
 * keeps the next load off.
 */
import { useState } from 'react';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';
import { sectionsWithin } from '@/directory/sectionFilter';
import { getReport, getReportOptions, type ReportForm, type ReportOptions } from '../api';
import type { FormRecord } from './formDefinitions';

type ListedLearner = ReportOptions['students'][number];

/**
 * Kept in the address for a section deliberately left open, as opposed to no choice, which gives
 * the first one offered.
 */
const noSection = 'none';

export type SchoolForms = ReturnType<typeof useSchoolForms>;

/** Which section and learner a school form shows. A learner who looks sees the own record alone. */
export function useSchoolForms(form: ReportForm) {
  const { nimbraContext, access } = useWorkspace();
  const { isStudent } = access;
  const school = scopeIdentity(nimbraContext);
  const { filters, page, set, setPage } = useAddressFilters({ grade: '', base: '', section: '', search: '' });
  // Remembers the section with the learner, so that a choice made in one section doesn't open in
  // the next.
  const [chosen, setChosen] = useState<{ section: number; learner: ListedLearner } | null>(null);

  const options = useLoad((signal) => getReportOptions(form, undefined, signal), [school, form], {
    keepAs: 'report options',
  });
  const sections = options.data?.sections ?? [];
  const filter = { grade: Number(filters.grade), base: filters.base };
  const offered = sectionsWithin(sections, filter);
  // With sections 4 and 9 offered, 9 gives section 9, a section filtered out gives 4, and none
  // gives no section.
  const section =
    filters.section === noSection
      ? undefined
      : (offered.find(({ id }) => String(id) === filters.section) ?? offered[0]);

  const sectionId = section?.id ?? 0;
  const roster = useLoad((signal) => getReportOptions(form, sectionId, signal), [school, form, sectionId], {
    enabled: sectionId > 0,
    keepAs: 'report roster',
  });
  const learners = roster.data?.students ?? [];

  const opened = chosen?.section === sectionId ? chosen.learner : undefined;
  // A student gets the first learner of the roster, without opening anyone.
  const learner = isStudent ? learners[0] : opened;
  const learnerId = learner?.id ?? 0;
  const report = useLoad<FormRecord>(
    (signal) => getReport(form, sectionId, learnerId, signal),
    [school, form, sectionId, learnerId],
    { enabled: learnerId > 0, keepAs: 'report' },
  );

  return {
    form,
    isStudent,
    options,
    sections,
    filter,
    section,
    roster,
    learners,
    learner,
    report,
    search: filters.search,
    find: (search: string) => set({ search }),
    page,
    setPage,
    /** Opens at the first section that the filter lets pass. */
    filterSections: ({ grade, base }: { grade: number; base: string }) =>
      set({ grade: grade ? String(grade) : '', base, section: '' }),
    chooseSection: (id: number) => set({ section: id ? String(id) : noSection }),
    open: (learner: ListedLearner) => setChosen({ section: sectionId, learner }),
    close: () => setChosen(null),
    refresh() {
      // Leaves the none choice behind, so the first offered section comes up again.
      if (!section) set({ section: '' });
      void options.reload();
      if (section) void roster.reload();
      // A learner's page shows the record itself.
      if (isStudent && learner) void report.reload();
    },
  };
}

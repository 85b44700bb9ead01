/*
 * Loads one of two charts and leaves showing it to `GovernancePanel`. The learner government comes
 * with a board, through which its officers can be searched for and saved; the class chart comes
 * without one and offers terms instead. Both load again when their school year changes, the class
 * chart also with its section.
 */
import { useRef } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { getSectionChart, getSslgChart, saveSslgOfficers } from './api';
import type { ChartTerm, OrganizationChart } from './chartRecords';
import { GovernancePanel, type OfficerBoard } from './charts/GovernancePanel';

type Props = { type: 'sslg' | 'section'; sectionId?: number; schoolYearId?: number };

/** The officers of the learner government, or those of one class with its learners and teachers. */
export function SectionChartPanel({ type, sectionId, schoolYearId }: Props) {
  return type === 'sslg' ? (
    <StudentGovernmentPanel schoolYearId={schoolYearId} />
  ) : (
    <ClassPanel sectionId={sectionId} schoolYearId={schoolYearId} />
  );
}

const fallback = 'The organization chart could not be loaded.';
const loadingTitle = 'Loading organization chart';

function StudentGovernmentPanel({ schoolYearId }: Pick<Props, 'schoolYearId'>) {
  const load = useLoad((signal) => getSslgChart(schoolYearId, signal), [schoolYearId], {
    keepAs: 'learner government',
    fallback,
  });
  // Tells the panel whom it may offer for an office, how to describe them and how to save the
  // result.
  const board: OfficerBoard = {
    title: 'SSLG positions',
    hint: 'Click a vacant or filled position, then search only for the learner who will hold that office.',
    candidateType: 'student',
    candidates: (chart) => chart.eligible_students,
    candidateMeta: ({ lrn, grade_level, section_name }) =>
      `${lrn || 'No LRN'} · Grade ${grade_level} · ${section_name}`,
    saveLabel: 'Save SSLG officers',
    // The panel speaks of a `personId`, the server of a `student_id`: { position, personId: 7 } is
    // sent as { position, student_id: 7 }. The version goes along to name the state that was
    // edited.
    save: (officers, version) =>
      saveSslgOfficers(
        schoolYearId,
        officers.map(({ personId, ...position }) => ({ ...position, student_id: personId })),
        version,
      ),
    saved: 'SSLG officer assignments saved and published to the organization chart.',
    notSaved: 'SSLG assignments could not be saved.',
  };
  // The key mounts a new panel for another school year, so nothing begun for one year is carried
  // into the next.
  return (
    <GovernancePanel
      key={schoolYearId}
      eyebrow="School learner government"
      title="SSLG Officers"
      loadingTitle={loadingTitle}
      load={load}
      fileName="sslg-organization-chart"
      board={board}
    />
  );
}

function ClassPanel({ sectionId, schoolYearId }: Omit<Props, 'type'>) {
  // The chart shown keeps its own term until that of the other one is here.
  const asked = useRef<ChartTerm>('all');
  // Without a section nothing is loaded, so `Number(undefined)`, which is NaN, does not get into a
  // path.
  const load = useLoad<OrganizationChart>(
    async (signal) => {
      // Read once before waiting. If another term is asked for meanwhile, this chart is still
      // labelled with the one it was loaded for.
      const term = asked.current;
      const chart = await getSectionChart(Number(sectionId), { school_year_id: schoolYearId, term }, signal);
      return { ...chart, selected_term: term };
    },
    [sectionId, schoolYearId],
    { enabled: Boolean(sectionId), fallback },
  );
  // Until a chart is here the term counts as 'all'. A section named Rizal in term 2 gives the file
  // name 'Rizal-term-2-organization-chart'.
  const { section, selected_term: term = 'all' } = load.data ?? {};
  return (
    <GovernancePanel
      eyebrow="Class leadership"
      title="Class Organization Chart"
      loadingTitle={loadingTitle}
      load={load}
      fileName={`${section?.name || 'section'}-${term === 'all' ? 'all-terms' : `term-${term}`}-organization-chart`}
      onTermChange={(chosen) => {
        // Must come before the reload, which reads it. Changing a ref causes no load by itself,
        // hence the explicit call.
        asked.current = chosen;
        void load.reload();
      }}
    />
  );
}

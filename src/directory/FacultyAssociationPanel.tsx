/*
 * Shows the officers of a teachers' association for one school year and lets teachers be assigned
 * to its positions. The chart is loaded here, while a board object tells the shared governance
 * panel whom to offer, what to say and how to save.
 */
import { useLoad } from '@/app/http/useLoad';
import { getFacultyAssociation, saveFacultyOfficers } from './api';
import { GovernancePanel, type OfficerBoard } from './charts/GovernancePanel';

/** The elected officers of the teachers' association. */
export function FacultyAssociationPanel({ schoolYearId }: { schoolYearId?: number }) {
  const load = useLoad((signal) => getFacultyAssociation(schoolYearId, signal), [schoolYearId], {
    keepAs: 'faculty association',
    fallback: 'The Faculty Association chart could not be loaded.',
  });
  const board: OfficerBoard = {
    title: 'Faculty Association positions',
    hint: 'Click a vacant or filled position, then search specifically for the teacher who will hold that office.',
    candidateType: 'teacher',
    candidates: (chart) => chart.eligible_teachers,
    // Empty texts fall through as well as missing ones: without an ID and a designation, a
    // position of "Adviser" gives "No employee ID · Adviser".
    candidateMeta: ({ employee_id, designation, position }) =>
      `${employee_id || 'No employee ID'} · ${designation || position || 'Teacher'}`,
    saveLabel: 'Save Faculty Association officers',
    // The panel speaks of a person, the API of a teacher, so personId goes out as teacher_id. The
    // version is handed on as the panel gives it.
    save: (officers, version) =>
      saveFacultyOfficers(
        schoolYearId,
        officers.map(({ position, personId }) => ({ position, teacher_id: personId })),
        version,
      ),
    saved: 'Faculty Association officer assignments saved and published.',
    notSaved: 'Faculty Association assignments could not be saved.',
  };
  // The key makes a new panel for another school year, so that nothing held inside it for one year
  // is carried into the next.
  return (
    <GovernancePanel
      key={schoolYearId}
      eyebrow="Faculty governance"
      title="Faculty Association Officers"
      loadingTitle="Loading Faculty Association chart"
      load={load}
      fileName="faculty-association-organization-chart"
      board={board}
    />
  );
}

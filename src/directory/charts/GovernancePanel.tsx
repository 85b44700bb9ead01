/*
 * Shows a chart of officers and, where the reader may manage it, a board for changing who holds
 * which position. The caller supplies the loaded chart and, through the board settings, the
 * candidates, the texts and the request that saves. Choices are held by the assignments hook,
 * which starts from the officers in the chart; saving turns them back into a list and sends that
 * with the version of the officers. Only after a successful save does the board close, and the
 * outcome is shown either above the chart or beside the save button.
 */
import { Save, Users, X } from 'lucide-react';
import { useState } from 'react';
import { replyStatus } from '@/app/http/send';
import type { Loaded } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { Spinner } from '@/app/ui/Spinner';
import { StatePanel } from '@/app/ui/StatePanel';
import { useUnsavedWork } from '@/app/ui/useUnsavedWork';
import type { ChartTerm, OrganizationChart } from '../chartRecords';
import type { OfficerCandidate } from '../governanceRecords';
import { LegalReferenceNote } from '../LegalReferenceNote';
import { OrganizationChartViewer } from '../OrganizationChartViewer';
import { PositionAssignmentBoard } from '../officers/PositionAssignmentBoard';
import { useAssignments } from '../officers/useAssignments';
import { type AssignedOfficer, assignedOfficers, assignmentsOf } from './assignments';
import './GovernancePanel.css';

/** How the officers of a chart are chosen. */
export type OfficerBoard = {
  title: string;
  hint: string;
  candidateType: 'student' | 'teacher';
  /**
   * Gets the chart because the candidates may come with it; undefined is allowed when there is no
   * list to offer.
   */
  candidates: (chart: OrganizationChart) => readonly OfficerCandidate[] | undefined;
  candidateMeta: (candidate: OfficerCandidate) => string;
  saveLabel: string;
  /** With the version of the officers that the change was made against. */
  save: (officers: AssignedOfficer[], version?: string) => Promise<OrganizationChart>;
  saved: string;
  notSaved: string;
};

type Props = {
  eyebrow: string;
  title: string;
  loadingTitle: string;
  load: Loaded<OrganizationChart>;
  fileName: string;
  /**
   * Without it the panel is for reading only: neither the button nor the board is drawn.
   */
  board?: OfficerBoard;
  /**
   * Its presence also decides whether the viewer gets a selected term; a chart that names none
   * then counts as 'all'.
   */
  onTermChange?: (term: ChartTerm) => void;
};

/** A chart of elected officers, and for those who keep them the board that assigns them. */
export function GovernancePanel({
  eyebrow,
  title,
  loadingTitle,
  load,
  fileName,
  board,
  onTermChange,
}: Props) {
  const { data: chart, error, failure, loading, reload } = load;
  const [isOpen, setOpen] = useState(false);
  // Called before the early returns below, because React needs the same hooks in the same order on
  // each render. Until there is a chart it gets an empty set of assignments.
  const officers = useAssignments(load, chart ? assignmentsOf(chart) : {});
  const { busy, outcome, run } = useOperation();

  // Tested before the general error, which would offer a retry; a refusal gets the panel without
  // one.
  if (replyStatus(failure) === 403) {
    return <StatePanel type="forbidden" compact message={error} />;
  }
  if (error) return <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />;
  if (!chart) return <StatePanel compact title={loadingTitle} />;

  const save = ({ save: send, saved, notSaved }: OfficerBoard) =>
    run(
      'save',
      async () => {
        // Built from the positions of the chart, so the list follows the board's order and leaves
        // out vacant positions.
        const assigned = assignedOfficers(chart.positions ?? [], officers.assignments);
        // The version belongs to the chart on which the choices were made, so it must be read from
        // that same chart and not from a later one.
        await officers.save(() => send(assigned, chart.officers_version));
        // Reached only when the save has succeeded. A rejected one leaves the board open, with the
        // notice of failure next to the button.
        setOpen(false);
        return saved;
      },
      notSaved,
    );

  // Permission is checked again here, so an open board disappears if a reloaded chart no longer
  // grants it. The same value decides where the notice goes, which keeps it from appearing twice.
  const managed = chart.can_manage && isOpen ? board : undefined;
  const notice = outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>;
  return (
    <section className="governance-panel" aria-busy={loading}>
      <header className="governance-panel__heading">
        <div>
          <p className="eyebrow">{eyebrow}</p>
          <h2>{title}</h2>
        </div>
        {loading && (
          <p role="status">
            <Spinner /> {loadingTitle}
          </p>
        )}
        {board && chart.can_manage && (
          <Button
            icon={isOpen ? X : Users}
            aria-expanded={isOpen}
            disabled={busy !== null}
            onClick={() => setOpen(!isOpen)}
          >
            {isOpen ? 'Cancel' : 'Manage officers'}
          </Button>
        )}
      </header>
      {!managed && notice}
      {officers.isChanged && <LeaveQuestion />}
      {managed && (
        <div className="governance-panel__board">
          <h3>{managed.title}</h3>
          <p>{managed.hint}</p>
          <div inert={busy !== null}>
            <PositionAssignmentBoard
              positions={chart.positions}
              candidates={managed.candidates(chart)}
              assignments={officers.assignments}
              onChange={officers.assign}
              candidateType={managed.candidateType}
              getCandidateMeta={managed.candidateMeta}
            />
          </div>
          <Button variant="primary" icon={Save} busy={busy !== null} onClick={() => void save(managed)}>
            {busy ? 'Saving assignments' : managed.saveLabel}
          </Button>
          {/* In sight of whoever pressed the button: the board is taller than a small screen. */}
          {notice}
        </div>
      )}
      <OrganizationChartViewer
        data={chart}
        fileName={fileName}
        selectedTerm={onTermChange && (chart.selected_term ?? 'all')}
        onTermChange={onTermChange}
      />
      {chart.legal_reference && <LegalReferenceNote {...chart.legal_reference} />}
    </section>
  );
}

/** While it is drawn, whoever leaves the page is asked first. */
const LeaveQuestion = () => useUnsavedWork(true).leaveQuestion;

import { Save, Users, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { Loaded } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { Spinner } from '@/app/ui/Spinner';
import { StatePanel } from '@/app/ui/StatePanel';
import type { ChartTerm, OrganizationChart } from '../chartRecords';
import type { OfficerCandidate } from '../governanceRecords';
import { OrganizationChartViewer } from '../OrganizationChartViewer';
import { PositionAssignmentBoard } from '../officers/PositionAssignmentBoard';
import { type AssignedOfficer, type Assignments, assignedOfficers, assignmentsOf } from './assignments';
import { LegalReferenceNote } from './LegalReferenceNote';
import './GovernancePanel.css';

/** How the officers of a chart are chosen. */
export type OfficerBoard = {
  title: string;
  hint: string;
  candidateType: 'student' | 'teacher';
  candidates: (chart: OrganizationChart) => readonly OfficerCandidate[] | undefined;
  candidateMeta: (candidate: OfficerCandidate) => string;
  saveLabel: string;
  save: (officers: AssignedOfficer[]) => Promise<OrganizationChart>;
  saved: string;
  notSaved: string;
};

type Props = {
  eyebrow: string;
  title: string;
  loadingTitle: string;
  load: Loaded<OrganizationChart>;
  fileName: string;
  board?: OfficerBoard;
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
  const { data: chart, error, loading, reload, setData } = load;
  const [isOpen, setOpen] = useState(false);
  const [assignments, setAssignments] = useState<Assignments>({});
  useEffect(() => setAssignments(chart ? assignmentsOf(chart) : {}), [chart]);
  const { busy, outcome, run } = useOperation();

  if (error) return <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />;
  if (!chart) return <StatePanel compact title={loadingTitle} />;

  const save = ({ save: send, saved, notSaved }: OfficerBoard) =>
    run(
      'save',
      async () => {
        setData(await send(assignedOfficers(chart.positions ?? [], assignments)));
        setOpen(false);
        return saved;
      },
      notSaved,
    );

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
      {managed && (
        <div className="governance-panel__board">
          <h3>{managed.title}</h3>
          <p>{managed.hint}</p>
          <div inert={busy !== null}>
            <PositionAssignmentBoard
              positions={chart.positions}
              candidates={managed.candidates(chart)}
              assignments={assignments}
              onChange={(key, personId) => setAssignments((was) => ({ ...was, [key]: personId }))}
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

/*
 * Loads the data-quality report for the current school and school year and lays it out in panels
 * that share one drilldown. A panel sets the drilldown, the dialog shows it with the report, and
 * useCorrections holds what is being corrected from there. The editor is drawn apart from the
 * dialog and gets reload, so that the checks can run again after a correction.
 */
import { RefreshCw } from 'lucide-react';
import { useCallback, useState } from 'react';
import { replyStatus } from '@/app/http/send';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { PageHeader } from '@/app/ui/PageHeader';
import { StatePanel } from '@/app/ui/StatePanel';
import { getDataQuality } from '../api';
import { CheckGrid } from './CheckGrid';
import { CorrectionEditor } from './corrections/CorrectionEditor';
import { useCorrections } from './corrections/useCorrections';
import { DrilldownDialog } from './DrilldownDialog';
import type { Drilldown } from './drilldown';
import { EvidenceReadiness } from './EvidenceReadiness';
import { MetricCards } from './MetricCards';
import { ProfileCompletion } from './ProfileCompletion';
import { QualitySummary } from './QualitySummary';
import { ReviewQueue } from './ReviewQueue';
import { SectionEvidence } from './SectionEvidence';
import { StatusProfile } from './StatusProfile';
import { useLinkedDrilldown } from './useLinkedDrilldown';
import './DataQualityCenter.css';

/** Where the school's records are wrong or missing, and the way to mend them. */
export function DataQualityCenter() {
  const { access } = useWorkspace();
  // Either permission is enough. The choice is made outside Center so that its hooks do not run
  // for other readers, and no report is requested for them.
  return access.canViewStatistics || access.canViewTavrelAuditLogs ? <Center /> : <Restricted />;
}

/**
 * Serves both refusals: the one by the permissions of the workspace and the one by the server's
 * reply.
 */
const Restricted = () => (
  <StatePanel
    type="forbidden"
    wholePage
    title="Data Quality Center is restricted"
    message="Access is limited to authorized advisers, academic leaders, principals, and administrators."
  />
);

function Center() {
  const { nimbraContext: context } = useWorkspace();
  // A new object on each render, which is why the load below depends on the two ids and not on the
  // object itself.
  const scope = { school_id: context.school?.id, school_year_id: context.school_year?.id };
  const {
    data: report,
    error,
    failure,
    loading,
    outdated,
    reload,
  } = useLoad((signal) => getDataQuality(scope, signal), [scope.school_id, scope.school_year_id], {
    fallback: 'The authorized data-quality report could not be generated.',
    keepAs: 'data quality center',
  });
  // Null means that no dialog is open. The panels share this one state, so opening a drilldown
  // replaces the one before.
  const [drilldown, setDrilldown] = useState<Drilldown | null>(null);
  // Keeps its identity between renders, so useCorrections gets the same function each time.
  const closeDrilldown = useCallback(() => setDrilldown(null), []);
  const corrections = useCorrections(scope, closeDrilldown);
  // While the report is outdated the hook gets null, so a drilldown named in the address is not
  // looked up in old figures.
  useLinkedDrilldown(outdated ? null : report, setDrilldown);

  // Has to stand after the hooks above, since React needs them to run in the same order on each
  // render. The server may answer 403 even where the workspace's permissions let the reader in.
  if (replyStatus(failure) === 403) return <Restricted />;
  // The error is tested before the report, so a failed refresh shows the error panel in place of
  // figures that may still be held. With neither error nor report, the first load is under way.
  // The editor does not depend on the drilldown and can stay open once the dialog has closed.
  return (
    <div className="quality-center">
      <PageHeader
        eyebrow="Bottom-up evidence assurance"
        title="Data Quality Center"
        about="Validate classroom evidence before it becomes section, grade-level, or school intelligence."
        actions={
          <Button icon={RefreshCw} disabled={loading} onClick={() => void reload()}>
            Refresh checks
          </Button>
        }
      />
      {error ? (
        <StatePanel type="error" message={error} onRetry={() => void reload()} />
      ) : !report ? (
        <StatePanel title="Checking authorized school records" />
      ) : (
        <>
          <div className="quality-center__head">
            <QualitySummary report={report} />
            <ProfileCompletion report={report} onOpen={setDrilldown} />
          </div>
          <SectionEvidence report={report} onOpen={setDrilldown} />
          <EvidenceReadiness report={report} onOpen={setDrilldown} />
          <MetricCards report={report} onOpen={setDrilldown} />
          <StatusProfile report={report} onOpen={setDrilldown} />
          <CheckGrid report={report} onOpen={setDrilldown} />
          <ReviewQueue issues={report.issues ?? []} onOpen={setDrilldown} />
          <p className="quality-note">
            <strong>Explainable intelligence · ML-ready</strong> Human-verified by design: the current
            production engine uses transparent validation rules and never changes academic records
            automatically. Reviewer outcomes can later become labeled, privacy-protected training data for
            anomaly ranking.
          </p>
        </>
      )}
      {report && drilldown && (
        <DrilldownDialog
          drilldown={drilldown}
          report={report}
          corrections={corrections}
          onClose={() => {
            // The corrections live outside the dialog, so closing the dialog alone would not
            // cancel them.
            corrections.cancel();
            closeDrilldown();
          }}
        />
      )}
      {corrections.editor && (
        <CorrectionEditor
          editor={corrections.editor}
          scope={scope}
          recheck={reload}
          onClose={corrections.close}
        />
      )}
    </div>
  );
}

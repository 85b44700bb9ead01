/*
 * Shows how ready the school's records are for research and predictive models. ReportPage loads
 * the report and takes its description from proposal_alignment, then Readiness lays out a verdict,
 * one card for each check and the next milestone. The verdict and the checks come from the report,
 * while the notice's title and the milestone are fixed text that no flag changes.
 */
import { Shield } from 'lucide-react';
import { Link } from 'react-router';
import { momentText } from '@/app/dates/clock';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { ReportPage } from '../ReportPage';
import { getAiReadiness } from './api';
import { ReadinessCheckCard } from './ReadinessCheckCard';
import type { ReadinessReport } from './records';
import './readiness.css';

/** What still stands between the school's records and research on them. */
export const AiReadinessPage = () => (
  <ReportPage
    eyebrow="Research governance · current school year"
    title="AI & ML Readiness"
    description={({ proposal_alignment }) => proposal_alignment}
    loading="Checking AI readiness"
    refresh="Refresh"
    load={getAiReadiness}
  >
    {(report) => <Readiness report={report} />}
  </ReportPage>
);

/**
 * A flag that the report leaves out counts as "no", so readiness is claimed only when the server
 * says so.
 */
const yesOrNo = (value?: boolean) => (value ? 'yes' : 'no');

/**
 * The report is partial, so each field has to be optional here: without assessed_at the verdict
 * reads "Assessed never", and without checks the list is empty. A report with research ready and
 * predictive ML not ready reads "yes" and "no" under the same title, "Predictive AI is not
 * enabled".
 */
const Readiness = ({ report }: { report: Partial<ReadinessReport> }) => (
  <>
    <Notice icon={Shield} title="Predictive AI is not enabled">
      Nimbra currently provides deterministic, explainable, human-reviewed decision support. No learner risk
      score or automated diagnosis is produced by a trained model.
      <small className="readiness-verdict">
        Assessed {report.assessed_at ? momentText(report.assessed_at) : 'never'} · Research data collection
        ready: {yesOrNo(report.research_data_collection_ready)} · Predictive ML ready:{' '}
        {yesOrNo(report.predictive_ml_ready)}
      </small>
    </Notice>
    <Card title="Evidence gates" label="Readiness checks">
      <p>
        These statuses describe what the system can verify; “not verified” is not a finding that an approval
        does not exist outside Nimbra.
      </p>
      <ul className="readiness-checks">
        {report.checks?.map((check) => (
          <ReadinessCheckCard key={check.key} check={check} />
        ))}
      </ul>
    </Card>
    <Card
      title="Next defensible research milestone"
      actions={
        <Link className="button button--secondary button--md" to="/research-evaluation">
          Open research evaluation
        </Link>
      }
    >
      <p>
        Obtain the required institutional approvals and freeze the protocol before collecting study data. Then
        use synthetic fixtures to test authorization, provenance, and data quality; record baseline and
        follow-up workflow measurements; only afterward design a separately approved, de-identified ML dataset
        and validation study.
      </p>
    </Card>
  </>
);

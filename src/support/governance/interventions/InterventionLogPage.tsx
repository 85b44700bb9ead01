/*
 * Shows the recorded interventions with counts by status, and opens a form to add or update one.
 * The form can be opened by the page's button, by a card or by a link that names a finding; all
 * three set the same state in InterventionLogPage. Log renders InterventionDialog while that state
 * holds a form, and closing the dialog sets it back to null.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { GrowingList } from '@/app/ui/GrowingList';
import { StatePanel } from '@/app/ui/StatePanel';
import { titleCaseText } from '@/directory/recordRules';
import { ReportPage } from '../ReportPage';
import { getInterventions } from './api';
import { InterventionCard } from './InterventionCard';
import { InterventionDialog } from './InterventionDialog';
import { formForFinding, formForIntervention, type InterventionForm } from './interventionForm';
import type { InterventionReport } from './records';
import { useLinkedFinding } from './useLinkedFinding';

/** What people do about findings in the school's records, and what came of it. */
export function InterventionLogPage() {
  // Kept above ReportPage because both its actions and its children set it. Whether a save creates
  // or updates depends on the form put here: formForIntervention starts from a recorded
  // intervention, formForFinding from a finding.
  const [edited, setEdited] = useState<InterventionForm | null>(null);
  return (
    <ReportPage
      eyebrow="Indicator → human action → outcome"
      title="Decision & Intervention Log"
      about="Assign accountable action, preserve supporting evidence, and measure follow-up results."
      loading="Loading intervention log"
      load={getInterventions}
      actions={({ can_record, findings }) => {
        // Only a starting choice, as the dialog lets the user pick another indicator. Without any
        // finding there is nothing to record against, so the button is disabled; the check in
        // onClick also tells the compiler that first is defined.
        const first = findings?.[0];
        return (
          <Button
            icon={Plus}
            variant="primary"
            disabled={!can_record || !first}
            onClick={() => first && setEdited(formForFinding(first))}
          >
            Record intervention
          </Button>
        );
      }}
    >
      {(report, reload, outdated) => (
        <Log report={report} reload={reload} outdated={outdated} edited={edited} edit={setEdited} />
      )}
    </ReportPage>
  );
}

type Props = {
  report: InterventionReport;
  reload: () => Promise<void>;
  /**
   * While this is true, Log withholds the findings from useLinkedFinding, so a link is not matched
   * against an outdated report.
   */
  outdated: boolean;
  edited: InterventionForm | null;
  edit: (form: InterventionForm | null) => void;
};

/**
 * Cancelled interventions are left out of the strip but not out of the list: two open and one
 * cancelled count as 2, 0 and 0, although there are three interventions.
 */
const counted = ['open', 'in_progress', 'completed'] as const;

function Log({ report, reload, outdated, edited, edit }: Props) {
  // Missing lists become empty, so the counts read 0, the empty state appears, and the dialog can
  // still be given its findings and people.
  const { interventions = [], findings = [], people = [] } = report;
  // Called on every render, with an empty list instead of being skipped, because React needs hooks
  // to run in the same order each time. A linked finding opens the same kind of form as the page's
  // button.
  useLinkedFinding(outdated ? [] : findings, (finding) => edit(formForFinding(finding)));
  return (
    <>
      <CountStrip
        label="Interventions"
        counts={counted.map((status) => ({
          label: titleCaseText(status),
          value: interventions.filter((one) => one.status === status).length,
        }))}
      />
      <GrowingList items={interventions} keyOf={({ id }) => id}>
        {(intervention) => (
          <InterventionCard
            intervention={intervention}
            onUpdate={() => edit(formForIntervention(intervention))}
          />
        )}
      </GrowingList>
      {interventions.length === 0 && (
        <StatePanel
          type="empty"
          compact
          title="No interventions recorded"
          message="Create an intervention from an authorized data-quality indicator."
        />
      )}
      {edited && (
        <InterventionDialog
          form={edited}
          findings={findings}
          people={people}
          reload={reload}
          onClose={() => edit(null)}
        />
      )}
    </>
  );
}

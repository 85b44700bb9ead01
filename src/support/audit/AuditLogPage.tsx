/*
 * Joins two folding sections, recorded activity and access decisions, with the dialog that looks
 * into the activity. Filters and page number live in the address, whereas open sections and the
 * current insight are local state. Each load is given the open flag of its section. The activity
 * section and the dialog share setInsight, so whatever is pressed replaces the current insight,
 * and null closes the dialog.
 */
import { Printer, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { printPage } from '@/app/export/printPage';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { WorkPage } from '@/app/ui/WorkPage';
import { AccessDecisions } from './AccessDecisions';
import { AuditInsightDialog } from './AuditInsightDialog';
import { AuditSection } from './AuditSection';
import { getAuthorizationDecisions } from './api';
import { auditFilters } from './auditFilters';
import type { AuditInsight } from './insight';
import { RecordedActivity } from './RecordedActivity';
import { useAuditList } from './useAuditList';

/** Who did what, and who was let to which records. */
export function AuditLogPage() {
  const { nimbraContext } = useWorkspace();
  const [address] = useSearchParams();
  const { filters, page, set, setPage } = useAddressFilters(auditFilters, { action: undefined });
  // The search box is fed filters.q as typed, while requests use this trimmed and settled text.
  // Sharing one value would take away a space just typed between two words.
  const q = useSettled(filters.q.trim());
  // Evaluated on the first render only: an address with a page number or a set filter opens the
  // section at once, so what it asks for is in view. Later changes of the filters don't open or
  // close it.
  const [activityOpen, setActivityOpen] = useState(
    () => address.has('page') || Object.values(filters).some(Boolean),
  );
  const [decisionsOpen, setDecisionsOpen] = useState(false);
  const [insight, setInsight] = useState<AuditInsight | null>(null);
  // List and dialog both get these filters, so the dialog's figures rest on the same search text
  // as the list behind it.
  const asked = { ...filters, q };
  const { list, actions, refresh } = useAuditList(asked, page, activityOpen);
  // The call itself is given no school or year here. Their ids stand among the keys, so that a
  // change of either counts as a new load.
  const decisions = useLoad(
    getAuthorizationDecisions,
    [nimbraContext.school?.id, nimbraContext.school_year?.id],
    { enabled: decisionsOpen },
  );

  return (
    <WorkPage
      className="audit-log"
      eyebrow="Accountability"
      title="Nimbra Audit Logs"
      about={aboutOf(activityOpen && list.data)}
      actions={
        <>
          <Button icon={Printer} onClick={() => void printPage()}>
            Print / PDF
          </Button>
          <Button
            icon={RefreshCw}
            disabled={!activityOpen && !decisionsOpen}
            onClick={() => {
              // Only open sections are refreshed; the button is disabled when neither is.
              if (activityOpen) refresh();
              if (decisionsOpen) void decisions.reload();
            }}
          >
            Refresh
          </Button>
        </>
      }
    >
      <AuditSection
        eyebrow="Recorded activity"
        title="Audit activity and account history"
        note="Actions, charts, account records, and filters load when opened."
        open={activityOpen}
        onToggle={() => setActivityOpen(!activityOpen)}
      >
        <RecordedActivity
          list={list}
          actions={actions}
          filters={filters}
          onFilter={set}
          onPage={setPage}
          onOpen={setInsight}
        />
      </AuditSection>
      <AuditSection
        eyebrow="Relationship-aware authorization"
        title="Latest access decisions"
        note="Role, school, assignment, effective date, and decision result."
        open={decisionsOpen}
        onToggle={() => setDecisionsOpen(!decisionsOpen)}
      >
        <AccessDecisions list={decisions} />
      </AuditSection>
      {insight && (
        <AuditInsightDialog
          insight={insight}
          list={list.data}
          actions={actions}
          filters={asked}
          onOpen={setInsight}
          onClose={() => setInsight(null)}
        />
      )}
    </WorkPage>
  );
}

/**
 * The caller passes "activityOpen && list.data", so false means a closed section and null a list
 * that hasn't arrived; both get the invitation. After that, the manager_view flag that came with
 * the list picks the wording.
 */
function aboutOf(list: { manager_view: boolean } | null | false): string {
  if (!list) return 'Open a section to review authorized audit activity and access decisions.';
  return list.manager_view
    ? 'Review one authorized history across Tavrel, attendance, health, library, learner support, and inventory records.'
    : 'Review the authorized Nimbra changes made by your account.';
}

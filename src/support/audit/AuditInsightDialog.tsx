/*
 * Shows one insight in a dialog and picks the view by the insight's kind. The views open nothing
 * themselves: they call onOpen with the next insight, and the owner passes it back in as the new
 * prop, so that one dialog changes instead of several piling up. What the page has already loaded
 * or filtered is passed through to the views that need it.
 */
import { Button } from '@/app/ui/Button';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { AccountHistory } from './AccountHistory';
import { ActionEvents } from './ActionEvents';
import { ActionTypes } from './ActionTypes';
import type { AuditFilters } from './auditFilters';
import { EventFacts } from './EventFacts';
import type { ActionRow } from './figures';
import { type AuditInsight, headingOf, historyOf, type OpenInsight } from './insight';
import { MatchingAccounts } from './MatchingAccounts';
import { PageAccounts } from './PageAccounts';
import type { AuditList } from './records';
import './AuditInsightDialog.css';

type Props = {
  insight: AuditInsight;
  /** What the page shows behind it. */
  list: AuditList | null;
  /**
   * Always the full set of rows; ActionTypes narrows it when the insight is a single module.
   */
  actions: readonly ActionRow[];
  filters: AuditFilters;
  onOpen: OpenInsight;
  onClose: () => void;
};

/** Looks into one figure, account or event of the log; what is pressed there takes its place. */
export function AuditInsightDialog({ insight, onOpen, onClose, ...page }: Props) {
  // A changed key makes React mount the dialog anew, so state of the former view isn't carried
  // over.
  return (
    <ModalDialog
      // The next one begins at its top.
      key={JSON.stringify(insight)}
      open
      size="xl"
      {...headingOf(insight)}
      className="audit-insight"
      onClose={onClose}
      footer={
        <>
          <CloseButton>Close</CloseButton>
          {insight.kind === 'event' && (
            <Button variant="primary" onClick={() => onOpen(historyOf(insight.event))}>
              View account history
            </Button>
          )}
        </>
      }
    >
      <Insight insight={insight} onOpen={onOpen} {...page} />
    </ModalDialog>
  );
}

/**
 * Switching on the kind also narrows the type, which is what makes fields such as userId or module
 * available in their cases.
 */
function Insight({ insight, list, actions, filters, onOpen }: Omit<Props, 'onClose'>) {
  switch (insight.kind) {
    case 'account':
      return <AccountHistory userId={insight.userId} actor={insight.actor} onOpen={onOpen} />;
    case 'matching':
      return <MatchingAccounts filters={filters} onOpen={onOpen} />;
    case 'page':
      // Before the page's list has arrived there is nothing to show, and the body stays empty.
      return list && <PageAccounts list={list} onOpen={onOpen} />;
    case 'actions':
      return <ActionTypes actions={actions} onOpen={onOpen} />;
    case 'module':
      return <ActionTypes actions={actions} module={insight.module} onOpen={onOpen} />;
    case 'action':
      return <ActionEvents insight={insight} filters={filters} onOpen={onOpen} />;
    // This view gets no onOpen; the way onward from an event is the button in the footer.
    case 'event':
      return <EventFacts event={insight.event} />;
  }
}

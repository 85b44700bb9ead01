import { useRef } from 'react';
import { useLocation } from 'react-router';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { MessageModal } from '@/app/ui/MessageModal';
import { StatePanel } from '@/app/ui/StatePanel';
import { RecordDialogs } from './dialogs/RecordDialogs';
import { LoadFilterBar } from './LoadFilterBar';
import { RecordSheet } from './RecordSheet';
import { type ClassRecordPageState, useClassRecord } from './useClassRecord';
import './ClassRecordPage.css';

/** The term filter starts the page anew: nothing of the former term stays. */
export function ClassRecordPage() {
  const { openedAt } = (useLocation().state ?? {}) as { openedAt?: number };
  const lastOpened = useRef(openedAt);
  if (openedAt) lastOpened.current = openedAt;
  return <OpenClassRecord key={lastOpened.current} />;
}

function OpenClassRecord() {
  const page = useClassRecord();
  return (
    <div className="class-record">
      <PageBody page={page} />
      <RecordDialogs page={page} />
      {page.questions}
      <MessageModal
        message={page.message}
        onClose={() => page.say('')}
        eyebrow="Tavrel Record"
        title="Class record message"
      />
    </div>
  );
}

function PageBody({ page }: { page: ClassRecordPageState }) {
  const { loads, record, recordError } = page;
  if (loads.loading) return <StatePanel title="Loading teaching loads" />;
  if (loads.error && !loads.any) {
    return <StatePanel type="error" message={loads.error} onRetry={() => void loads.reload()} />;
  }
  if (!loads.any) {
    return (
      <StatePanel
        type="empty"
        title="No teaching loads found"
        message="Add an active subject teaching load in Nimbra before opening the tavrel record."
      />
    );
  }
  return (
    <>
      <RelatedRecordsLinks
        current="class-record"
        sectionId={record?.load.section_id}
        term={page.selection.term}
      />
      {page.narrow ? (
        <details className="load-choice">
          <summary>Choose another class or subject</summary>
          <LoadFilterBar loads={loads} access={page.access} />
        </details>
      ) : (
        <LoadFilterBar loads={loads} access={page.access} />
      )}
      {recordError ? (
        <StatePanel type="error" message={recordError} onRetry={() => void page.reloadRecord()} />
      ) : record ? (
        <RecordSheet page={page} record={record} />
      ) : (
        <StatePanel title="Opening class record" />
      )}
    </>
  );
}

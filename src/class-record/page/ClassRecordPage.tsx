/*
 * Draws the class record screen from one state object. OpenClassRecord calls useClassRecord once
 * and hands the result to the page body and the dialogs, so both act on the same loads, record and
 * message. PageBody then picks what to show from the state of the loads and the access of the
 * viewer. A new openedAt in the router state gives OpenClassRecord a new key, which discards all
 * of that state.
 */
import { useRef } from 'react';
import { useLocation } from 'react-router';
import { MessageModal } from '@/app/ui/MessageModal';
import { StatePanel } from '@/app/ui/StatePanel';
import { useOwnProgramTab } from '@/scheduling/ownProgram';
import { RecordDialogs } from './dialogs/RecordDialogs';
import { FamilyRecordSheet } from './FamilyRecordSheet';
import { RecordSheet } from './RecordSheet';
import { type ClassRecordPageState, useClassRecord } from './useClassRecord';
import './ClassRecordPage.css';

/** The term filter starts the page anew: nothing of the former term stays. */
export function ClassRecordPage() {
  const { openedAt } = (useLocation().state ?? {}) as { openedAt?: number };
  // The ref keeps the last openedAt, because a later location may carry none. With 5, then
  // nothing, then 9, the keys are 5, 5 and 9: only the last step mounts the page anew.
  const lastOpened = useRef(openedAt);
  if (openedAt) lastOpened.current = openedAt;
  return <OpenClassRecord key={lastOpened.current} />;
}

function OpenClassRecord() {
  const page = useClassRecord();
  const { message, dialog } = page;
  // The message box gets null while a dialog is open or the message is marked whileTyping, so it
  // does not cover what the user is working on. The message itself stays in the page state until
  // say('') empties it.
  return (
    <>
      <PageBody page={page} />
      <RecordDialogs page={page} />
      {page.questions}
      <MessageModal
        message={dialog || message?.whileTyping ? null : message?.text}
        onClose={() => page.say('')}
        eyebrow="Tavrel Record"
        title="Class record message"
      />
    </>
  );
}

function NoLoads({ access }: Pick<ClassRecordPageState, 'access'>) {
  const ownProgram = useOwnProgramTab();
  return access.isStudent || access.isFamily ? (
    <StatePanel
      type="empty"
      title="No subjects yet"
      message="They appear here once the learner is on a class list and the class has its program. If classes have begun, ask the adviser."
    />
  ) : (
    <StatePanel
      type="empty"
      title="No teaching loads found"
      message={`Add an active subject teaching load in ${ownProgram ?? 'Nimbra'} before opening the tavrel record.`}
    />
  );
}

function PageBody({ page }: { page: ClassRecordPageState }) {
  const { loads } = page;
  if (loads.loading) return <StatePanel title="Loading teaching loads" />;
  // The order of these checks matters: an empty list means "no loads" only once loading is over
  // and no error is set. An error beside loads that are already there does not replace the sheet.
  if (loads.error && loads.all.length === 0) {
    return <StatePanel type="error" message={loads.error} onRetry={() => void loads.reload()} />;
  }
  if (loads.all.length === 0) return <NoLoads access={page.access} />;
  return page.access.isFamily ? <FamilyRecordSheet page={page} /> : <RecordSheet page={page} />;
}

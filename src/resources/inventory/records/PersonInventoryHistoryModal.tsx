/*
 * Loads a person's inventory profile and shows it as identity card, counts, tabs and one history
 * table. The count strip and the tabs both go through one function that changes the visible tab
 * and notes it in a ref owned by the caller, so that the next person opens on the same list. The
 * footer prints a summary from the loaded profile, or fetches the person's borrowing ids and then
 * the slips for them.
 */
import { type RefObject, useState } from 'react';
import { ShownError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { PrintButtons } from '../../PrintButtons';
import { loadBorrowingSlips } from '../../slips/borrowingSlips';
import {
  getInventoryPerson,
  type InventoryPerson,
  type InventoryPersonProfile,
  listBorrowingIds,
} from '../api';
import { HistoryTable } from './HistoryTable';
import type { RecordOpeners } from './openers';
import { PersonIdentityCard } from './PersonIdentityCard';
import { fullText, type HistoryTab, isFull, personSummary, tabsOf } from './personHistory';
import './PersonInventoryHistoryModal.css';

/**
 * Handed through to HistoryTable, whose rows open the further dialogs.
 */
type Openers = Pick<RecordOpeners, 'openBorrowing' | 'openPerson' | 'openDetails'>;
/** The list looked at last: whoever goes through several people reads the same one of each. */
type LastTab = { lastTab: RefObject<HistoryTab> };
type Props = Openers & LastTab & { person: InventoryPerson; onClose: () => void };

function PersonHistory({
  profile,
  lastTab,
  ...openers
}: Openers & LastTab & { profile: InventoryPersonProfile }) {
  const tabs = tabsOf(profile);
  // Runs once, when the profile is first shown. If the last tab was related_students and this
  // person has none, find gives undefined and transactions is taken, which tabsOf keeps even when
  // empty. The ref is left alone, so a later person with students opens on them again.
  const [tab, setTab] = useState(
    () => tabs.find(({ key }) => key === lastTab.current)?.key ?? 'transactions',
  );
  // Both writes are needed: the state redraws this dialog, and the ref outlives it without causing
  // a render.
  function choose(key: HistoryTab) {
    lastTab.current = key;
    setTab(key);
  }
  // The first two are objects with a total, the last two are plain numbers.
  const { transactions, borrowing, custodian_assignments, audit_entries } = profile.summary ?? {};
  // These figures come from the summary, while the tabs count the rows that were sent. With 140
  // loans and a list that stops at 100, the strip says 140 and the tab 100.
  const counts: [HistoryTab, label: string, count: number | undefined][] = [
    ['transactions', 'Transactions', transactions?.total],
    ['borrowing', 'Borrowing', borrowing?.total],
    ['custodian_assignments', 'Custodian assignments', custodian_assignments],
    ['audit_logs', 'Audit entries', audit_entries],
  ];
  return (
    <div className="person-history">
      <PersonIdentityCard identity={profile.identity} />
      <CountStrip
        label="Inventory history"
        counts={counts.map(([key, label, count]) => ({
          label,
          value: grouped(count ?? 0),
          // Safe for an empty list too, as all four keys are among the tabs that stay without
          // rows.
          onSelect: () => choose(key),
        }))}
      />
      <Tabs
        label="Inventory history"
        items={tabs.map(({ key, label, count }) => ({ key, label: `${label} ${count}` }))}
        value={tab}
        onChange={choose}
      />
      {isFull(profile, tab) && <Notice>{fullText}</Notice>}
      <HistoryTable key={tab} profile={profile} tab={tab} {...openers} />
    </div>
  );
}

/** What a person has borrowed, keeps and has done with the inventory. */
export function PersonInventoryHistoryModal({ person, onClose, ...openers }: Props) {
  const { school } = useWorkspace().nimbraContext;
  // Type and id are both needed, since a student and a user could share a number. A new object for
  // the same person does not load again.
  const { data, error, reload } = useLoad(
    (signal) => getInventoryPerson(person, { signal }),
    [person.type, person.id],
    { fallback: 'Inventory person details could not be loaded.' },
  );

  // Asks for the ids anew instead of using profile.borrowing, which is limited in length. An empty
  // answer is thrown as an error, so no document without slips is built.
  async function loadAllSlips() {
    const ids = await listBorrowingIds(person);
    if (ids.length === 0) throw new ShownError('No borrowing transactions were found for this person.');
    return loadBorrowingSlips(ids, school);
  }
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Inventory person"
      title={data?.identity?.full_name || 'Inventory details'}
      onClose={onClose}
      footer={
        data && (
          <>
            <PrintButtons
              print="Print summary"
              pdf="Summary PDF"
              slips={() => [personSummary(data, school)]}
            />
            {data.borrowing?.length ? (
              <PrintButtons
                print="Print all borrowing slips"
                pdf="All dates · one PDF"
                slips={loadAllSlips}
                fallback="The complete borrowing history could not be prepared."
              />
            ) : null}
          </>
        )
      }
    >
      {data ? (
        <PersonHistory profile={data} {...openers} />
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading inventory history'}
          message={error}
          onRetry={reload}
        />
      )}
    </ModalDialog>
  );
}

/*
 * Combines two sources: useReleasedRecords gathers the grades of all loads for the table, while
 * the card below uses the single record that the page state holds. The card and the related links
 * wait until the gathered records are whole.
 */
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { ReleasedGradeTable } from '../views/ReleasedGradeTable';
import { LoadFilterBar } from './LoadFilterBar';
import { PolicyPanel } from './PolicyPanel';
import { headingOf, RecordActions } from './RecordHeading';
import { offlineText } from './RecordStatus';
import type { ClassRecordPageState } from './useClassRecord';
import { useReleasedRecords } from './useReleasedRecords';

type Props = { page: ClassRecordPageState };

/** What parents read: all released grades of their children, and below them one subject with its official print. */
export function FamilyRecordSheet({ page }: Props) {
  const { loads, selection } = page;
  const { records, loading, isWhole, error, reload } = useReleasedRecords(loads.all, selection.term);
  // Rows take precedence over an error: with rows it becomes a warning above them, and only
  // without rows does it fill the page. The offline text, if there is one, replaces the error text
  // in that warning. The status line at the end needs rows too, since otherwise the loading or
  // error panel already speaks.
  return (
    <WorkPage title="Released grades" className="class-record">
      {records.length > 0 && error && (
        <Notice tone="warning" title="Some grades may be missing or older.">
          {offlineText(page) || error}{' '}
          <Button size="sm" onClick={() => void reload()}>
            Try again
          </Button>
        </Notice>
      )}
      {records.length > 0 ? (
        <ReleasedGradeTable records={records} />
      ) : error ? (
        <StatePanel type="error" message={error} onRetry={reload} />
      ) : (
        loading && <StatePanel title="Loading the grades" />
      )}
      {isWhole ? (
        <>
          <ChosenSubject page={page} />
          <RelatedRecordsLinks
            current="class-record"
            sectionId={page.record?.load.section_id}
            term={selection.term}
          />
        </>
      ) : (
        records.length > 0 && <p role="status">Loading the latest grades…</p>
      )}
    </WorkPage>
  );
}

function ChosenSubject({ page }: Props) {
  const { loads, record, recordError } = page;
  // Undefined when the selected load is not in the chosen term; headingOf then relies on the
  // record, or on its default title.
  const load = loads.ofTerm.find(({ id }) => id === loads.selected);
  // The description is taken out so that the spread passes only the eyebrow and title to the card,
  // and it is shown as a paragraph instead.
  const { description, ...heading } = headingOf(load, record);
  return (
    <Card {...heading} actions={record && <RecordActions page={page} record={record} />}>
      <p>{description}</p>
      <LoadFilterBar loads={loads} access={page.access} />
      {record?.policy && <PolicyPanel policy={record.policy} />}
      {!record && recordError && (
        <StatePanel compact type="error" message={recordError} onRetry={() => void page.reloadRecord()} />
      )}
    </Card>
  );
}

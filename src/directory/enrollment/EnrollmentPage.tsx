/*
 * Shows the enrollment of a school year or, with importOnly, the upload of an SF1 workbook, and
 * the import history below either. One request loads the registry for both addresses, and its
 * parts go to the counts, the chart and the paged tables. The upload reports its outcome as text,
 * which is kept in state and opens the log dialog as long as it is not empty. A successful import
 * also reloads the registry, so that the history includes it.
 */
import { FileUp, RefreshCw, Users } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { useLoad } from '@/app/http/useLoad';
import { directoryPersonName } from '@/app/personNames';
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { CountStrip } from '@/app/ui/CountStrip';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { WorkPage } from '@/app/ui/WorkPage';
import { SectionLabel } from '../SectionLabel';
import { type EnrollmentChange, type EnrollmentRegistry, getEnrollment, type Sf1Import } from './api';
import { Sf1Upload } from './Sf1Upload';
import './EnrollmentPage.css';

/**
 * What a change and an import have in common, so that one cell function serves both tables. An
 * import may lack either value.
 */
type Place = { grade_level?: number | null; section_name?: string | null };

/**
 * A missing grade shows as a dash; so would grade 0, because the test is for a truthy value.
 */
const gradeAndSection = ({ grade_level, section_name }: Place) => (
  <>
    {grade_level ? `Grade ${grade_level}` : '—'}
    <br />
    <SectionLabel name={section_name} />
  </>
);

const changeColumns: RecordColumn<EnrollmentChange>[] = [
  {
    label: 'Learner',
    // The fields left in learner carry the parts of the name. A photo counts as ready unless the
    // flag is exactly false, so a reply without the flag still asks for the photo.
    cell: ({ student_id, profile_photo_ready, ...learner }) => (
      <PersonIdentityCell
        learnerId={student_id}
        ready={profile_photo_ready !== false}
        name={directoryPersonName(learner)}
      />
    ),
  },
  { label: 'LRN', cell: ({ lrn }) => lrn },
  { label: 'Grade / section', cell: gradeAndSection },
  { label: 'Sex', cell: ({ sex }) => sex },
  { label: 'Status', cell: ({ status }) => <Badge>{(status ?? '').replaceAll('_', ' ')}</Badge> },
  { label: 'Date', cell: ({ enrollment_date }) => dateLabel(enrollment_date) },
];

const importColumns: RecordColumn<Sf1Import>[] = [
  { label: 'File', cell: ({ filename }) => filename },
  { label: 'Grade / section', cell: gradeAndSection },
  {
    label: 'Records',
    // The three results of one workbook share a cell, such as "40 imported" above "2 skipped · 1
    // errors".
    cell: ({ imported_records, skipped_records, error_records }) => (
      <>
        {imported_records} imported
        <small>
          {skipped_records} skipped · {error_records} errors
        </small>
      </>
    ),
  },
  { label: 'Status', cell: ({ status }) => <Badge>{(status ?? '').replaceAll('_', ' ')}</Badge> },
  { label: 'Imported', cell: ({ created_at }) => momentText(created_at) },
];

/** The year's enrollment, and the import of School Form 1, each on its own address. */
export function EnrollmentPage({ importOnly = false }: { importOnly?: boolean }) {
  const { nimbraContext, access } = useWorkspace();
  // Either id is undefined while the workspace has no school or school year.
  const scope = { school_id: nimbraContext.school?.id, school_year_id: nimbraContext.school_year?.id };
  // Importing needs both rights: whoever may import but not view enrollment gets the forbidden
  // panel on either address.
  const allowed = access.canViewEnrollment && (!importOnly || access.canImportSf1);
  // React needs the same hooks on each render, so a missing right is passed as enabled instead of
  // returning before this call. The dependencies are the two ids and not scope, which is a new
  // object on each render.
  const { data, error, loading, reload } = useLoad(
    (signal) => getEnrollment(scope, signal),
    [scope.school_id, scope.school_year_id],
    { enabled: allowed, keepAs: 'enrollment', fallback: 'Enrollment data could not be loaded.' },
  );
  // Holds the log of a finished import or the reason of a failed one. An import that answers
  // without a log leaves it empty, and then no dialog opens.
  const [log, setLog] = useState('');

  // The right is tested first, then the error, then the data. An error therefore replaces the
  // whole page, the upload and an open log included, even if earlier data is still held.
  if (!allowed) return <StatePanel type="forbidden" wholePage />;
  if (error) return <StatePanel type="error" message={error} onRetry={reload} retrying={loading} />;
  if (!data) return <StatePanel />;
  return (
    <WorkPage
      className="enrollment-page"
      eyebrow="Enrollment and learner registry"
      title={importOnly ? 'Import School Form 1' : 'Enrollment Management'}
      about="Current-year learner enrollment, grade distribution, and auditable SF1 imports."
      actions={
        <>
          <Button icon={RefreshCw} busy={loading} onClick={reload}>
            Refresh
          </Button>
          {!importOnly && access.canImportSf1 && (
            <Link className="button button--secondary button--md" to="/enrollment/import-sf1">
              <FileUp size={17} aria-hidden />
              Import SF1
            </Link>
          )}
          <Link className="button button--secondary button--md" to="/students">
            <Users size={17} aria-hidden />
            Learner records
          </Link>
        </>
      }
      counts={!importOnly && <EnrollmentCounts summary={data.summary} />}
    >
      {importOnly && (
        <Sf1Upload
          onImported={(text) => {
            // The log is set without waiting for the reload, so the dialog does not depend on when
            // the new registry arrives.
            setLog(text);
            void reload();
          }}
          onFailed={setLog}
        />
      )}
      {!importOnly && <Registry {...data} />}
      <Card
        title="SF1 import history"
        aside={<small>Imported, skipped, and error counts remain auditable.</small>}
      >
        <PagedRecords
          columns={importColumns}
          rows={data.imports}
          empty="No SF1 workbook has been imported yet."
        />
      </Card>
      <ModalDialog
        open={log !== ''}
        size="xl"
        eyebrow="SF1 import result"
        title="Import log"
        onClose={() => setLog('')}
      >
        <pre className="enrollment-page__log">{log}</pre>
      </ModalDialog>
    </WorkPage>
  );
}

/**
 * Counts that the server leaves out are shown as 0.
 */
function EnrollmentCounts({ summary }: Pick<EnrollmentRegistry, 'summary'>) {
  const { total, enrolled, male, female } = summary;
  // The keys are the visible labels, and their order here is the order in the strip, since
  // Object.entries keeps it for such keys.
  const counts = { 'Total learners': total, 'Currently enrolled': enrolled, Male: male, Female: female };
  return (
    <CountStrip
      label="Enrollment of the year"
      counts={Object.entries(counts).map(([label, value]) => ({
        label,
        value: (value ?? 0).toLocaleString(),
      }))}
    />
  );
}

/**
 * Gets the whole registry by spreading but draws just the grades and the recent changes; the page
 * itself shows the summary and the imports.
 */
function Registry({ grades, recent }: EnrollmentRegistry) {
  return (
    <>
      <MiniBarChart
        title="Enrollment by grade level"
        data={grades.map(({ grade_level, total }) => ({ label: `Grade ${grade_level}`, total }))}
      />
      <Card title="Recent enrollment records" aside={<small>Latest 50 changes in this school year.</small>}>
        <PagedRecords columns={changeColumns} rows={recent} empty="Nobody has been enrolled yet." />
      </Card>
    </>
  );
}

type PagedProps<Row> = { columns: RecordColumn<Row>[]; rows: readonly Row[]; empty: string };

/**
 * Each table keeps its own page number, so paging through the history does not move the recent
 * changes. The number outlives a change of rows as long as the table stays mounted. Rows need an
 * id that is unique in their list, because it becomes the key.
 */
function PagedRecords<Row extends { id: number }>({ columns, rows, empty }: PagedProps<Row>) {
  const [page, setPage] = useState(1);
  return (
    <RecordTable
      columns={columns}
      rows={rows}
      keyOf={({ id }) => id}
      page={page}
      onPage={setPage}
      empty={{ title: empty }}
    />
  );
}

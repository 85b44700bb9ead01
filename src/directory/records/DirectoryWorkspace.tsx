/*
 * Renders the directory page for one kind of record, with its filters, counts, search, list,
 * dialogs and organization view. Records flow from useDirectory through sectionRows, if they are
 * sections, and then usePagedRows to either DirectoryCards or DirectoryTable. A click on a row
 * comes back to open, which unfolds a section family or hands the record to the actions. The
 * actions object also says which dialog is open, and buttons across the page set it through show.
 * All this state lives in DirectoryPage and is dropped when its key changes.
 */
import { BarChart3, FileText, LayoutGrid, List, Plus, Printer, Settings2, Users } from 'lucide-react';
import { Suspense, useState } from 'react';
import { Link } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { WorkPage } from '@/app/ui/WorkPage';
import { EmploymentStatusLegend } from '../EmploymentStatusIcon';
import { curriculumTitles } from '../entityFields';
import { sectionFamilyKey } from '../recordRules';
import type { Curriculum, DirectoryRecords, DirectoryType, Section } from '../records';
import { copyText } from './copyText';
import { DirectoryCards } from './DirectoryCards';
import { DirectoryFilters, LearnerConditions } from './DirectoryFilters';
import { DirectoryTable } from './DirectoryTable';
import { directoryKinds, nameBeside } from './kinds';
import { OrganizationView, ViewVisibility } from './OrganizationView';
import type { RecordDialogs as AnyRecordDialogs } from './RecordDialogs';
import { type SectionRow, sectionRows } from './sectionFamilies';
import { useAddressRequests } from './useAddressRequests';
import { useDirectory } from './useDirectory';
import { useDirectoryView } from './useDirectoryView';
import { useRecordActions } from './useRecordActions';
import './DirectoryWorkspace.css';

/**
 * Goes both to usePagedRows and to PaginationBar; the two must agree, or the bar would count other
 * pages than the rows are cut into.
 */
const pageSize = 20;

/** Most visits only look something up: the forms come with the first dialog. */
const RecordDialogs = lazyScreen(() =>
  import('./RecordDialogs').then((file) => file.RecordDialogs),
) as typeof AnyRecordDialogs;

/**
 * A curriculum, when given, replaces the kind's title, becomes part of the page's key and prefills
 * the form for a new record.
 */
type Props = { type: DirectoryType; curriculum?: Curriculum };

/** The school's sections, rooms, teachers, learners and subjects: one page for all of them. */
export function DirectoryWorkspace(props: Props) {
  const { nimbraContext } = useWorkspace();
  // join writes a missing part as an empty string but keeps its separator, so ['students',
  // undefined, 3, 7] gives "students", two spaces, then "3 7". A missing curriculum therefore
  // can't shift the ids into each other's places.
  const scope = [props.type, props.curriculum, nimbraContext.school?.id, nimbraContext.school_year?.id];
  // Another kind or year starts anew: nothing that is open or typed belongs to it.
  return <DirectoryPage key={scope.join(' ')} {...props} />;
}

/**
 * Type ties the kind, the directory and the actions to the same record shape, so that the calls
 * between them are checked against each other.
 */
function DirectoryPage<Type extends DirectoryType>({ type, curriculum }: Props & { type: Type }) {
  const kind = directoryKinds[type];
  const { access } = useWorkspace();
  // Where isDirectory is false, the body is the OrganizationView, and the filters, counts, search
  // box and tools are left out.
  const view = useDirectoryView(type);
  const directory = useDirectory(kind, curriculum, view.isDirectory);
  const { list, filters, set, canManage } = directory;
  const actions = useRecordActions(kind, { curriculum, reload: list.reload });
  // The kind's own layout is just the starting value. A change of type gets its own start because
  // the key in DirectoryWorkspace mounts the page anew.
  const [layout, setLayout] = useState(kind.view);
  // Holds the keys that sectionFamilyKey gives, not record ids. It starts empty, so no family is
  // marked as unfolded at first.
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  // The text of the copy notice; empty shows none. Nothing here clears it, so it stays until
  // another text replaces it or the page is mounted anew.
  const [copied, setCopied] = useState('');
  useAddressRequests(directory, actions, setCopied);

  // Sections depend on what is expanded, so their rows are worked out again on each render; other
  // kinds pass through as they are. The casts are needed because comparing type doesn't narrow the
  // generic Type.
  const rows = (
    type === 'sections' ? sectionRows(directory.shown as Section[], expanded) : directory.shown
  ) as DirectoryRecords[Type][];
  // Paging comes after sectionRows, so it cuts the rows as they are laid out and not the bare list
  // of sections.
  const shown = usePagedRows(rows, directory.page, pageSize);
  // Built from directory.shown and not from the page of rows, so turning a page or unfolding a
  // family leaves the chart alone. Without data its button is not drawn.
  const chart = kind.chart(directory.summary, directory.shown);

  function open(record: DirectoryRecords[Type]) {
    const row = record as unknown as SectionRow;
    // The record is read as a section row whatever its kind. Where hasSubsections is missing or
    // false, the click opens the record itself.
    if (!row.hasSubsections) return actions.openRecord(record);
    const key = sectionFamilyKey(row);
    // React compares state by reference, so the change is made on a copy; altering the old set in
    // place would not draw the page again.
    const next = new Set(expanded);
    // delete returns true if the key was there, which makes this a toggle: with A and B unfolded,
    // a click on A leaves B, and the next click adds A again.
    if (!next.delete(key)) next.add(key);
    setExpanded(next);
  }

  async function copy(label: string, value: string) {
    await copyText(value);
    // Set after the wait, so the notice appears once copyText has succeeded; if it rejects, the
    // former text stays.
    setCopied(`${label} copied: ${value}`);
  }

  // Managers may add to any kind. For learners the directory's canCreate is enough by itself.
  const canAdd = canManage || (type === 'students' && directory.canCreate);
  // Either right is enough for the officers button, which is drawn for sections alone.
  const governs = access.canManageGovernance || access.canManageSectionEnrollment;
  // The body shows the first state that applies: organization view, error, loading, no matches,
  // records. Loading must be tested before the empty total, or a list still on its way would read
  // as "No matching records". The dialogs stand outside this choice, so a reload or an error
  // beneath doesn't unmount them.
  return (
    <WorkPage
      className="directory"
      eyebrow={kind.eyebrow}
      title={curriculum ? curriculumTitles[curriculum] : kind.title}
      about={kind.about}
      actions={
        <>
          {access.canViewHealthStatistics && (type === 'sections' || type === 'teachers') && (
            <Link
              className="button button--secondary button--md"
              to={`/health/statistics${type === 'sections' && filters.grade ? `?grade=${filters.grade}` : ''}`}
            >
              Health screening summary
            </Link>
          )}
          {type === 'sections' && governs && (
            <Button icon={Users} onClick={() => actions.show({ dialog: 'officers' })}>
              Class officers
            </Button>
          )}
          <Button icon={Printer} onClick={() => window.print()}>
            Print / PDF
          </Button>
          {type === 'students' && directory.canSeeConditions && list.data && (
            <Button icon={FileText} onClick={() => actions.show({ dialog: 'report' })}>
              Generate learner report
            </Button>
          )}
          {type === 'teachers' && canManage && (
            <Button icon={Settings2} onClick={() => actions.show({ dialog: 'catalogs' })}>
              Manage
            </Button>
          )}
          {canAdd && (
            <Button
              variant="primary"
              icon={Plus}
              onClick={() =>
                actions.show({
                  dialog: 'form',
                  record: newRecord(curriculum) as Partial<DirectoryRecords[Type]>,
                })
              }
            >
              Add {kind.singular}
            </Button>
          )}
        </>
      }
      notices={
        <>
          {copied && <Notice>{copied}</Notice>}
          {actions.outcome && !actions.open && (
            <Notice tone={actions.outcome.failed ? 'danger' : 'success'}>{actions.outcome.text}</Notice>
          )}
        </>
      }
      views={view.tabs}
      links={type !== 'rooms' && type !== 'subjects' && <RelatedRecordsLinks current={type} />}
      choices={view.isDirectory && <DirectoryFilters kind={kind} directory={directory} />}
      counts={
        view.isDirectory &&
        list.data && (
          <CountStrip
            label={kind.title}
            counts={kind
              .tiles(directory.summary, directory.shown, directory)
              .map((tile) => ({ ...tile, name: nameBeside(tile) }))
              .map(({ name, label, value, note, conditions }) => ({
                label: name,
                title: note,
                value: value.toLocaleString(),
                // A tile with conditions filters the list by them. One without opens the analytics
                // dialog, titled with the tile's short label and its formatted value.
                onSelect: () =>
                  conditions
                    ? set(conditions)
                    : actions.show({ dialog: 'analytics', title: `${label}: ${value.toLocaleString()}` }),
              }))}
          />
        )
      }
      search={
        view.isDirectory && (
          <SearchBox
            label={`Search ${kind.title.toLowerCase()}`}
            value={filters.search}
            onChange={(search) => set({ search })}
          />
        )
      }
      tools={
        view.isDirectory && (
          <>
            {directory.canSeeConditions && <LearnerConditions directory={directory} />}
            {chart.data.length > 0 && (
              <IconButton
                icon={BarChart3}
                label={chart.title}
                onClick={() =>
                  actions.show({
                    dialog: 'analytics',
                    title: `${chart.title}: ${directory.shown.length.toLocaleString()}`,
                  })
                }
              />
            )}
            {kind.hasCards && (
              // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields
              <div className="directory__layouts" role="group" aria-label="Record view">
                <IconButton
                  icon={LayoutGrid}
                  label="Card view"
                  aria-pressed={layout === 'cards'}
                  onClick={() => setLayout('cards')}
                />
                <IconButton
                  icon={List}
                  label="List view"
                  aria-pressed={layout === 'list'}
                  onClick={() => setLayout('list')}
                />
              </div>
            )}
          </>
        )
      }
    >
      {!view.isDirectory ? (
        <OrganizationView type={type} view={view} />
      ) : list.error ? (
        <StatePanel type="error" compact message={list.error} onRetry={list.reload} retrying={list.loading} />
      ) : !list.data ? (
        <StatePanel compact title={`Loading ${kind.title.toLowerCase()}`} />
      ) : shown.total === 0 ? (
        <StatePanel type="empty" compact title="No matching records" />
      ) : (
        <>
          {layout === 'cards' && kind.hasCards ? (
            <DirectoryCards
              kind={kind}
              rows={shown.rows}
              canManage={canManage}
              expanded={expanded}
              actions={actions}
              onOpen={open}
            />
          ) : (
            <DirectoryTable
              kind={kind}
              directory={directory}
              rows={shown.rows}
              first={shown.first}
              expanded={expanded}
              actions={actions}
              onOpen={open}
              onCopy={(label, value) => void copy(label, value)}
            />
          )}
          <PaginationBar {...shown} pageSize={pageSize} onChange={directory.setPage} />
          {type === 'teachers' && <EmploymentStatusLegend />}
        </>
      )}
      {type === 'students' && view.isDirectory && <ViewVisibility view={view} />}
      {actions.open && (
        <Suspense fallback={null}>
          <RecordDialogs kind={kind} directory={directory} actions={actions} />
        </Suspense>
      )}
      {actions.confirmationModal}
    </WorkPage>
  );
}

/**
 * What the form for a new record starts from. Without a curriculum it is empty.
 */
function newRecord(curriculum: Curriculum | undefined): Record<string, unknown> {
  if (!curriculum) return {};
  // MATATAG gives just { curriculum: 'matatag' }, while another curriculum also starts with terms
  // 1, 2 and 3 offered.
  const terms = curriculum === 'MATATAG' ? {} : { offered_terms: [1, 2, 3] };
  return { curriculum: curriculum.toLowerCase(), ...terms };
}

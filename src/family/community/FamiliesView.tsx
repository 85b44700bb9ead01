/*
 * Loads the payments workspace for the current school year, turns it into rows that each pair a
 * parent or guardian with a learner, and shows them as clickable counts and a paged, filterable
 * directory. The same rows feed the groups behind the counts, so the dialogs and the table agree.
 * Separate states open the group list, the ledger of one row and the family tree; a ledger can be
 * opened from the table or from a group, and the tree from a name or a ledger. A parent with two
 * learners has two rows, which is why row keys join both ids.
 */
import { useMemo, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { finderOf } from '@/app/textSearch';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { NameButton } from '@/app/ui/NameButton';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { getPaymentsWorkspace } from '@/payments/api';
import { moneyText } from '@/payments/money';
import { getParentFamily } from '../api';
import { FamilyTreeView } from '../FamilyTreeView';
import { familyTreeState } from '../familyFailure';
import { FamilyGroupDialog } from './FamilyGroupDialog';
import { FamilyLedgerDialog } from './FamilyLedgerDialog';
import {
  collectibleOf,
  type FamilyGroup,
  type FamilyPaymentStatusRow,
  familyPaymentStatus,
  isInGroup,
} from './familyPayments';
import { PaymentMarkBadge } from './PaymentMarkBadge';

type Row = FamilyPaymentStatusRow;

/**
 * One list mixes household kinds, payment statuses and the guardian flag, and passes compares the
 * chosen value with each in turn. The const assertion keeps the values as literals, so that the
 * Filter type can be derived from them.
 */
const filters = [
  { value: 'all', label: 'All families' },
  { value: 'parents', label: 'Two-parent families' },
  { value: 'single_parent', label: 'Single parents' },
  { value: 'guardian', label: 'Guardian links' },
  { value: 'paid', label: 'Fully paid' },
  { value: 'partial', label: 'Partial' },
  { value: 'unpaid', label: 'Unpaid' },
] as const;
type Filter = (typeof filters)[number]['value'];

/**
 * Kind and status are tested with the same value, which works as long as no word is used for both.
 * Choosing guardian also lets through a row of another household kind if its is_guardian flag is
 * set.
 */
const passes = (filter: Filter, row: Row) =>
  filter === 'all' ||
  filter === row.household_kind ||
  filter === row.status ||
  (filter === 'guardian' && Boolean(row.is_guardian));

/** Parents and guardians, and how they stand with the payments; each round reads it anew. */
export function FamiliesView({ schoolId, round }: { schoolId: number; round: number }) {
  const { access, nimbraContext } = useWorkspace();
  const schoolYearId = nimbraContext.school_year?.id;
  // The signal is handed on to the request so that the loader can cancel it. The round takes no
  // part in the request and serves only to start it again.
  const { data, error, reload } = useLoad(
    (signal) => getPaymentsWorkspace({ school_year_id: schoolYearId }, signal),
    [schoolYearId, round],
  );
  // An empty list stands in until the data is there, because this hook runs before the early
  // return below. Keeping the result also spares the conversion on every keystroke in the search
  // box.
  const rows = useMemo(() => (data ? familyPaymentStatus(data) : []), [data]);
  // Built from all rows, not from the filtered ones, so the collectible sums on the counts stay
  // the same while the user searches or filters.
  const groups = useMemo(() => {
    const of = (group: FamilyGroup) => rows.filter(isInGroup(group));
    return { all: rows, single_parent: of('single_parent'), guardian: of('guardian') };
  }, [rows]);
  // Shared with the group dialog: text typed in the directory is already filled in when a group
  // opens, and text typed there also narrows the directory.
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<Filter>('all');
  const [page, setPage] = useState(1);
  // Keeps only the key and title of the group. Its rows are looked up at each render, so an open
  // group follows a new load, whereas the ledger state holds the chosen row itself.
  const [group, openGroup] = useState<{ key: FamilyGroup; title: string } | null>(null);
  const [ledger, openLedger] = useState<Row | null>(null);
  const [tree, openTree] = useState<number | null>(null);
  // Has to stay below all hooks of this component, since React needs the same hooks in the same
  // order at each render. Past this point data is known to be present.
  if (!data) return <StatePanel type={error ? 'error' : 'loading'} message={error} onRetry={reload} />;

  // Closes the group and the ledger first, so that the tree does not open on top of other dialogs.
  // The row's id is converted because the family request takes a number.
  function showTree(row: Row) {
    openGroup(null);
    openLedger(null);
    openTree(Number(row.id));
  }
  const columns: RecordColumn<Row>[] = [
    {
      label: 'Parent / guardian',
      // The permission that turns a name into a button here also decides whether the ledger gets
      // its link to the tree, so both ways in must be changed together.
      cell: (row) =>
        access.canViewFamilyLinks ? (
          <NameButton onClick={() => showTree(row)}>{row.name}</NameButton>
        ) : (
          row.name
        ),
    },
    { label: 'Learner', cell: ({ student_name }) => student_name },
    { label: 'Relationship', cell: (row) => relationshipOf(row) },
    { label: 'Collection status', cell: ({ status }) => <PaymentMarkBadge mark={status} /> },
    { label: 'Balance', cell: ({ balance }) => moneyText(balance) },
  ];
  // These counts come with the response, while the collectible sums beside them are worked out
  // from the rows. The guardian figure counts learners with a guardian, not the guardians
  // themselves.
  const { families, single_parent_families, students_with_guardian = 0 } = data.family_stats;
  // Each entry holds the group key, the short label on the count, the longer dialog title and the
  // number.
  const counts: [FamilyGroup, string, string, number][] = [
    ['all', 'Families', 'Families', families],
    ['single_parent', 'Single parents', 'Single-parent families', single_parent_families],
    ['guardian', 'Guardians', 'Guardians', students_with_guardian],
  ];
  // Made once per render and then applied to each row. The search covers the displayed
  // relationship too, so typing the word guardian finds guardian rows.
  const finds = finderOf(search);
  return (
    <>
      <CountStrip
        label="Families"
        counts={counts.map(([key, label, title, count]) => ({
          label: `${label} · collectible ${moneyText(collectibleOf(groups[key]))}`,
          value: grouped(count),
          onSelect: () => openGroup({ key, title }),
        }))}
      />
      <Toolbar>
        <SearchBox
          label="Search parent, learner, or LRN"
          placeholder="Search authorized families"
          value={search}
          onChange={(text) => {
            // Returning to the first page matters because fewer matches can mean fewer pages: 30
            // rows fill three pages of 12, but 5 matches fill only one. A change of filter does
            // the same.
            setSearch(text);
            setPage(1);
          }}
        />
        <ChoiceField
          label="Relationship or payment status"
          choices={filters}
          value={filter}
          onChange={(chosen) => {
            setFilter(chosen);
            setPage(1);
          }}
        />
      </Toolbar>
      <RecordTable<Row>
        label="Parents and guardian directory"
        columns={columns}
        rows={rows.filter(
          (row) =>
            passes(filter, row) && finds(row.name, row.student_name, relationshipOf(row), row.student?.lrn),
        )}
        keyOf={({ id, student_id }) => `${id}:${student_id}`}
        page={page}
        pageSize={12}
        onPage={setPage}
        onOpen={openLedger}
        empty={{
          title: 'No records in this view',
          message: 'No family members match this authorized filter.',
        }}
      />
      <p>
        Family counts follow each learner’s parent pair, single parent, or designated guardian. A parent with
        children in separate relationships appears in the appropriate family branches.
      </p>
      {group && (
        <FamilyGroupDialog
          title={group.title}
          rows={groups[group.key]}
          search={search}
          onSearch={setSearch}
          onOpen={openLedger}
          onClose={() => openGroup(null)}
        />
      )}
      {ledger && (
        <FamilyLedgerDialog
          row={ledger}
          relationship={relationshipOf(ledger)}
          onTree={access.canViewFamilyLinks ? () => showTree(ledger) : undefined}
          onClose={() => openLedger(null)}
        />
      )}
      {tree && (
        <ParentFamily
          parentId={tree}
          schoolId={schoolId}
          schoolYearId={schoolYearId}
          onClose={() => openTree(null)}
        />
      )}
    </>
  );
}

/**
 * The guardian flag wins over any stated relationship, and a row with neither is called a parent.
 * Only the first letter is raised: mother becomes Mother.
 */
function relationshipOf({ is_guardian, relationship }: Row): string {
  const name = is_guardian ? 'guardian' : relationship || 'parent';
  return name.charAt(0).toUpperCase() + name.slice(1);
}

type FamilyProps = { parentId: number; schoolId: number; schoolYearId?: number; onClose: () => void };

/**
 * A component of its own, so that the family is requested only once a tree is opened; the hook
 * could not be called conditionally in the view above.
 */
function ParentFamily({ parentId, schoolId, schoolYearId, onClose }: FamilyProps) {
  const family = useLoad(
    (signal) => getParentFamily(parentId, { school_id: schoolId, school_year_id: schoolYearId }, signal),
    [parentId, schoolId, schoolYearId],
    { fallback: 'The authorized family tree could not be loaded.' },
  );
  return (
    <FamilyTreeView
      state={familyTreeState(family)}
      selection={{ schoolId, schoolYearId, parentId }}
      onRetry={family.reload}
      onClose={onClose}
    />
  );
}

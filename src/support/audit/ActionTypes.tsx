/*
 * Shows recorded actions as counts, charts and a table, across all modules or within one. It loads
 * nothing: the rows come from the caller, and totals and shares are worked out from those left
 * after narrowing. Pressing an action leads to its events, and pressing a module's bar leads back
 * to this view for that module alone.
 */
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { type ActionRow, moduleRows, shareOf, sumOf } from './figures';
import type { OpenInsight } from './insight';

type Props = {
  actions: readonly ActionRow[];
  /** Of this module alone. */
  module?: string;
  onOpen: OpenInsight;
};

/** Everything that is recorded, by how often it was done. */
export function ActionTypes({ actions: all, module, onOpen }: Props) {
  // An empty module counts as none and keeps all rows.
  const actions = module ? all.filter((row) => row.module === module) : all;
  // Summed after the narrowing, so shares are relative to what is shown: rows of 30 and 10 in one
  // module make 40, and the first is 30 of 40 however much other modules hold.
  const total = sumOf(actions);
  const modules = moduleRows(actions);
  // Takes the first row as the leading one, which relies on the caller's rows being ordered by
  // count. Without rows it is a dash.
  const leading = { label: 'Leading action', value: actions[0]?.label ?? '—' };
  // No account goes along, so ActionEvents uses the page's search and dates.
  const openAction = ({ action }: ActionRow) => onOpen({ kind: 'action', action });
  // Built on each render because the columns depend on the module and the total. Within one
  // module, the module column and the raw action key are left out.
  const columns: RecordColumn<ActionRow>[] = [
    {
      label: 'Action',
      cell: ({ label, action }) => (
        <>
          <strong>{label}</strong> {!module && <small>{action}</small>}
        </>
      ),
    },
    ...(module ? [] : [{ label: 'Module', cell: (row: ActionRow) => row.module }]),
    { label: 'Events', cell: (row) => grouped(row.total) },
    { label: module ? 'Module share' : 'Share', cell: (row) => shareOf(row.total, total) },
  ];
  return (
    <>
      <CountStrip
        label="Actions"
        counts={
          module
            ? [
                { label: 'Module', value: module },
                { label: 'Total events', value: grouped(total) },
                { label: 'Action types', value: actions.length },
                leading,
              ]
            : [
                { label: 'Distinct actions', value: actions.length },
                { label: 'Total events', value: grouped(total) },
                { label: 'Nimbra modules', value: modules.length },
                leading,
              ]
        }
      />
      <div className="audit-insight__charts">
        <MiniBarChart
          title={module ? `${module} actions` : 'Events by action'}
          tone={module ? 'teal' : 'blue'}
          data={actions}
          onSelect={openAction}
        />
        {!module && (
          <MiniBarChart
            title="Events by module"
            tone="teal"
            data={modules}
            onSelect={({ label }) => onOpen({ kind: 'module', module: label })}
          />
        )}
      </div>
      <RecordTable
        label="Actions"
        columns={columns}
        rows={actions}
        keyOf={({ action }) => action}
        onOpen={openAction}
      />
    </>
  );
}

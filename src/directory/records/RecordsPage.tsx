import { BarChart3, Plus, Printer } from 'lucide-react';
import { type ComponentProps, type ReactNode, Suspense, useState } from 'react';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { IconButton } from '@/app/ui/IconButton';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { SearchBox } from '@/app/ui/SearchBox';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { WorkPage } from '@/app/ui/WorkPage';
import type { ChartData } from '../records';
import { AnalyticsDialog } from './AnalyticsDialog';
import { type Figure, nameBeside } from './figures';
import { type Layout, LayoutButtons } from './LayoutButtons';
import { ListedRecords, type ListProps } from './ListedRecords';
import type { CardOf } from './RecordCards';
import { RecordFilters } from './RecordFilters';
import type { FormSettings } from './RecordForm';
import type { AnyRecordList } from './useRecordList';
import './RecordsPage.css';

/** Most visits only look something up: the form comes when it is first opened. */
const RecordForm = lazyScreen(() => import('./RecordForm').then((file) => file.RecordForm));

type Frame = Pick<
  ComponentProps<typeof WorkPage>,
  'eyebrow' | 'about' | 'outcome' | 'views' | 'links' | 'tools'
>;

type Props<Row> = Frame &
  Pick<ListProps<Row>, 'keyOf' | 'onOpen' | 'columns' | 'table' | 'actionsOf'> & {
    /** In place of the name of the kind. */
    title?: string;
    list: AnyRecordList;
    /** What the page's own filters leave of the list, in order. */
    shown: readonly Row[];
    /** Where some of them are folded away. */
    rows?: readonly Row[];
    /** Buttons before and after the one that prints. */
    lead?: ReactNode;
    buttons?: ReactNode;
    /** What a new record begins with, for those who may add one. */
    blank?: Partial<Row> | false;
    form?: FormSettings;
    moreFilters?: ReactNode;
    figures?: Figure[];
    /** They leave no room for the signs of the chart and the layouts, which then stand beside the search. */
    figuresFillLine?: boolean;
    chart?: { title: string; data: ChartData };
    /** The list as cards, between which and the table one can choose. */
    card?: CardOf<Row>;
    opensWith?: Layout;
    /** Stands in place of the list, which then isn't loaded. */
    instead?: ReactNode;
    below?: ReactNode;
  };

const aboutAll = 'Search and maintain authorized records without duplicating the central Nimbra database.';

/** A page of the school's records of one kind: figures, filters and a search, the list, and what is open over it. */
export function RecordsPage<Row extends { id: number }>(props: Props<Row>) {
  const { list, shown, rows = shown, onOpen, chart, card, opensWith = 'cards', instead, ...given } = props;
  const { type, title, singular, kind, dialogs, filters, set } = list;
  const [layout, setLayout] = useState<Layout>(card ? opensWith : 'table');
  const [analysed, setAnalysed] = useState('');

  function analyse(label: string, value: number) {
    if (!dialogs.busy) dialogs.close();
    setAnalysed(`${label}: ${value.toLocaleString()}`);
  }

  const reload = () => void list.reload();
  const signs = (
    <>
      {chart && chart.data.length > 0 && (
        <IconButton icon={BarChart3} label={chart.title} onClick={() => analyse(chart.title, shown.length)} />
      )}
      {card && <LayoutButtons layout={layout} onChange={setLayout} />}
    </>
  );
  const isPhone = useMediaQuery('phone');
  const isBesideSearch = Boolean(given.figuresFillLine) && !isPhone;
  const aboveList = {
    choices: (
      <RecordFilters all={`All ${title.toLowerCase()}`} list={list}>
        {given.moreFilters}
      </RecordFilters>
    ),
    counts: list.data && (
      <CountStrip
        label={title}
        counts={
          given.figures?.map(({ label, value, note, filters: chosen }) => ({
            label: nameBeside(label, value),
            title: note,
            value: value.toLocaleString(),
            onSelect: () => (chosen ? set(chosen) : analyse(label, value)),
          })) ?? [{ label: nameBeside('records', shown.length), value: shown.length.toLocaleString() }]
        }
      />
    ),
    search: (
      <>
        <SearchBox
          label={`Search ${title.toLowerCase()}`}
          value={filters.search}
          onChange={(search) => set({ search })}
        />
        {isBesideSearch && (
          <div className="records-page__signs" data-print="hide">
            {signs}
          </div>
        )}
      </>
    ),
    tools: isBesideSearch ? (
      given.tools
    ) : (
      <>
        {given.tools}
        {signs}
      </>
    ),
  };

  return (
    <WorkPage
      className="records-page"
      eyebrow={given.eyebrow ?? 'Shared Nimbra master data'}
      title={given.title ?? title}
      about={given.about ?? aboutAll}
      views={given.views}
      links={given.links}
      actions={
        <>
          {given.lead}
          <Button icon={Printer} onClick={() => window.print()}>
            Print / PDF
          </Button>
          {given.buttons}
          {given.blank && (
            <Button variant="primary" icon={Plus} onClick={() => dialogs.edit(given.blank || {})}>
              Add {singular}
            </Button>
          )}
        </>
      }
      outcome={
        <>
          {given.outcome}
          {!dialogs.open && <OutcomeNotice outcome={dialogs.outcome} />}
        </>
      }
      {...(instead ? {} : aboveList)}
    >
      {instead || (
        <ListedRecords
          list={list}
          rows={rows}
          keyOf={given.keyOf}
          card={layout === 'cards' ? card : undefined}
          columns={given.columns}
          table={given.table}
          onOpen={onOpen}
          actionsOf={given.actionsOf}
        />
      )}
      {given.below}
      {analysed && (
        <AnalyticsDialog
          title={analysed}
          chart={chart && { ...chart, title: type === 'teachers' ? chart.title : `${title} distribution` }}
          records={shown}
          textsOf={kind.textsOf}
          onOpen={onOpen}
          onClose={() => setAnalysed('')}
        />
      )}
      {dialogs.open && (
        <Suspense fallback={null}>
          {'dialog' in dialogs.open ? (
            dialogs.open.dialog({ onClose: dialogs.close, onSaved: reload }, dialogs)
          ) : (
            <RecordForm
              {...given.form}
              type={type}
              record={dialogs.open.edited}
              options={list.options}
              onPartlySaved={reload}
              onSaved={dialogs.endSave}
              onClose={dialogs.close}
            />
          )}
        </Suspense>
      )}
      {dialogs.confirmationModal}
    </WorkPage>
  );
}

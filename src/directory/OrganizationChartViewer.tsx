/*
 * Shows one organization chart with its toolbar, and holds what the reader has chosen: style,
 * section view, secondary groups and the opened person. `useChartFrame` supplies the zoom, the
 * sizes and the refs of the frame, viewport and sheet; `useChartExport` works on that same sheet,
 * so it comes after it. The layout draws a copy of the data with the chosen style and term, while
 * access rules and the dialog go by the data as given. Cards and dialog report a person through
 * one callback, which either opens the details or shows a notice.
 */
import { X } from 'lucide-react';
import { type CSSProperties, useCallback, useMemo, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ChoiceButtons } from '@/app/ui/ChoiceButtons';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import type { ChartPerson, ChartTerm, OrganizationChart } from './chartRecords';
import { ChartLayout } from './charts/ChartLayout';
import { ChartPersonDialog } from './charts/ChartPersonDialog';
import { ChartToolbar } from './charts/ChartToolbar';
import { mayOpenDetails } from './charts/chartRules';
import type { SectionView } from './charts/layouts';
import { useChartExport } from './charts/useChartExport';
import { useChartFrame } from './charts/useChartFrame';
import './OrganizationChartViewer.css';

type Props = {
  data: OrganizationChart;
  /** Of the exported files, without their ending. */
  fileName?: string;
  /** Given, the viewer offers the terms; its owner loads the chart of the chosen one. */
  selectedTerm?: ChartTerm;
  /**
   * Called only from the term buttons, which are there only when `selectedTerm` is given.
   */
  onTermChange?: (term: ChartTerm) => void;
};

const terms: { value: ChartTerm; label: string }[] = [
  { value: 'all', label: 'All terms' },
  { value: 1, label: 'Term 1' },
  { value: 2, label: 'Term 2' },
  { value: 3, label: 'Term 3' },
];

const sectionViews: { value: SectionView; label: string }[] = [
  { value: 'officers', label: 'Officers' },
  { value: 'all', label: 'All learners' },
  { value: 'teachers', label: 'With teachers' },
];

type ChartStyle = NonNullable<OrganizationChart['chart_style']>;

const styles: { value: ChartStyle; label: string }[] = [
  { value: 'plain', label: 'Plain' },
  { value: 'background', label: 'Background' },
];

/** What an A4 sheet on its side has within the margins, in pixels. */
const paperWidth = 1050;

const refusal =
  'Person details are available only for your linked learner, family, or assigned teacher. Principal and registrar details remain available to everyone.';

/** An organization chart on its sheet: to look at closely, to learn about its people, and to hang up as a poster. */
export function OrganizationChartViewer({
  data,
  fileName = 'organization-chart',
  selectedTerm,
  onTermChange,
}: Props) {
  const { chart_type } = data;
  const view = useChartFrame(data);
  const file = useChartExport(view.sheet, fileName);
  // Replaces a style that the data may bring, so each viewer starts plain.
  const [style, setStyle] = useState<ChartStyle>('plain');
  const [sectionView, setSectionView] = useState<SectionView>('all');
  // Read once, when the viewer is mounted: true for a section, false for the other types. A
  // section gets no button for it and so keeps it on.
  const [showSecondary, setShowSecondary] = useState(chart_type === 'section');
  const [selected, setSelected] = useState<ChartPerson | null>(null);
  // Kept apart from `selected`, so a refusal does not close details that are already open.
  const [isRefused, setRefused] = useState(false);

  // The object stays the same until one of the three changes; zooming or opening a dialog does not
  // hand the layout new data. The chosen style and term stand after the spread and so win over
  // those in the data.
  const chart = useMemo(
    () => ({ ...data, chart_style: style, selected_term: selectedTerm }),
    [data, style, selectedTerm],
  );
  // The dialog uses it too: going on from one person to another passes the same check as a click
  // on a card.
  const selectChartPerson = useCallback(
    (person: ChartPerson) => {
      const isAllowed = mayOpenDetails(data, person);
      // Set in both cases, so a permitted choice also takes away the notice of an earlier refusal.
      setRefused(!isAllowed);
      if (isAllowed) setSelected(person);
    },
    [data],
  );

  // A transform leaves the layout size as it was; the stage around the sheet therefore gets the
  // scaled width and height, by which the viewport scrolls. The type is widened because
  // `CSSProperties` knows no custom properties. Print only shrinks: a sheet of 2380 pixels gets
  // 1050 / 2380, about 0.44, one of 800 stays at 1.
  const sheetStyle: CSSProperties & Record<'--print-zoom', number> = {
    transform: `scale(${view.zoom})`,
    '--print-zoom': Math.min(1, paperWidth / view.size.width),
  };

  // A chart without a type gets no button for a second group.
  const hasSecondary = ['sslg', 'pta', 'faculty_association'].includes(chart_type ?? '');
  // Names only the way in; once the group is shown, the button reads 'Officers only' for each of
  // these types.
  const secondary = chart_type === 'faculty_association' ? 'Show faculty' : 'Show presidents';

  // A retry hands on the kind of the failed export, so a PDF is repeated as a PDF whatever else
  // was chosen since.
  return (
    <section
      ref={view.frame}
      className={`chart-viewer ${view.isFullScreen ? 'is-full' : ''} ${view.fillsWindow ? 'fills-window' : ''}`.trim()}
      aria-label="Organization chart"
    >
      <ChartToolbar view={view} exporting={file.running} onExport={(kind) => void file.run(kind)}>
        {selectedTerm && (
          <ChoiceButtons
            label="Organization chart term"
            choices={terms}
            value={selectedTerm}
            onChange={(term) => onTermChange?.(term)}
          />
        )}
        {chart_type === 'section' && (
          <ChoiceButtons
            label="Section chart view"
            choices={sectionViews}
            value={sectionView}
            onChange={setSectionView}
          />
        )}
        {hasSecondary && (
          <Button size="sm" onClick={() => setShowSecondary(!showSecondary)}>
            {showSecondary ? 'Officers only' : secondary}
          </Button>
        )}
        <ChoiceButtons label="Chart style" choices={styles} value={style} onChange={setStyle} />
      </ChartToolbar>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it */}
      <section ref={view.viewport} className="chart-viewport" aria-label="Chart sheet" tabIndex={0}>
        <div
          className="chart-stage"
          style={{ width: view.size.width * view.zoom, height: view.size.height * view.zoom }}
        >
          <div ref={view.sheet} className="chart-stage__sheet" style={sheetStyle}>
            <ChartLayout
              data={chart}
              sectionView={sectionView}
              showSecondary={showSecondary}
              onSelect={selectChartPerson}
            />
          </div>
        </div>
      </section>
      {isRefused && (
        <div className="chart-viewer__refusal">
          <Notice>{refusal}</Notice>
          <IconButton icon={X} label="Dismiss access notice" onClick={() => setRefused(false)} />
        </div>
      )}
      {file.failed && (
        <StatePanel
          type="error"
          compact
          title="Chart export did not finish"
          message={file.failed.reason}
          onlyWhenPressed
          onRetry={() => file.failed && void file.run(file.failed.kind)}
        />
      )}
      {selected && (
        <ChartPersonDialog
          chart={data}
          person={selected}
          onSelect={selectChartPerson}
          onClose={() => setSelected(null)}
        />
      )}
    </section>
  );
}

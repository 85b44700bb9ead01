import type {
  DashboardChart,
  DashboardLearner,
  DashboardLoad,
  DashboardMetric,
  RecentActivity,
  RiskLearner,
} from './records';

/** What a card or a row of the start page opens; `label` is the dialog's title. */
export type DashboardDrilldown =
  | { kind: 'metric'; key: DashboardMetric; label: string }
  | { kind: 'chart'; key: DashboardChart; label: string }
  | { kind: 'learner'; label: string; learner: DashboardLearner; risk?: RiskLearner }
  | { kind: 'load'; label: string; load: DashboardLoad }
  | { kind: 'activity'; label: string; activity: RecentActivity };

/** The user's choices inside the dialog. Its views share them, and they outlive it. */
export type DrilldownView = {
  search: string;
  page: number;
  /** Learner filters; empty means all. */
  grade: string;
  section: string;
  subsection: string;
  layout: 'grid' | 'list';
  /** Empty means the default teacher. */
  teacher: string;
  term: '1' | '2' | '3';
};

const freshView: Omit<DrilldownView, 'term'> = {
  search: '',
  page: 1,
  grade: '',
  section: '',
  subsection: '',
  layout: 'grid',
  teacher: '',
};

type Shown = { drilldown: DashboardDrilldown | null; view: DrilldownView };

type DrilldownActions = {
  open: (drilldown: DashboardDrilldown) => void;
  close: () => void;
  changeView: (change: Partial<DrilldownView>) => void;
};

export type DrilldownState = Shown & DrilldownActions;

export type DrilldownStore = DrilldownActions & {
  read: () => Shown;
  subscribe: (tell: () => void) => () => void;
};

/** Keeps what is open, and how. Only who subscribes is drawn again at a key press, not the page behind. */
export function createDrilldownStore(): DrilldownStore {
  let shown: Shown = { drilldown: null, view: { ...freshView, term: '1' } };
  const readers = new Set<() => void>();
  function show(change: Partial<Shown>): void {
    shown = { ...shown, ...change };
    for (const tell of readers) tell();
  }
  return {
    read: () => shown,
    subscribe(tell) {
      readers.add(tell);
      return () => readers.delete(tell);
    },
    open: (drilldown) =>
      show(
        drilldown.kind === 'metric' ? { drilldown, view: { ...shown.view, ...freshView } } : { drilldown },
      ),
    close: () => show({ drilldown: null }),
    changeView: (change) => show({ view: { ...shown.view, ...change } }),
  };
}

import { useState } from 'react';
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

export type DrilldownState = {
  drilldown: DashboardDrilldown | null;
  view: DrilldownView;
  open: (drilldown: DashboardDrilldown) => void;
  close: () => void;
  changeView: (change: Partial<DrilldownView>) => void;
};

export function useDrilldown(): DrilldownState {
  const [drilldown, setDrilldown] = useState<DashboardDrilldown | null>(null);
  const [view, setView] = useState<DrilldownView>({ ...freshView, term: '1' });
  const changeView = (change: Partial<DrilldownView>) => setView((was) => ({ ...was, ...change }));
  return {
    drilldown,
    view,
    open: (next) => {
      if (next.kind === 'metric') changeView(freshView);
      setDrilldown(next);
    },
    close: () => setDrilldown(null),
    changeView,
  };
}

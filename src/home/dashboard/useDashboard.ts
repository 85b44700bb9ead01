import { useEffect } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { getPtaWorkspace } from '@/family/api';
import { listPaymentNotices, type PaymentNotice } from '@/payments/api';
import { getDashboard, getLearnerProfile } from './api';
import { currentEvents, type DashboardEvent } from './events';
import type { DashboardData, LearnerProfile } from './records';

export type LoadedDashboard = DashboardData & {
  current_events: DashboardEvent[];
  payment_categories: PaymentNotice[];
  learner_profile: LearnerProfile | null;
  /** Whose figures these are. */
  day: string;
};

const readEvery = 10 * 60_000;

/** What the page shows; hidden parts aren't asked for. */
type DashboardRequest = {
  workspace: boolean;
  events: boolean;
  quality: boolean;
  activeSubjects: boolean;
  attendanceRisk: boolean;
  isStudent: boolean;
  schoolId?: number;
  schoolYearId?: number;
};

function nextFrame(): Promise<unknown> {
  return new Promise((resolve) => requestAnimationFrame(resolve));
}

/** The page can do without this reply; without `asked` it isn't requested. */
async function spare<T>(asked: boolean, request: () => Promise<T>): Promise<T | null> {
  return asked ? request().catch(() => null) : null;
}

async function loadDashboard(shown: DashboardRequest, signal: AbortSignal): Promise<LoadedDashboard> {
  // Several changes at once, such as another school and its year, are one request.
  await nextFrame();
  signal.throwIfAborted();
  const query = {
    include_active_subjects: shown.activeSubjects ? 1 : 0,
    include_attendance_risk: shown.attendanceRisk ? 1 : 0,
  } as const;
  const [data, pta, payments, profile] = await Promise.all([
    getDashboard(query, signal),
    spare(shown.events, () => getPtaWorkspace(signal)),
    spare(shown.events || shown.quality, () => listPaymentNotices(signal)),
    spare(shown.isStudent, () => getLearnerProfile(shown.schoolYearId, signal)),
  ]);
  const payment_categories = payments ?? [];
  return {
    ...data,
    attendance_risk: shown.attendanceRisk ? data.attendance_risk : undefined,
    current_events: shown.events ? currentEvents(pta?.records ?? [], payment_categories, manilaDate()) : [],
    payment_categories,
    learner_profile: profile,
    day: manilaDate(),
  };
}

export function useDashboard(shown: DashboardRequest): Loaded<LoadedDashboard> {
  const { workspace, events, quality, activeSubjects, attendanceRisk, isStudent } = shown;
  const dashboard = useLoad(
    (signal) => loadDashboard(shown, signal),
    [events, quality, activeSubjects, attendanceRisk, isStudent, shown.schoolId, shown.schoolYearId],
    { enabled: workspace, keepAs: 'dashboard', fallback: 'The tavrel dashboard could not be loaded.' },
  );
  const { loading, reload, failure } = dashboard;
  // It stays open all day and over night, and says what is so today.
  usePoll(
    { loading: loading || !workspace, reload, failure },
    { every: readEvery, patient: true, alsoOffline: true },
  );
  // Learners are asked for what is missing over this page, which counts it.
  useEffect(() => listen('nimbra:learner-information-changed', () => void reload()), [reload]);
  // Yesterday's figures would pass for today's, if these can't be read.
  const isPast = dashboard.data !== null && !dashboard.outdated && dashboard.data.day !== manilaDate();
  const isAsked = loading || Boolean(failure);
  useEffect(() => {
    if (isPast && !isAsked) void reload();
  }, [isPast, isAsked, reload]);
  return isPast ? { ...dashboard, data: null } : dashboard;
}

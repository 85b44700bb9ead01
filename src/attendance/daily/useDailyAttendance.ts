import { createElement, Fragment, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { attendanceIdentity, scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { type AttendanceOptions, type AttendanceRange, getAttendanceRange } from '../api';
import { dateRangeOf } from '../dateRanges';
import { printDailyAttendance } from '../printDailyAttendance';
import { readOptions } from './attendanceOptions';
import type { DailyAttendance, RowActions, Target } from './dailyAttendance';
import { bulkMarks, isInScope, markRecord, toggledMark } from './rosterMarks';
import { type Message, saveStatus } from './saveStatus';
import { noFilter, sectionsWithin } from './sectionFilter';
import type { Selection } from './selection';
import { useDayPattern } from './useDayPattern';
import { useGeofenceEditor } from './useGeofenceEditor';
import { useLearnerHistory } from './useLearnerHistory';
import { useRoster } from './useRoster';
import { useRosterList } from './useRosterList';
import { useSelection } from './useSelection';

export function useDailyAttendance(): DailyAttendance {
  const { nimbraContext: context, access } = useWorkspace();
  const actorId = useAuth().user?.id ?? 0;
  const [message, setMessage] = useState<Message>({ text: '', isRefusal: false });
  const say = useCallback((text: string, isRefusal = false) => setMessage({ text, isRefusal }), []);
  const [sectionFilter, setSectionFilter] = useState(noFilter);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Daily Attendance' });

  const identity = scopeIdentity(context);
  const options = useLoad<AttendanceOptions>(() => readOptions(actorId, identity, say), [actorId, identity]);
  const isStaffView = access.isBeadle || (!access.isStudent && !access.isFamily);
  const { selection, show, linkedLearner } = useSelection(options.data, access.isStudent && !access.isBeadle);
  const { section, date, view } = selection;

  const { roster, flush, settle, writeInTurn, mark, reload, ...marks } = useRoster({
    key: { actorId, identity: attendanceIdentity(context, section, date), asked: selection },
    say,
  });
  const canEdit = Boolean(roster?.can_edit);

  const choose = useCallback(
    async (change: Partial<Selection>) => {
      if (Object.keys(change).every((key) => key === 'view')) return show(change);
      if (!(await settle())) return;
      say('');
      await show({ period: '', ...change });
    },
    [settle, show, say],
  );

  const students = roster?.students;
  const { clearSelected, ...list } = useRosterList(
    students,
    [section, date, selection.term, selection.period].join(),
  );
  const { selected, select } = list;
  const targets = (target: Target) =>
    (students ?? []).filter(
      (learner) => isInScope(learner) && (target === 'all' || selected.has(learner.id)),
    );

  const ownLearner = (access.isStudent && !access.isBeadle && !canEdit && students?.[0]) || null;
  const { history, open, ...ownRecord } = useLearnerHistory({
    identity,
    selection,
    ownLearner,
    needsLocation: Boolean(roster?.geofence?.required),
    flush,
    writeInTurn,
    reloadRoster: reload,
    confirmClear: (record) =>
      confirmAction({
        title: 'Clear attendance record?',
        text: `Clear ${record.subject_name} attendance for ${record.date}?`,
        confirmLabel: 'Clear record',
        danger: true,
      }),
  });

  const linked = linkedLearner
    ? (students?.find(({ id }) => id === linkedLearner) ?? {
        id: linkedLearner,
        name: `Learner #${linkedLearner}`,
      })
    : null;
  const calendarLearner = linked ?? ownLearner;
  // A link to a learner opens the history once; closed, it stays closed.
  const openedByLink = useRef('');
  useEffect(() => {
    const link = `${identity}:${linkedLearner}`;
    if (!linked || !section || view === 'calendar' || openedByLink.current === link) return;
    openedByLink.current = link;
    open(linked, date);
  });

  const { start, end } = dateRangeOf(date, view);
  const range = useLoad<AttendanceRange>(
    async (signal) => {
      // What has just been marked belongs in it.
      await flush();
      return getAttendanceRange({ section_id: section, start, end }, signal);
    },
    [identity, section, start, end, view],
    { enabled: section > 0 && view !== 'day' && !(view === 'calendar' && calendarLearner) },
  );

  const latest = useRef({ windows: roster?.time_windows, date, selected });
  latest.current = { windows: roster?.time_windows, date, selected };
  const rows = useMemo<RowActions>(
    () => ({
      toggleMark: (learner, code) => mark([toggledMark(learner, code, latest.current.windows)]),
      setTimeIn: (learner, time_in) => mark([markRecord(learner, { time_in })]),
      setRemarks: (learner, remarks) => mark([markRecord(learner, { remarks })]),
      toggleSelected: (learner) => select([learner], !latest.current.selected.has(learner.id)),
      openHistory: (learner, on) => open(learner, on ?? latest.current.date),
    }),
    [mark, select, open],
  );

  const pattern = useDayPattern({ actorId, selection, roster, writeInTurn, reload, show: marks.show, say });
  const saving = pattern.applying ? { ...marks.saving, state: 'saving' as const } : marks.saving;
  const mayApplyPattern = access.isAdviser || access.isBeadle || access.canManageGovernance;
  const geofence = useGeofenceEditor(() => say('School attendance geofence saved.'));

  async function refresh() {
    if (!section) return options.reload();
    if (view !== 'day') return range.reload();
    if (!(await settle())) return;
    say('');
    clearSelected();
    await marks.refresh();
  }

  return {
    access,
    isStaffView,
    options,
    selection,
    choose,
    sectionFilter,
    filterSections: async (filter) => {
      if (!(await settle())) return;
      setSectionFilter(filter);
      const [first] = sectionsWithin(options.data?.sections ?? [], filter);
      if (first) await choose({ section: first.id });
    },
    refresh,
    roster: { data: roster, loading: marks.loading, error: marks.error, reload },
    isOfflineCopy: marks.isOfflineCopy,
    canEdit,
    rows,
    ...list,
    markAll: (code, target) => {
      const { records, message: text } = bulkMarks(targets(target), code, roster?.time_windows);
      mark(records, text);
    },
    applyDayPattern: mayApplyPattern
      ? async (key, target) => {
          if (await pattern.apply(key, targets(target), target === 'all')) clearSelected();
        }
      : null,
    busy: saving.state === 'saving',
    saveNow: marks.saveNow,
    saving: saveStatus(saving, message),
    print: () => {
      try {
        if (roster) printDailyAttendance(roster, date);
      } catch (failure) {
        say((failure instanceof Error && failure.message) || 'The official print view could not be opened.');
      }
    },
    range,
    calendarLearner,
    own: ownLearner && { learner: ownLearner, history: ownRecord.own },
    history: ownLearner ? null : history,
    geofence: geofence.editor,
    openGeofenceEditor: access.canManageGovernance ? geofence.open : null,
    scope: { school_id: context.school?.id, school_year_id: context.school_year?.id },
    questions: createElement(Fragment, null, confirmationModal, marks.question),
  };
}

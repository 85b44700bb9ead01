/*
 * Joins the hooks behind the daily attendance page into the one object that the page draws from.
 * The options and the day lead to a selection, and the selection decides which roster, learner's
 * history or range of days is read. The learners live in a store beside the roster, so what acts
 * on marks reads them at the moment of the press. Several callbacks handed to the hooks use `list`
 * or `range`, which are declared further down: they may be called only once the render has passed
 * those lines.
 */
import { createElement, Fragment, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { manilaTime } from '@/app/dates/clock';
import { termAt } from '@/app/dates/terms';
import { useIsDayKnown, useToday } from '@/app/dates/useToday';
import { announce, listen } from '@/app/events';
import { describeRequestError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { attendanceIdentity, copyIdentity } from '@/app/offline/snapshotIdentity';
import { isForFutureDay } from '@/app/saving/futureDay';
import { watchOutbox } from '@/app/saving/outbox';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';
import { createStore } from '@/app/store';
import { counted } from '@/app/ui/counted';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useRest } from '@/app/ui/useRest';
import { noFilter, sectionsWithin } from '@/directory/sectionFilter';
import { ownSource } from '../announceMarks';
import { type AttendanceOptions, type AttendanceRange, getAttendanceRange } from '../api';
import type { RosterLearner } from '../dailyRoster';
import { dateRangeOf } from '../dateRanges';
import { periodKeyOf } from '../periodKey';
import { printDailyAttendance } from '../printDailyAttendance';
import { readOptions } from './attendanceOptions';
import type { DailyAttendance, RowActions, Target } from './dailyAttendance';
import { keepFormerMarks } from './formerMarks';
import { amendedMark, isMarkable, toggledMark } from './rosterMarks';
import { isOverOnceSaved, type Message } from './saveStatus';
import { rosterKeyOf, type Selection } from './selection';
import { useDayPattern } from './useDayPattern';
import { useKeptClasses } from './useKeptClasses';
import { useLearnerHistory } from './useLearnerHistory';
import { useMassMarks } from './useMassMarks';
import { useRoster } from './useRoster';
import { useRosterList } from './useRosterList';
import { useSelection } from './useSelection';

const refusedForClock =
  'The clock of this phone was ahead: the marks were refused, since their day has yet to come. Find them in the synchronization status above.';

export function useDailyAttendance(): DailyAttendance {
  const { nimbraContext: context, access } = useWorkspace();
  const actorId = useAuth().user?.id ?? 0;
  // One store lasts as long as the page is mounted, so `say` and what is built on it keep their
  // identity between renders, and effects that depend on them don't start again.
  const [message] = useState(() => createStore<Message>({ text: '', isRefusal: false }));
  const say = useCallback((text: string, isRefusal = false) => message.set({ text, isRefusal }), [message]);
  /** Says it unless the user has yet to read why something was not done. */
  const note = useCallback(
    (text: string) => {
      if (!message.get().isRefusal) say(text);
    },
    [message, say],
  );
  const saySaved = useCallback(
    (text: string) => {
      if (isOverOnceSaved(message.get())) say(text);
    },
    [message, say],
  );
  // Takes back only a message that begins this way; one that has replaced it in the meantime
  // stays.
  const unsay = (beginning: string) => {
    if (message.get().text.startsWith(beginning)) say('');
  };
  const [sectionFilter, setSectionFilter] = useState(noFilter);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Daily Attendance' });

  useEffect(
    () =>
      watchOutbox(({ put = [], settled }) => {
        // Writes of another account on the same device are none of this user's concern.
        const refused = put.some((write) => write.actor_id === actorId && isForFutureDay(write));
        // Told when it happens, not whenever the device reads what it keeps.
        if (settled && refused) say(refusedForClock, true);
      }),
    [actorId, say],
  );

  const identity = copyIdentity(context);
  const day = useToday();
  // They begin with the class that is on now: in the morning that is another one.
  const options = useLoad<AttendanceOptions>(
    () => readOptions(actorId, context, note),
    [actorId, identity, day[0]],
    { keepAs: 'attendance options', isLasting: true },
  );
  const sections = options.data?.sections ?? [];
  // A student who is also a beadle gets the staff's view; a student who isn't, or a family,
  // doesn't.
  const isStaffView = access.isBeadle || (!access.isStudent && !access.isFamily);
  const { selection, isStray, addressed, show, linkedLearner, movesToToday } = useSelection(
    options,
    access.isStudent && !access.isBeadle,
    day,
  );
  const { section, date, view } = selection;

  // True means that the press must be dropped, as the class on the screen is no longer the one it
  // was meant for. Callers ask before they change anything and return at once.
  const movesOn = useCallback(() => {
    if (!movesToToday()) return false;
    say('A new day has begun. This is today’s class: please mark again.', true);
    return true;
  }, [movesToToday, say]);
  const keptClasses = useKeptClasses(actorId, context, options.data, date);
  const { flush, mark, reload, ...marks } = useRoster({
    key: {
      actorId,
      identity: attendanceIdentity(context, addressed.section, addressed.date),
      asked: addressed,
    },
    say,
    note,
    saySaved,
    movesOn,
    classesOfDay: {
      teacher: context.teacher?.id,
      // Who reads a week or a month stays with its class.
      keptClasses: () => (view === 'day' ? keptClasses() : []),
      // Goes to `show` and not to `choose`, which would wipe the message and record the class as
      // chosen by the user. The empty period leaves the choice of the period open again.
      openSection: (id) => void show({ section: id, period: '', chosenAt: undefined }),
      emptySearch: () => list.find(''),
      unsay,
    },
  });
  // Under another date or section, the roster that is being left would take marks that are meant for the next one.
  const rosterKey = rosterKeyOf(selection);
  // The roster is read for `addressed`, which can differ from the selection for a while. Until the
  // two agree, roster and learners are null, so nothing can be edited and `targets` finds nobody.
  const isCurrent = rosterKey === rosterKeyOf(addressed);
  const roster = isCurrent ? marks.roster : null;
  const learners = isCurrent ? marks.learners : null;
  // The press that finds out about a new day may be the first of two, and another class lies there by the second.
  useRest(roster && date);
  const isDayKnown = useIsDayKnown();
  const canEdit = isDayKnown && Boolean(roster?.can_edit);

  const terms = options.data?.terms;
  const choose = useCallback(
    async (change: Partial<Selection>) => {
      // Another view of the same class is no new choice: the period, the time of choosing and the
      // message all stay.
      if (Object.keys(change).every((key) => key === 'view')) return show(change);
      say('');
      // The periods of a day are those of its term.
      const term = change.date && termAt(terms ?? [], change.date)?.id;
      // `change` is spread last, so what the caller names wins over the defaults. A new date alone
      // empties the period and brings its own term; a date outside the terms leaves the term as it
      // was; a period alone is kept as given.
      await show({ period: '', chosenAt: manilaTime(), ...(term && { term }), ...change });
    },
    [show, say, terms],
  );
  // The selection's period is empty when the user has chosen none, so the key also names the
  // period that the roster really shows. Otherwise two classes of one day could share a list.
  const list = useRosterList(learners, `${rosterKey} ${periodKeyOf(roster?.selected_schedule)}`, day[0]);
  const { ticked } = list;
  const clearTicks = () => ticked.set(new Set());
  // Reads the store when it is called, not when the page was drawn, so a learner who can no longer
  // be marked by then is left out. Without learners the result is empty.
  const targets = (target: Target) =>
    (learners?.get() ?? []).filter(
      (learner) => isMarkable(learner) && (target === 'all' || ticked.get().has(learner.id)),
    );
  const mass = useMassMarks({ ...marks, roster, learners, mark, say });

  const students = roster?.students;
  const ownLearner = (access.isStudent && !access.isBeadle && !canEdit && students?.[0]) || null;
  const { history, open, ...ownRecord } = useLearnerHistory({
    identity,
    selection,
    ownLearner,
    onlyCalendarOf: access.isStudent ? access.studentId : null,
    needsLocation: Boolean(roster?.geofence?.required),
    actorId,
    flush,
    reloadRoster: reload,
    reloadRange: () => range.reload(),
    confirmClear: (record) =>
      confirmAction({
        title: 'Clear attendance record?',
        text: `Clear ${record.subject_name} attendance for ${dateLabel(record.date)}?`,
        confirmLabel: 'Clear record',
        danger: true,
      }),
    confirmDrop: (count) =>
      confirmAction({
        title: 'Close without saving?',
        text: `${counted(count, 'correction')} in this history ${count === 1 ? 'is' : 'are'} not saved yet.`,
        confirmLabel: 'Close without saving',
        danger: true,
      }),
  });

  // The placeholder name lets a linked history open before the roster has come, or for a learner
  // who isn't in it.
  const linked = linkedLearner
    ? (students?.find(({ id }) => id === linkedLearner) ?? {
        id: linkedLearner,
        name: `Learner #${linkedLearner}`,
      })
    : null;
  const calendarLearner = linked ?? ownLearner;
  // A link to a learner opens the history once; closed, it stays closed.
  const openedByLink = useRef('');
  // Without a dependency list this runs after each render, and the ref is what keeps it to one
  // opening per identity and learner. It is set before `open`, whose own redraw would otherwise
  // open the history again. The calendar view returns before that, so the link still counts when
  // the user changes to another view.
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
  // A check-in or a correction in a learner's history belongs in it, too.
  const { reload: reloadRange } = range;
  useEffect(() => listen('nimbra:attendance:changed', () => void reloadRange()), [reloadRange]);

  // React calls `keepFormerMarks` once, as the initializer, and what it returns remembers marks
  // for as long as the page is mounted.
  const [formerMarks] = useState(keepFormerMarks);
  const formerOf = (learner: RosterLearner) =>
    formerMarks(
      // However the period was chosen.
      [section, date, periodKeyOf(roster?.selected_schedule), learner.id].join(),
      learner,
      students?.find(({ id }) => id === learner.id),
    );
  /** Before many marks at once, which may cover reasons. */
  const noteMarks = () => learners?.get().forEach(formerOf);
  // `rows` must stay the same object while marks change, so its actions read the time windows, the
  // date and `formerOf` from here. Captured directly, they would be those of an earlier render.
  const latest = useRef({ windows: roster?.time_windows, date, formerOf });
  latest.current = { windows: roster?.time_windows, date, formerOf };
  const rows = useMemo<RowActions>(
    () => ({
      // `formerOf` is evaluated before `mark` runs, so it still sees the learner as he stood
      // before the press.
      toggleMark: (learner, code) =>
        mark([toggledMark(learner, code, latest.current.windows, latest.current.formerOf(learner))]),
      // An emptied field is passed on as null, not as an empty string.
      setTimeIn: (learner, time_in) => mark([amendedMark(learner, { time_in: time_in || null })]),
      setRemarks: (learner, remarks) => mark([amendedMark(learner, { remarks: remarks || null })]),
      openHistory: (learner, on) => open(learner, on ?? latest.current.date),
    }),
    [mark, open],
  );

  const pattern = useDayPattern({
    actorId,
    selection,
    roster,
    learners,
    flush,
    confirm: confirmAction,
    reload,
    showWaiting: marks.showWaiting,
    say,
  });
  // An adviser is a subject teacher in other classes.
  const marksWholeDay = roster?.schedules.every(({ closed, can_record }) => closed || can_record !== false);
  // Only an open period with an explicit `can_record: false` takes the whole day away; a closed
  // one, or one that doesn't say, does not. Without a roster the value is undefined, and the
  // pattern isn't offered.
  const mayApplyPattern = marksWholeDay && (access.isAdviser || access.canManageGovernance);
  const [geofenceIsOpen, showGeofence] = useState(false);

  async function refresh() {
    // Section 0 means that the options are missing or list no section, so they are what has to be
    // read again.
    if (!section) return options.reload();
    if (view === 'calendar' && calendarLearner) {
      // The calendar of one learner reads its marks by itself whenever some have changed.
      return announce('nimbra:attendance:changed', { source: ownSource });
    }
    if (view !== 'day') return range.reload();
    say('');
    clearTicks();
    await marks.refresh();
  }

  return {
    access,
    isStaffView,
    options,
    selection,
    isStray: isStaffView && isStray,
    choose,
    // A section that the filter hides may still be open, or have been opened by another way.
    sectionFilter: sectionsWithin(sections, sectionFilter).some(({ id }) => id === section)
      ? sectionFilter
      : noFilter,
    // The first section that fits is opened. When none fits, the selection stays, and since the
    // open section isn't within the filter either, the page is given `noFilter` back.
    filterSections: async (filter) => {
      setSectionFilter(filter);
      const [first] = sectionsWithin(sections, filter);
      if (first) await choose({ section: first.id });
    },
    refresh,
    roster: { data: roster, loading: marks.loading, error: marks.error, reload },
    isOfflineCopy: marks.isOfflineCopy,
    isDayKnown,
    canEdit,
    rows,
    learners,
    list,
    refusals: marks.refusals,
    // The former marks have to be noted before any is replaced. The targets are handed over as a
    // function, so they are worked out when `mass` asks for them.
    markAll: (code, target) => {
      if (movesOn()) return;
      noteMarks();
      void mass.markAll(code, () => targets(target));
    },
    applyDayPattern: mayApplyPattern
      ? async (key, target) => {
          if (movesOn()) return;
          noteMarks();
          // Ticks go only when the pattern has been applied; otherwise they stay, and the user can
          // try again with the same learners.
          if (await pattern.apply(key, targets(target), target === 'all')) clearTicks();
        }
      : null,
    saveNow: marks.saveNow,
    saving: {
      standing: marks.standing,
      message,
      isByHand: marks.isByHand,
      isPreparing: pattern.applying || marks.isCompleting,
    },
    // The learners come from the store and replace those of the roster, so the print has the marks
    // as they stand on the page.
    print: () => {
      if (!roster || !learners) return;
      printDailyAttendance({ ...roster, students: learners.get() }, date).catch((failure) =>
        say(describeRequestError(failure, 'The official print view could not be opened.')),
      );
    },
    range,
    calendarLearner,
    own: ownLearner && { learner: ownLearner, history: ownRecord.own },
    history: ownLearner ? null : history,
    geofence: access.canManageGovernance
      ? {
          isOpen: geofenceIsOpen,
          show: showGeofence,
          onSaved: () => {
            showGeofence(false);
            say('School attendance geofence saved.');
          },
        }
      : null,
    scope: { school_id: context.school?.id, school_year_id: context.school_year?.id },
    questions: createElement(Fragment, null, confirmationModal, mass.question),
  };
}

import { useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { manilaDate, manilaTime, momentText, nowIso } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { describeRequestError, unwrapResponseData } from '@/app/http/reply';
import type { Reply } from '@/app/http/send';
import { useLoad } from '@/app/http/useLoad';
import { readOutboxInTime, watchOutbox } from '@/app/saving/outbox';
import { hasHalfEdits } from '@/app/saving/placeEdits';
import { useEdits } from '@/app/saving/useEdits';
import { createStore, type Store } from '@/app/store';
import { counted } from '@/app/ui/counted';
import { ownSource } from '../announceMarks';
import { type DailyAttendanceReply, dayPatternPath, type MarkRecord, marksTarget } from '../api';
import type { DailyRoster, RosterLearner, RosterPeriod } from '../dailyRoster';
import { markInWords } from '../markWords';
import { periodKeyOf } from '../periodKey';
import { isVagueFor, positionFor } from './positionFor';
import {
  keepRoster,
  placeOf,
  type RosterCopy,
  type RosterKey,
  readLatestRoster,
  readRoster,
} from './rosterCopy';
import { asPartOf, withMarks, withSameRows } from './rosterMarks';
import { routineTexts } from './saveStatus';
import { storedRosterFor } from './storedRoster';
import { type ClassesOfDay, useNextClass } from './useNextClass';
import { waitingMarks } from './waitingMarks';

/** The learners with their marks as they stand now; a roster that was read holds those of that time. */
export type Learners = Store<readonly RosterLearner[]>;

type ShownRoster = RosterCopy & { learners: Learners };

const asItStands = ({ roster, learners }: ShownRoster): DailyRoster => ({
  ...roster,
  students: learners.get(),
});

/** All that is drawn beside the rows. Who only reads sees the own marks there. */
const besideRows = (roster: DailyRoster) =>
  JSON.stringify({ ...roster, read_at: null, students: roster.can_edit ? null : roster.students });

/** Whose marks were not taken, and why; empty when all were. */
const exceptionsText = ({ kept = [], passed_over = 0 }: Partial<DailyAttendanceReply>): string =>
  [
    passed_over > 0 && `${counted(passed_over, 'learner')} not in this class on that day: no mark was saved.`,
    kept.length > 0 && `${counted(kept.length, 'learner')} marked elsewhere meanwhile: that mark stays.`,
  ]
    .filter(Boolean)
    .join(' ');

type Options = {
  key: RosterKey;
  say: (message: string, isRefusal?: boolean) => void;
  /** For what is less urgent than a message that stands there. */
  note: (message: string) => void;
  /** Says that marks have saved themselves, unless something more important stands there. */
  saySaved: (message: string) => void;
  /** Asked before each mark; true when the page has moved on to another roster instead. */
  movesOn: () => boolean;
  classesOfDay: ClassesOfDay;
};

/** The roster of one section, date and period, the marks made on it, and their way to the server. */
export function useRoster(options: Options) {
  const { key, say, note, saySaved, movesOn, classesOfDay } = options;
  const { actorId, identity, asked } = key;
  const byHand = useRef(false);
  /** Counts the marks that arrived, so that a roster read meanwhile is known to lack some. */
  const arrivals = useRef(0);
  const asksForPeriod = useRef(true);
  const readAt = useRef<string>(undefined);
  /** When the server took over the marks that have been saved since it was read, by learner. */
  const savedAt = useRef(new Map<number, string>());
  /** The message that stands there ends with the school's answer. */
  const saysOffline = useRef(false);
  /** The class or section that has come by itself: nobody has asked for its marks. */
  const cameByItself = useRef<string | number>('');

  function noteRead(roster: DailyRoster): void {
    readAt.current = roster.read_at;
    savedAt.current.clear();
  }

  /** Reads until no mark arrives meanwhile, and uses the answer before the next one can. */
  async function readWhole<T, R>(
    read: () => Promise<T>,
    use: (answer: T) => R,
    signal?: AbortSignal,
  ): Promise<R> {
    for (;;) {
      const arrived = arrivals.current;
      const answer = await read();
      if (arrived === arrivals.current || signal?.aborted) return use(answer);
    }
  }

  /** The learners, with the marks laid over them that the server has yet to receive. */
  const withWaiting = (roster: DailyRoster, students: readonly RosterLearner[] = roster.students) =>
    withMarks(students, waitingMarks(actorId, placeOf(asked, roster), roster.selected_schedule));

  const { data, loading, outdated, error, reload, change, setData } = useLoad<ShownRoster>(
    async (signal, isUnasked): Promise<ShownRoster> => {
      // The school's clock moves on to the next period; a roster that is being marked must not.
      const shownPeriod = asksForPeriod.current ? '' : periodKeyOf(data?.roster.selected_schedule);
      asksForPeriod.current = false;
      const question = { ...key, asked: { ...asked, period: asked.period || shownPeriod } };
      const take = (copy: RosterCopy): ShownRoster => {
        const students = withWaiting(copy.roster);
        const learners = data?.learners ?? createStore(students);
        if (!signal.aborted) {
          learners.set(withSameRows(learners.get(), students));
          noteRead(copy.roster);
          // That another class has come by itself is to be read first.
          const keptAt = cameByItself.current === asked.section ? undefined : copy.cachedAt;
          if (keptAt) note(`Working offline · secured ${momentText(keptAt)}`);
          else if (saysOffline.current) note('');
          saysOffline.current = Boolean(keptAt);
        }
        return { ...copy, learners };
      };
      const read = async (): Promise<RosterCopy> =>
        // An old copy would take marks back that are on record.
        isUnasked ? { roster: await readLatestRoster(question) } : readRoster(question, signal);
      return readWhole(read, take, signal);
    },
    [actorId, identity, asked.term, asked.period],
    { enabled: asked.section > 0, keepAs: 'roster' },
  );
  const shown = useRef(data);
  shown.current = data;

  async function readElsewhere(): Promise<DailyRoster | null> {
    if (!data) return null;
    const period = asked.period || periodKeyOf(data.roster.selected_schedule);
    const question = { ...key, asked: { ...asked, period } };
    const take = (roster: DailyRoster) => {
      const copy = shown.current;
      // The user has moved on to another roster.
      if (copy?.learners !== data.learners) return null;
      copy.learners.set(withSameRows(copy.learners.get(), withWaiting(roster)));
      if (saysOffline.current) say('');
      saysOffline.current = false;
      if (copy.cachedAt || besideRows(roster) !== besideRows(copy.roster)) {
        change((was) => ({ ...was, roster, cachedAt: undefined }));
      }
      noteRead(roster);
      return roster;
    };
    return readWhole(() => readLatestRoster(question), take).catch(() => null);
  }

  /**
   * Takes over what has been marked elsewhere, while the work goes on. Answers what the server has; that it can't be
   * asked is no failure of the page.
   */
  const reading = useRef<Promise<DailyRoster | null>>(undefined);
  const latestRead = useRef(readElsewhere);
  latestRead.current = readElsewhere;
  const catchUp = useCallback(() => {
    reading.current ??= latestRead.current().finally(() => {
      reading.current = undefined;
    });
    return reading.current;
  }, []);

  /** Shows marks that another write has left on the device. */
  function showWaiting(): void {
    const copy = shown.current;
    // The user may have moved on to another roster.
    if (copy && copy.learners === data?.learners)
      copy.learners.set(withWaiting(copy.roster, copy.learners.get()));
  }

  function onSettled(records: readonly MarkRecord[], reply?: Reply, isRepeated = false): void {
    arrivals.current += 1;
    if (!reply || !data) {
      // Refused marks may have been taken back: "applied" is over then.
      note('');
      return void catchUp();
    }
    if (!data.cachedAt) void keepRoster(key, asItStands(data));
    const answer = unwrapResponseData<Partial<DailyAttendanceReply>>(reply);
    const { kept = [], saved_at } = answer;
    const stayed = new Set(kept.map(({ student_id }) => student_id));
    for (const { student_id } of records) {
      if (saved_at && !stayed.has(student_id)) savedAt.current.set(student_id, saved_at);
    }
    const exceptions = exceptionsText(answer);
    // Marks that were refused are taken once the day has classes after all.
    if (exceptions || isRepeated || !data.roster.can_edit) void catchUp();
    if (exceptions) say(exceptions);
    else if (byHand.current) say(routineTexts.savedByHand);
    else saySaved(routineTexts.saved);
  }

  function inWords(record: MarkRecord): string {
    const learner = data?.learners.get().find(({ id }) => id === record.student_id);
    return markInWords(learner?.name ?? '', data?.roster.selected_schedule?.subject_name, record);
  }

  const place = data ? placeOf(asked, data.roster) : null;
  const target = place && marksTarget(place, data?.roster.section?.section_name ?? undefined);
  const { put, complete, save, waiting, refusals, standing } = useEdits<MarkRecord>({
    actorId,
    target,
    inWords,
    delay: 1200,
    onSettled,
    onWaiting: showWaiting,
  });
  const geofence = data?.roster.geofence;
  const needsPosition = Boolean(geofence?.required);
  const takePosition = useCallback(
    () => complete(positionFor(true)).catch((failure) => say(describeRequestError(failure), true)),
    [complete, say],
  );

  // The page may have been closed while the device was still looking for its position.
  const shownTarget = useRef(target);
  shownTarget.current = target;
  useEffect(() => {
    if (!needsPosition) return;
    void readOutboxInTime().then(() => {
      if (shownTarget.current && hasHalfEdits(actorId, shownTarget.current)) void takePosition();
    });
  }, [actorId, needsPosition, takePosition]);

  /** At once, before the school has answered: until then, it is as a copy of this device. */
  function showPeriod(next: RosterPeriod): void {
    if (!data) return;
    const now = { date: manilaDate(), time: manilaTime() };
    const roster = storedRosterFor(data.roster, { ...asked, period: periodKeyOf(next) }, now);
    noteRead(roster);
    reading.current = undefined;
    const cachedAt = data.cachedAt ?? nowIso();
    flushSync(() => setData({ roster, learners: createStore(withWaiting(roster)), cachedAt }));
    void catchUp();
  }
  useNextClass(periodKeyOf(data?.roster.selected_schedule), {
    ...classesOfDay,
    asked,
    roster: () => data && asItStands(data),
    // What was refused or waits for a position must not go out of sight.
    isHeld: () =>
      outdated ||
      ['refused', 'unkept'].includes(standing.get().state) ||
      Boolean(target && hasHalfEdits(actorId, target)),
    cameByItself,
    showPeriod,
    say: (text) => {
      saysOffline.current = false;
      say(text);
    },
    look: () => {
      const opensAt = data?.roster.recording_opens_at;
      const isOpen = opensAt && `${manilaDate()} ${manilaTime()}` >= opensAt.slice(0, 16).replace('T', ' ');
      if (isOpen && !loading && !error) void reload();
    },
  });

  useEffect(() => {
    const onFocus = () => document.hidden || void catchUp();
    window.addEventListener('focus', onFocus);
    document.addEventListener('visibilitychange', onFocus);
    return () => {
      window.removeEventListener('focus', onFocus);
      document.removeEventListener('visibilitychange', onFocus);
    };
  }, [catchUp]);

  // A mark is refused by what the page doesn't show yet, such as a day on which classes were suspended.
  useEffect(
    () => standing.subscribe(() => standing.get().state === 'refused' && void catchUp()),
    [standing, catchUp],
  );

  // Where a colleague's newer mark stands, a whole day that has waited was not taken over; it may also have been refused.
  useEffect(
    () =>
      watchOutbox(({ done, put = [] }) => {
        const isRefused = put.some(
          ({ endpoint, status }) => endpoint === dayPatternPath && status === 'failed',
        );
        if (done !== dayPatternPath && !isRefused) return;
        arrivals.current += 1;
        void catchUp();
      }),
    [catchUp],
  );

  const learners = data?.learners;

  /** The one way by which marks are made on the page. */
  const mark = useCallback(
    (records: readonly MarkRecord[], message = '') => {
      if (!learners || records.length === 0 || movesOn()) return;
      byHand.current = false;
      const pressed = new Map(waiting().map((record) => [record.student_id, record]));
      const edits = records.map((record) => asPartOf(pressed.get(record.student_id), record));
      // Written down first. A position goes with its marks, however late they are sent.
      put(edits, { half: needsPosition });
      if (needsPosition) void takePosition();
      learners.set(withMarks(learners.get(), records));
      say(message);
    },
    [learners, put, takePosition, needsPosition, waiting, say, movesOn],
  );

  const [isCompleting, setCompleting] = useState(false);
  const saveNow = useCallback(async () => {
    byHand.current = true;
    say('');
    setCompleting(true);
    const failure = await complete(positionFor(needsPosition), isVagueFor(geofence)).catch(
      (reason: unknown) => reason,
    );
    setCompleting(false);
    const isSaved = await save();
    if (failure && !isSaved) say(describeRequestError(failure), true);
  }, [complete, save, needsPosition, geofence, say]);

  // Another screen has changed marks. Those made here are laid over the new roster.
  const enabled = asked.section > 0;
  useEffect(() => {
    if (!enabled) return;
    return listen('nimbra:attendance:changed', (notice) => {
      if (notice?.source !== ownSource) void reload();
    });
  }, [enabled, reload]);

  return {
    /** As it was read last; its marks have gone on in `learners`. */
    roster: data?.roster ?? null,
    learners: learners ?? null,
    isOfflineCopy: Boolean(data?.cachedAt),
    loading,
    error,
    reload,
    /** For a user who asks for it: without a chosen period, the server may show another one by now. */
    refresh: () => {
      asksForPeriod.current = true;
      return reload();
    },
    catchUp,
    /** The learners whose marks are not sent yet. */
    waitingLearners: () => new Set(waiting().map(({ student_id }) => student_id)),
    /** Until when this page knows a learner's mark, by the server's clock. */
    knownUntil: (learner: number) => savedAt.current.get(learner) ?? readAt.current,
    refusals,
    mark,
    showWaiting,
    saveNow,
    /** What the user saves by hand waits for the device's position. */
    isCompleting,
    /** Sends what waits, before something that should follow it. */
    flush: save,
    standing,
    isByHand: useCallback(() => byHand.current, []),
  };
}

import { buildAccess } from '@/app/access/buildAccess';
import { toList } from '@/app/access/roles';
import type { SchoolContext } from '@/app/access/types';
import { bytesToBase64 } from '@/app/base64';
import { isNativeShell } from '@/app/config/config';
import { manilaDate, nowIso } from '@/app/dates/clock';
import { getAuthToken } from '@/app/http/apiClient';
import { deviceIsOffline, mayPass } from '@/app/http/retryable';
import { currentScope } from '@/app/http/schoolScope';
import { getWorkMode } from '@/app/http/workMode';
import { getContext } from '@/app/shell/api';
import {
  getAttendanceOptions,
  getCalendarEvents,
  getClassRecord,
  getDailyRoster,
  getMonthReport,
  getOwnPhoto,
  getTeachingLoads,
  type TeachingLoad,
  type TeachingLoads,
} from './api';
import { nextClassDays } from './classDays';
import { attendanceIdentity, classRecordIdentity, copyIdentity, sf2Identity } from './snapshotIdentity';
import { listSnapshots, saveSnapshot } from './snapshots';
import { offlineStoreAvailable } from './workspaceStore';

type DailyDownload = { sections: number; loads: number; cached_at: string };

const listLimit = 60;
/** Of the snapshots that a device holds, some are for what the screens keep by themselves. */
const copyLimit = 170;
const daysAhead = 3;

/** One entry for each load and period; of two alike the later one counts, at the place of the first. */
export function distinctLoads(loads: TeachingLoad[]): { id: number; period: number }[] {
  const pairs = loads.map(({ id, period }) => ({ id, period: period ?? 1 }));
  return [...new Map(pairs.map((pair) => [`${pair.id}:${pair.period}`, pair])).values()].slice(0, listLimit);
}

/** The sections that the user teaches or advises, as far as the server names them. */
function ownClasses({ tavrel, teacher, ...context }: SchoolContext): number[] {
  const taught = teacher?.subject_teacher_section_ids ?? context.subject_teacher_section_ids;
  return [...toList(taught), ...toList(tavrel?.advisory_section_ids)].map(Number);
}

/** Some reach more than a device keeps: what they teach themselves goes before it. */
const ownFirst = <Item>(items: readonly Item[], isOwn: (item: Item) => boolean): Item[] => [
  ...items.filter(isOwn),
  ...items.filter((item) => !isOwn(item)),
];

/** What this page has kept: after a download that was cut short the next try goes on from there. */
const kept = new Set<string>();

/**
 * Keeps on the device what the user's attendance, SF2 and class-record screens show today, and the rosters of the next
 * class days, since the next morning may come without signal. One request goes after another, what is needed first
 * before the rest. Answers null when there was nothing to do it with; fails when the connection, the sign-in or the
 * space on the device ran out.
 */
export async function bootstrapOfflineWorkspace(actorId: number | undefined): Promise<DailyDownload | null> {
  if (!offlineStoreAvailable || !actorId || deviceIsOffline()) return null;
  const scope = currentScope();
  const signIn = () => `${getAuthToken()}:${getWorkMode()}`;
  const startedUnder = signIn();
  const today = manilaDate();
  // What another work mode has pushed out since is kept anew.
  const onDevice = await listSnapshots(actorId);
  let missed = false;

  function checkStillPossible(): void {
    if (deviceIsOffline() || signIn() !== startedUnder) throw new Error('The download was interrupted.');
  }

  async function keep(namespace: string, identity: string, load: () => Promise<unknown>): Promise<void> {
    const key = [startedUnder, today, namespace, identity].join(':');
    if (kept.has(key) && onDevice.has(`${namespace}:${identity}`)) return;
    checkStillPossible();
    const started = performance.now();
    const data = await load().catch((failure) => {
      missed ||= mayPass(failure);
      return null;
    });
    checkStillPossible();
    if (!data) return;
    if (!(await saveSnapshot(namespace, actorId, identity, data))) throw new Error('The device is full.');
    kept.add(key);
    // The page's own requests get the line for as long as this one has used it.
    const used = Math.min(performance.now() - started, 3_000);
    await new Promise((resolve) => setTimeout(resolve, used));
  }

  const context = await getContext(scope);
  const options = await getAttendanceOptions(scope);
  const { canViewSf2, canViewTavrelRecord } = buildAccess(null, context);
  const list: TeachingLoads = canViewTavrelRecord ? await getTeachingLoads(scope) : {};
  const { data: loads = [], opens_first } = list;
  const opening = { context, attendance_options: options, loads, opens_first };
  await keep('bootstrap', copyIdentity(context), async () => opening);
  // Only the shell checks a face without connection; a browser keeps no copy of the photo.
  if (isNativeShell && (context.access?.isStudent || context.access?.isBeadle)) {
    const load = async () => ({ base64: bytesToBase64(await getOwnPhoto()) });
    await keep('biometric-reference', 'profile', load);
  }

  const month = today.slice(0, 7);
  const isUser = (teacher?: number | null) => Boolean(teacher) && teacher === context.teacher?.id;
  const isOwn = ({ teacher_id }: TeachingLoad) => isUser(teacher_id);
  const present = (options.sections ?? []).filter(({ is_active }) => is_active !== 0);
  // For who heads the school or a department, only the lists say what is theirs.
  const advised = present.filter(({ adviser_id }) => isUser(adviser_id)).map(({ id }) => id);
  const taught = loads.filter(isOwn).map(({ section_id }) => section_id);
  const mine = new Set([...ownClasses(context), ...advised, ...taught]);
  const sections = ownFirst(present, ({ id }) => mine.has(id))
    .slice(0, listLimit)
    .map(({ id }) => id);
  const own = sections.filter((id) => mine.has(id));
  const others = sections.filter((id) => !mine.has(id));
  const { events = [] } = own.length ? await getCalendarEvents(scope) : {};
  const nextDays = nextClassDays(today, daysAhead, options.terms ?? [], events);

  const roster = (id: number, date: string) => () =>
    keep('attendance', attendanceIdentity(context, id, date), () => getDailyRoster(scope, id, date));
  const first = opens_first ? [{ id: opens_first.load, period: opens_first.period }] : [];
  const record = (id: number, period: number) => () =>
    keep('class-record', classRecordIdentity(context, id, period), () => getClassRecord(scope, id, period));
  const report = (id: number) => () =>
    keep('sf2', sf2Identity(context, { sectionId: id, month }), () => getMonthReport(scope, id, month));
  const [next = [], ...later] = nextDays.map((date) => own.map((id) => roster(id, date)));
  const copies = [
    ...own.map((id) => roster(id, today)),
    ...next,
    ...distinctLoads([...first, ...ownFirst(loads, isOwn)]).map(({ id, period }) => record(id, period)),
    ...later.flat(),
    ...others.map((id) => roster(id, today)),
    ...(canViewSf2 ? sections.map(report) : []),
  ];
  // What doesn't fit on the device would push out what was kept first.
  for (const copy of copies.slice(0, copyLimit)) await copy();
  if (missed) throw new Error('The connection left some of it out.');
  return { sections: sections.length, loads: loads.length, cached_at: nowIso() };
}

import { apiClient, cachedGet } from '@/app/http/apiClient';
import { digestOf, formerValues } from '@/app/http/formerValues';
import { unwrapResponseData } from '@/app/http/reply';
import { type Submitted, submitOrQueue } from '@/app/offline/submitOrQueue';
import type { Target } from '@/app/saving/edits';
import { outboxOf } from '@/app/saving/outbox';
import { wordsOfAct } from '@/app/saving/words';
import type { SchoolCalendarDates } from './classMeetings';
import { weightsLine } from './gradeComponents';
import type { ScoreEntry } from './scores';
import type {
  ClassRecord,
  ExamPartCode,
  FinalizationReply,
  GradeComponentCode,
  GradeItem,
  LoadList,
  TeachingLoad,
} from './types';

type Fields = Record<string, unknown>;
const same = (fields: Fields) => fields;

type Confirmation = { message?: string };

/** A write that waits on the device when there is no connection; `load` and `period` say which record it changes. */
type RecordWrite = {
  actorId: number;
  load: number;
  period: number;
  /** The class, for whoever reads what waits. */
  className: string;
};

/** The loads, of which the one that opens first is the current one. */
export function loadsIn({ data = [], opens_first }: Partial<LoadList>): TeachingLoad[] {
  return data.map((load) => {
    const isFirst = load.id === opens_first?.load && load.period === opens_first.period;
    return isFirst ? { ...load, is_current: true } : load;
  });
}

export async function listTeachingLoads(): Promise<TeachingLoad[]> {
  return loadsIn(unwrapResponseData<Partial<LoadList>>(await cachedGet('/tavrel/loads')));
}

/** Asks the server itself: the list may have changed since this page was opened. */
export async function listTeachingLoadsOfTerm(term: number, now: number): Promise<TeachingLoad[]> {
  const params = { requested_period: term, _fresh: now };
  return unwrapResponseData<Partial<LoadList>>(await apiClient.get('/tavrel/loads', { params })).data ?? [];
}

export const classRecordPath = (load: number) => `/tavrel/class-records/${load}`;
const scoresPath = (load: number) => `${classRecordPath(load)}/scores`;

export async function getClassRecord(
  load: number,
  period: number,
  signal?: AbortSignal,
): Promise<ClassRecord> {
  return unwrapResponseData<ClassRecord>(
    await apiClient.get(classRecordPath(load), { params: { period }, signal }),
  );
}

export async function getCalendarDates(): Promise<SchoolCalendarDates> {
  return unwrapResponseData<SchoolCalendarDates>(await cachedGet('/tavrel/calendar'));
}

export type ScoresWrite = { period: number; scores: ScoreEntry[] };

/** How typed scores reach a class record. */
export const scoresTarget = (load: number, period: number, subject?: string): Target => ({
  endpoint: scoresPath(load),
  body: { period },
  list: 'scores',
  cell: ['student_id', 'grade_item_id'],
  description: `Class record scores · ${subject ?? `load ${load}`} · Term ${period}`,
});

/** The record with its new grades. */
export type ScoresReply = Confirmation & { data?: Partial<ClassRecord> };

/** What the form showed. What its user has sent before, and still waits on the device, is no colleague's doing. */
function shownBy(actorId: number, endpoint: string, shown: Fields, sent: Fields, wordsOf = same) {
  const isChanged = ([name]: [string, unknown]) => digestOf(shown[name]) !== digestOf(sent[name]);
  const earlier = outboxOf(actorId)
    .filter((write) => write.endpoint === endpoint)
    .map(({ payload }) => Object.fromEntries(Object.entries(wordsOf(payload as Fields)).filter(isChanged)));
  return formerValues(shown, earlier);
}

export type ComponentWeights = Record<GradeComponentCode, number>;

/** `shown` is the line of weights that the form began with. */
export function sendWeights(
  { actorId, load, period, className }: RecordWrite,
  weights: ComponentWeights,
  shown: string,
): Promise<Submitted> {
  const endpoint = `${classRecordPath(load)}/weights`;
  const inOneLine = (sent: Fields) => ({ weights: weightsLine(sent) });
  return submitOrQueue({
    actorId,
    method: 'put',
    endpoint,
    payload: { period, ...weights },
    headers: shownBy(actorId, endpoint, { weights: shown }, inOneLine(weights), inOneLine),
    description: `Class-record component weights · Term ${period}`,
    words: wordsOfAct(`${className}: ${weightsLine(weights)}`),
  });
}

/** An item as it is written; the server gives it its id, and the page its term. */
export type GradeItemDraft = Required<Omit<GradeItem, 'id' | 'period' | 'scores_elsewhere'>>;

/** What the server answers, unless the item waits on the device: `id` of a new one. */
export type SavedItem = { id?: number; unmarked_days?: string[] };

/** Adds an item, or changes the one that the form showed. */
export function sendItem(
  { actorId, load, period, className }: RecordWrite,
  draft: GradeItemDraft,
  shown?: GradeItem | null,
): Promise<Submitted> {
  const items = `${classRecordPath(load)}/items`;
  const { highest_possible_score, description: about } = draft;
  const says = [className, `highest possible score ${highest_possible_score}`, about].filter(Boolean);
  const write = { actorId, payload: { period, ...draft }, words: wordsOfAct(says.join(' · ')) };
  if (!shown) {
    const description = `Add class-record item · ${draft.title}`;
    return submitOrQueue({ ...write, method: 'post', endpoint: items, description });
  }
  const endpoint = `${items}/${shown.id}`;
  const former = Object.keys(draft).map((name) => [name, shown[name as keyof GradeItem]]);
  return submitOrQueue({
    ...write,
    method: 'put',
    endpoint,
    headers: shownBy(actorId, endpoint, Object.fromEntries(former), draft),
    description: `Update class-record item · ${draft.title}`,
  });
}

export async function deleteItem(load: number, itemId: number): Promise<void> {
  await apiClient.delete(`${classRecordPath(load)}/items/${itemId}`);
}

export async function setFinalized(
  load: number,
  period: number,
  finalized: boolean,
): Promise<Partial<FinalizationReply>> {
  const reply = await apiClient.put<Partial<FinalizationReply>>(`${classRecordPath(load)}/finalization`, {
    period,
    finalized,
  });
  return reply.data;
}

/** Partial grades are shown or hidden for all terms of a load. */
export async function setPartialGradesShown(load: number, shown: boolean): Promise<string | undefined> {
  const reply = await apiClient.put<Confirmation>(`${classRecordPath(load)}/publication`, {
    show_partial_grades: shown,
  });
  return reply.data.message;
}

export type QuilletExam = {
  id: number;
  title?: string | null;
  subject_name?: string | null;
  term?: number | null;
  /** The only section that takes it. */
  section_name?: string | null;
  max_grade?: number | null;
  available_until?: string | null;
};

export async function listExamsOfSubject(
  subject_id: number | undefined,
  signal?: AbortSignal,
): Promise<QuilletExam[]> {
  const reply = await apiClient.get('/tavrel/exams', { params: { subject_id }, signal });
  const exams = unwrapResponseData<unknown>(reply);
  return Array.isArray(exams) ? exams : [];
}

/** What the teacher chose in the import dialog; blank texts are left out. */
export type ScoreImport = {
  exam_id?: number;
  title?: string;
  description?: string;
  highest_possible_score: number;
  date_given?: string;
  time_given?: string;
  exam_type: ExamPartCode;
  scores: unknown[];
};

export async function importExamScores(
  load_id: number,
  period: number,
  choice: ScoreImport,
): Promise<string | undefined> {
  const scores = { load_id, period, ...choice };
  const about = `class record ${load_id}, term ${period}`;
  const reply = await apiClient.post<Confirmation>('/tavrel/exams/import-scores', scores, { about });
  return reply.data.message;
}

import {
  createElement,
  Fragment,
  type ReactNode,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import type { AccessFlags } from '@/app/access/types';
import { momentText } from '@/app/dates/clock';
import { useLoad } from '@/app/http/useLoad';
import { classRecordIdentity, scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { type ComponentWeights, type GradeItemDraft, getCalendarDates, type ScoreImport } from '../api';
import type { SchoolCalendarDates } from '../classMeetings';
import { printFinalGradeRecord, printThreeTermRecord } from '../printRecords';
import type { Score } from '../scores';
import type { ClassRecord, ClassRecordLearner, GradeComponentCode, GradeItem } from '../types';
import { findLearners } from './recordRules';
import { rubricEntry } from './rubricPoints';
import type { Saving } from './saveStatus';
import { type RecordView, readSelection, readView, recordAddress, type Selection } from './selection';
import { useRecord } from './useRecord';
import { type RecordDialog, useRecordDialog } from './useRecordDialog';
import { type Question, useRecordWrites } from './useRecordWrites';
import { type TeachingLoads, useTeachingLoads } from './useTeachingLoads';

/**
 * The class record page: what it shows and everything that can be done on it. Its views read and call this alone.
 * Every operation that writes first sends the scores that wait, and shows its own outcome in the page message.
 */
export type ClassRecordPageState = {
  access: AccessFlags;
  selection: Selection;
  loads: TeachingLoads;

  /** As last read or saved, with the scores typed since. */
  record: ClassRecord | null;
  recordError: string;
  reloadRecord: () => Promise<void>;
  /** Null when it could not be loaded. */
  calendar: SchoolCalendarDates | null;

  view: RecordView;
  showTerm: (term: number) => void;
  showFinalGrades: () => void;
  /** The component whose columns a narrow screen shows, and with which a new item starts there. */
  component: GradeComponentCode;
  chooseComponent: (component: GradeComponentCode) => void;
  narrow: boolean;
  search: string;
  setSearch: (text: string) => void;
  /** The learners found, boys first. */
  learners: ClassRecordLearner[];

  dialog: RecordDialog | null;
  openLearner: (learner: ClassRecordLearner) => void;
  openGradePreview: (learner: ClassRecordLearner) => void;
  openWeights: () => void;
  closeDialog: () => void;

  /** A write of the page is under way; buttons that write are disabled meanwhile. */
  busy: boolean;
  message: string;
  /** Shows a text in the page's message dialog; the empty text closes it. */
  say: (message: string) => void;
  confirmAction: (question: Question) => Promise<boolean>;

  setScore: (learnerId: number, itemId: number, score: Score) => void;
  setRubricPoints: (learnerId: number, item: GradeItem, criterionId: string, points: Score) => void;
  saveScores: () => Promise<void>;
  saving: Saving;
  /** The questions that the page asks; it renders them. */
  questions: ReactNode;

  saveWeights: (weights: ComponentWeights) => Promise<void>;
  toggleFinalization: () => Promise<void>;
  togglePartialGrades: () => Promise<void>;
  printRecord: () => void;

  /** Opens the scoring dialog of an item, at one learner's score if named, or the form of a new item. */
  openItem: (item?: GradeItem, learnerId?: number) => void;
  /** Opens the form on an existing item. */
  editItem: (item: GradeItem) => void;
  /** Sends a checked draft: a new item, or the change of the one given. The form stays open when that fails. */
  saveItem: (draft: GradeItemDraft, item?: GradeItem | null) => Promise<void>;
  /** Asks first. */
  deleteItem: (item: GradeItem) => Promise<void>;
  openQuilletImport: () => void;
  importQuilletScores: (choice: ScoreImport) => Promise<void>;
};

export function useClassRecord(): ClassRecordPageState {
  const { nimbraContext: context, access } = useWorkspace();
  const actorId = useAuth().user?.id ?? 0;
  const navigate = useNavigate();
  const { key: visit } = useLocation();
  const [query] = useSearchParams();
  const address = readSelection(query);
  const { load, term } = address;

  // The address follows a choice late: scores may have to be sent first, and a busy phone draws it later still. Until
  // then the old record stays closed and the filters go by the choice, or the next one would lead back.
  const [chosen, choose] = useState<Pick<Selection, 'load' | 'term'> | null>(null);
  const selection = { ...address, ...chosen };
  const openRecord = useCallback(
    (nextLoad: number, nextTerm: number) => {
      choose({ load: nextLoad, term: nextTerm });
      navigate(recordAddress(nextLoad, nextTerm));
    },
    [navigate],
  );

  const [view, setView] = useState<RecordView>(() => readView(query));
  const [component, chooseComponent] = useState<GradeComponentCode>('written_work');
  const [search, setSearch] = useState('');
  const [message, say] = useState('');
  const narrow = useMediaQuery('phone', ' and (orientation: portrait)');
  const { confirmAction, confirmationModal, confirmationOpen } = useConfirmDialog({
    eyebrow: 'Tavrel Record',
  });

  const calendar = useLoad(getCalendarDates, [scopeIdentity(context)]);
  const scores = useRecord(
    { actorId, identity: classRecordIdentity(context, load, term), load, term },
    (cachedAt) => say(`Working offline · secured ${momentText(cachedAt)}`),
  );
  const { record, reload, settle, putScores, saveNow } = scores;
  const { dialog, openDialog, closeDialog } = useRecordDialog(record);
  const loads = useTeachingLoads({
    actorId,
    context,
    selection,
    filtered: !access.isStudent && !access.isFamily,
    openRecord,
    settle,
    say,
    onOfflineCopy: (cachedAt) => say(`Offline class records · secured ${momentText(cachedAt)}`),
  });
  const { once, busy, ...writes } = useRecordWrites({
    actorId,
    load,
    term,
    record,
    settle,
    reload,
    confirmAction,
    closeDialog,
    say,
  });

  // The address has moved, or the user chose to stay with scores that could not be sent.
  const { asking } = scores;
  useEffect(() => {
    if (visit && !asking) choose(null);
  }, [visit, asking]);

  // The server may have opened another term than the one asked for.
  const termOpened = record?.period.number;
  useEffect(() => {
    if (termOpened && termOpened !== term) navigate(recordAddress(load, termOpened), { replace: true });
  }, [termOpened, term, load, navigate]);

  useEffect(() => {
    if (scores.saveError) say(scores.saveError);
  }, [scores.saveError]);

  // A link may lead to one learner's score: its dialog opens once, and stays closed when the user closes it.
  const openedByLink = useRef(0);
  useEffect(() => {
    const item = record?.items.find(({ id }) => id === selection.item);
    if (!item || openedByLink.current === item.id) return;
    openedByLink.current = item.id;
    openDialog({ kind: 'item-details', item, learnerId: selection.learner || undefined });
  }, [record, selection.item, selection.learner, openDialog]);

  const learners = useMemo(() => (record ? findLearners(record, search) : []), [record, search]);
  const shownView = view === 'final' && record?.final_view_applicable ? 'final' : 'term';

  const latestRecord = useRef(record);
  latestRecord.current = record;

  const setScore = useCallback(
    (learnerId: number, itemId: number, score: Score) =>
      putScores([
        {
          student_id: learnerId,
          grade_item_id: itemId,
          score: score === '' ? null : score,
          rubric_scores: null,
        },
      ]),
    [putScores],
  );
  const setRubricPoints = useCallback(
    (learnerId: number, item: GradeItem, criterionId: string, points: Score) => {
      const learner = latestRecord.current?.students.find(({ id }) => id === learnerId);
      if (learner) putScores([rubricEntry(learner, item, criterionId, points)]);
    },
    [putScores],
  );

  function printRecord() {
    const printed = scores.lastSaved;
    if (!printed) return;
    try {
      if (shownView === 'final' || printed.viewer_mode === 'adviser') printFinalGradeRecord(printed);
      else printThreeTermRecord(printed);
    } catch (failure) {
      const text = failure instanceof Error ? failure.message : '';
      say(text || 'The official print view could not be opened.');
    }
  }

  return {
    ...writes,
    access,
    selection,
    loads,
    record: load === selection.load && termOpened === selection.term ? record : null,
    recordError: scores.error,
    reloadRecord: reload,
    calendar: calendar.data,
    view: shownView,
    showTerm: (next) => {
      setView('term');
      if (next !== term) openRecord(load, next);
    },
    showFinalGrades: () => setView('final'),
    component,
    chooseComponent,
    narrow,
    search,
    setSearch,
    learners,
    dialog,
    openLearner: useCallback((learner) => openDialog({ kind: 'student-details', learner }), [openDialog]),
    openGradePreview: useCallback((learner) => openDialog({ kind: 'grade-preview', learner }), [openDialog]),
    openWeights: () => openDialog({ kind: 'weights' }),
    closeDialog,
    busy,
    message: confirmationOpen || asking ? '' : message,
    say,
    confirmAction,
    questions: createElement(Fragment, null, confirmationModal, scores.question),
    setScore,
    setRubricPoints,
    saveScores: () => once(saveNow),
    saving: scores.saving,
    printRecord,
    openItem: useCallback(
      (item, learnerId) =>
        openDialog(item ? { kind: 'item-details', item, learnerId } : { kind: 'item', item: null }),
      [openDialog],
    ),
    editItem: (item) => openDialog({ kind: 'item', item }),
    openQuilletImport: () => openDialog({ kind: 'import-quillet' }),
  };
}

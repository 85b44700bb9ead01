import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import type { AccessFlags } from '@/app/access/types';
import { useLoad } from '@/app/http/useLoad';
import { classRecordIdentity, scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useCorrectAddress } from '@/app/routes/useCorrectAddress';
import type { Refusals } from '@/app/saving/useEdits';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import type { HandOver } from '@/app/ui/useUnfinishedText';
import { printPaper } from '@/papers/printPaper';
import { type ComponentWeights, type GradeItemDraft, getCalendarDates, type ScoreImport } from '../api';
import type { SchoolCalendarDates } from '../classMeetings';
import { finalGradePaper, threeTermPaper } from '../printRecords';
import type { CountedScore, ScoreEntry, ScoreTyping } from '../scores';
import type { ClassRecord, ClassRecordLearner, GradeComponentCode, GradeItem } from '../types';
import { learnerIn, rubricEntry, sharing } from './groups/sharedScores';
import type { Saving } from './saveStatus';
import { type RecordView, readSelection, readView, recordAddress, type Selection } from './selection';
import { type TypedScores, typedLearners } from './typedScores';
import { type PageMessage, usePageMessage } from './usePageMessage';
import { useRecord } from './useRecord';
import { type RecordDialog, useRecordDialog } from './useRecordDialog';
import { type NewItem, type Question, useRecordWrites } from './useRecordWrites';
import { type TeachingLoads, useTeachingLoads } from './useTeachingLoads';

/**
 * The class record page: what it shows and everything that can be done on it. Its views read and call this alone.
 * Every operation that writes first sends the scores that wait, and shows its own outcome in the page message.
 */
export type ClassRecordPageState = {
  access: AccessFlags;
  selection: Selection;
  loads: TeachingLoads;

  /** As last read or saved; the scores typed since are in `typed`. */
  record: ClassRecord | null;
  /** When this device kept the copy that is shown for want of a connection. */
  recordCachedAt: string | undefined;
  recordError: string;
  reloadRecord: () => Promise<void>;
  typed: TypedScores;
  refusals: Refusals;
  /** Null when it could not be loaded. */
  calendar: SchoolCalendarDates | null;

  view: RecordView;
  showTerm: (term: number) => void;
  showFinalGrades: () => void;
  /** The component with which a new item starts, and whose columns a narrow screen shows. */
  component: GradeComponentCode;
  chooseComponent: (component: GradeComponentCode) => void;
  narrow: boolean;

  dialog: RecordDialog | null;
  openLearner: (learner: ClassRecordLearner) => void;
  openGradePreview: (learner: ClassRecordLearner) => void;
  openWeights: () => void;
  closeDialog: () => void;

  /** A write of the page is under way; buttons that write are disabled meanwhile. */
  busy: boolean;
  message: PageMessage | null;
  /** Shows a text where it takes nothing from the user's hands; the empty text removes it. */
  say: (message: string, refused?: PageMessage['refused']) => void;
  confirmAction: (question: Question) => Promise<boolean>;

  setScore: (learnerId: number, itemId: number, counted: CountedScore, typing: ScoreTyping) => void;
  /** Whoever shares the score with the learner gets the same points. */
  setRubricPoints: (
    learnerId: number,
    item: GradeItem,
    criterionId: string,
    counted: CountedScore,
    typing: ScoreTyping,
  ) => void;
  /** One press that gives several learners their scores. */
  putScores: (entries: readonly ScoreEntry[], field: string, typing?: ScoreTyping) => void;
  takeBackScores: (field: string, typing: ScoreTyping) => void;
  saveScores: () => Promise<void>;
  saving: Saving;
  /** The questions that the page asks; it renders them. */
  questions: ReactNode;

  /** Answers what a colleague has saved, if that is why it was refused; `shown` is the line that the form began with. */
  saveWeights: (weights: ComponentWeights, shown: string) => Promise<Record<string, unknown>>;
  toggleFinalization: () => Promise<void>;
  togglePartialGrades: () => Promise<void>;
  printRecord: () => Promise<void>;

  /** Opens the scoring dialog of an item, at one learner's score if named, or the form of a new item. */
  openItem: (item?: GradeItem, learnerId?: number) => void;
  openRubricScoring: (item: GradeItem, learnerId: number) => void;
  /** Opens the form on an existing item. */
  editItem: (item: GradeItem) => void;
  /**
   * Sends a checked draft: a new item, or the change of the one that the form showed. The form stays open when that fails.
   * `handOver` is told when it leaves. Answers what a colleague has saved, if that is why.
   */
  saveItem: (
    draft: GradeItemDraft,
    shown?: GradeItem | null,
    handOver?: HandOver,
  ) => Promise<Partial<GradeItem>>;
  newItem: NewItem;
  onNewItemEntered: () => void;
  /** Asks first. */
  deleteItem: (item: GradeItem) => Promise<void>;
  openQuilletImport: () => void;
  importQuilletScores: (choice: ScoreImport) => Promise<void>;
};

/** The field of a criterion, beside those of the items. */
export const criterionField = (item: GradeItem, criterionId: string) => `${item.id} ${criterionId}`;

export function useClassRecord(): ClassRecordPageState {
  const { nimbraContext: context, access } = useWorkspace();
  const actorId = useAuth().user?.id ?? 0;
  const navigate = useNavigate();
  const correctAddress = useCorrectAddress();
  const { key: visit } = useLocation();
  const [query] = useSearchParams();
  const address = readSelection(query);
  const { load, term } = address;

  // The address follows a choice late on a busy phone. Until then the old record stays closed and the filters go by the choice, or the next one would lead back.
  const [chosen, choose] = useState<Pick<Selection, 'load' | 'term'> | null>(null);
  const selection = { ...address, ...chosen };
  const [view, setView] = useState<RecordView>(() => readView(query));
  const openRecord = useCallback(
    (nextLoad: number, nextTerm: number) => {
      if (nextTerm !== term) setView('term');
      choose({ load: nextLoad, term: nextTerm });
      navigate(recordAddress(nextLoad, nextTerm));
    },
    [navigate, term],
  );

  const [component, chooseComponent] = useState<GradeComponentCode>('written_work');
  // A keyboard may leave an upright phone a page that is wider than high.
  const narrow = useMediaQuery('phone', ' and (orientation: portrait), (max-width: 34em)');
  const { confirmAction, confirmationModal, confirmationOpen } = useConfirmDialog({
    eyebrow: 'Tavrel Record',
  });

  const calendar = useLoad(getCalendarDates, [scopeIdentity(context)], { keepAs: 'calendar dates' });
  const scores = useRecord({ actorId, identity: classRecordIdentity(context, load, term), load, term });
  const { record, readSaved, reload, settle, typed, putScores, takeBackScores, saveNow } = scores;
  const { dialog, openDialog: showDialog, closeDialog } = useRecordDialog(record);
  const { message, say } = usePageMessage();
  // The dialog would show what was said before as its own failure.
  const openDialog = useCallback(
    (next: RecordDialog) => {
      say('');
      showDialog(next);
    },
    [say, showDialog],
  );
  const loads = useTeachingLoads({
    actorId,
    context,
    selection,
    filtered: !access.isStudent && !access.isFamily,
    openRecord,
    say,
  });
  const [newItem, setNewItem] = useState<NewItem>(null);
  const { once, busy, ...writes } = useRecordWrites({
    actorId,
    load,
    term,
    record,
    settle,
    reload,
    confirmAction,
    closeDialog,
    onItemAdded: (id, its) => {
      chooseComponent(its);
      setNewItem(id);
    },
    say,
  });

  // The address has moved.
  useEffect(() => {
    if (visit) choose(null);
  }, [visit]);

  // The server may have opened another term than the one asked for.
  const termOpened = record?.period.number;
  useEffect(() => {
    if (termOpened && termOpened !== term) void correctAddress(recordAddress(load, termOpened));
  }, [termOpened, term, load, correctAddress]);

  // A link may lead to one learner's score: its dialog opens with the record, and never later, when someone may type.
  const linked = useRef('');
  useEffect(() => {
    const link = `${load}:${selection.item}`;
    if (!record || linked.current === link) return;
    linked.current = link;
    const item = record.items.find(({ id }) => id === selection.item);
    if (item) openDialog({ kind: 'item-details', item, learnerId: selection.learner || undefined });
  }, [record, load, selection.item, selection.learner, openDialog]);

  const shownView = view === 'final' && record?.final_view_applicable ? 'final' : 'term';

  const latestRecord = useRef(record);
  latestRecord.current = record;

  const setScore = useCallback<ClassRecordPageState['setScore']>(
    (student_id, grade_item_id, { score, note }, typing) => {
      const field = String(grade_item_id);
      if (score === undefined) return takeBackScores(field, typing, { student_id, note });
      const entry = { student_id, grade_item_id, score: score === '' ? null : score, rubric_scores: null };
      putScores([entry], field, typing, note);
    },
    [putScores, takeBackScores],
  );
  const setRubricPoints = useCallback<ClassRecordPageState['setRubricPoints']>(
    (learnerId, item, criterionId, { score, note }, typing) => {
      const field = criterionField(item, criterionId);
      if (score === undefined) return takeBackScores(field, typing, { student_id: learnerId, note });
      const open = latestRecord.current;
      const saved = open && learnerIn(open, learnerId);
      const [learner] = saved ? typedLearners(typed, [saved]) : [];
      if (!open || !learner) return;
      const entry = rubricEntry(learner, item, { [criterionId]: score });
      putScores(
        sharing(open, item, learner).map(({ id }) => ({ ...entry, student_id: id })),
        field,
        typing,
        note,
      );
    },
    [putScores, takeBackScores, typed],
  );

  async function printRecord() {
    if (!record) return;
    const prepare = async () => {
      const { saved, lacksScores } = await readSaved();
      const printed = saved ?? record;
      const paperOf =
        shownView === 'final' || printed.viewer_mode === 'adviser' ? finalGradePaper : threeTermPaper;
      return paperOf(printed, lacksScores);
    };
    await printPaper(prepare).catch((failure) => {
      const text = failure instanceof Error ? failure.message : '';
      say(text || 'The official print view could not be opened.');
    });
  }

  return {
    ...writes,
    access,
    selection,
    loads,
    record: load === selection.load && termOpened === selection.term ? record : null,
    recordCachedAt: scores.cachedAt,
    recordError: scores.error,
    reloadRecord: reload,
    typed,
    refusals: scores.refusals,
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
    dialog,
    openLearner: useCallback((learner) => openDialog({ kind: 'student-details', learner }), [openDialog]),
    openGradePreview: useCallback((learner) => openDialog({ kind: 'grade-preview', learner }), [openDialog]),
    openWeights: () => openDialog({ kind: 'weights' }),
    closeDialog: useCallback(() => {
      say('');
      closeDialog();
    }, [say, closeDialog]),
    busy,
    message: confirmationOpen ? null : message,
    say,
    confirmAction,
    questions: confirmationModal,
    setScore,
    setRubricPoints,
    putScores,
    takeBackScores,
    saveScores: () => once(saveNow),
    saving: scores.saving,
    printRecord,
    openItem: useCallback(
      (item, learnerId) =>
        openDialog(item ? { kind: 'item-details', item, learnerId } : { kind: 'item', item: null }),
      [openDialog],
    ),
    openRubricScoring: useCallback(
      (item, learnerId) => openDialog({ kind: 'rubric-score', item, learnerId }),
      [openDialog],
    ),
    newItem,
    onNewItemEntered: useCallback(() => setNewItem(null), []),
    editItem: (item) => openDialog({ kind: 'item', item }),
    openQuilletImport: () => openDialog({ kind: 'import-quillet' }),
  };
}

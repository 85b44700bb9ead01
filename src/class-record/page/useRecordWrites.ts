/*
 * Runs the writes of the class record page, such as item, weight, finalization and import
 * requests, and turns each outcome into one message. Every operation passes through `once`, which
 * lets a single write run at a time and reports its text or its failure; nearly all go by way of
 * `afterScores`, which first sends the typed scores. Form saves add `saveForm`, which hands a
 * colleague's conflicting values back to the caller. After a write that reached the server, the
 * record is read again before the message appears, so the two agree. Options are read through a
 * ref at the moment of use, since an operation can outlive several renders.
 */
import { useCallback, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { noteFailure, noteSuccess } from '@/app/http/lostAnswers';
import {
  changedText,
  conflictsOf,
  describeRequestError,
  fieldErrors,
  firstOutcome,
  ShownError,
  unwrapResponseData,
} from '@/app/http/reply';
import { listOfflineOperations } from '@/app/offline/operations';
import { replayOfflineQueue } from '@/app/saving/sender';
import type { HandOver } from '@/app/ui/useUnfinishedText';
import {
  type ComponentWeights,
  classRecordPath,
  deleteItem,
  type GradeItemDraft,
  getClassRecord,
  importExamScores,
  type SavedItem,
  type ScoreImport,
  sendItem,
  sendWeights,
  setFinalized,
  setPartialGradesShown,
} from '../api';
import { scoreValueOf } from '../scores';
import type { ClassRecord, GradeComponentCode, GradeItem } from '../types';
import { isRearranged } from './groups/arrangement';
import { scoredCriteriaDropped } from './groups/rubric';
import {
  alsoChanged,
  blankCriteria,
  blankScores,
  hasNamesake,
  isScoredElsewhere,
  tellApart,
  totalsHundred,
  ungradedLearners,
  withoutGrade,
  withoutMarks,
} from './recordRules';

/** A finalized term would refuse what still waits on this device for its class record. */
async function requireDelivered(actorId: number, load: number): Promise<void> {
  // The queue is replayed first, so that the list read afterwards holds only what could not be
  // delivered.
  await replayOfflineQueue(actorId);
  const waiting = await listOfflineOperations(actorId);
  // The closing slash keeps a path that merely begins with the same characters from counting as
  // this class.
  if (waiting.some(({ endpoint }) => endpoint.startsWith(`${classRecordPath(load)}/`))) {
    throw new ShownError(
      'Some changes of this class record have not yet reached the server. See the synchronization details in the top bar.',
    );
  }
}

/** What the server says of fields, and what a colleague has saved in them. */
const refusedFor = (failure: unknown) => ({
  ...fieldErrors(failure),
  ...Object.fromEntries(
    Object.entries(conflictsOf(failure)).map(([name, saved]) => [name, changedText(name, saved)]),
  ),
});

/**
 * The default for `saveItem`: the promise of the sending passes through unchanged.
 */
const asIs: HandOver = (sending) => sending;

/** The item that the user has just added, until the focus is in its column. One that waits on the device has none yet. */
export type NewItem = number | 'waiting' | null;

export type Question = { title: string; text: string; confirmLabel: string; danger?: boolean };

type Options = {
  actorId: number;
  load: number;
  term: number;
  record: ClassRecord | null;
  /** Sends the scores that wait; false when some of them have to wait on. */
  settle: () => Promise<boolean>;
  reload: () => Promise<void>;
  confirmAction: (question: Question) => Promise<boolean>;
  closeDialog: () => void;
  /** Called before the record is read anew. */
  onItemAdded: (item: NewItem, component: GradeComponentCode) => void;
  /**
   * `refused` maps field names to what is to be said of each field; an empty message clears the
   * last one.
   */
  say: (message: string, refused?: Record<string, string>) => void;
};

/** Every write of the page but the scores. One at a time, each after the scores typed before it. */
export function useRecordWrites(options: Options) {
  const [busy, setBusy] = useState(false);
  // The lock is a ref because `busy` changes only with the next render: two clicks before it would
  // both get through.
  const running = useRef(false);
  // The operations are built once and kept, so they must read their options here. Captured
  // directly, the options would stay those of the first render, and after an await they could be
  // out of date.
  const latest = useRef(options);
  latest.current = options;

  /** Runs a write and shows the message that it answers, or why it failed. */
  const once = useCallback(async (write: () => Promise<string | undefined>) => {
    // A second write is dropped, not queued: its function is never called, and nothing is said
    // about it.
    if (running.current) return;
    running.current = true;
    setBusy(true);
    latest.current.say('');
    try {
      const said = await write();
      noteSuccess('class record');
      // A write that answers undefined, such as one the user declined, leaves the page without a
      // message.
      latest.current.say(said || '');
    } catch (failure) {
      noteFailure('class record', failure);
      // The failure ends here: callers of `once` get a promise that resolves, so whoever needs the
      // error must catch it inside the write.
      latest.current.say(describeRequestError(failure), refusedFor(failure));
    } finally {
      running.current = false;
      setBusy(false);
    }
  }, []);

  const operations = useMemo(() => {
    // Missing names are left out with their separator: a subject and a section give “Subject ·
    // Section”, a subject alone gives “Subject”, and neither gives an empty text.
    const target = () => {
      const { actorId, load, term, record } = latest.current;
      const className = [record?.load.subject?.name, record?.load.section?.name].filter(Boolean).join(' · ');
      return { actorId, load, period: term, className };
    };
    const afterScores = (write: () => Promise<string | undefined>) =>
      once(async () => {
        // This runs inside the lock, so no other write can slip in between the scores and the
        // write that depends on them. If it rejects, the write isn't started. Its answer isn't
        // looked at here; finalizing checks for itself what still waits.
        await latest.current.settle();
        return write();
      });

    /** Answers what a colleague has saved, if it was refused for that: whoever saves again has seen it. */
    const saveForm = async (write: () => Promise<string>) => {
      // Filled from the failure before that is thrown on to `once`, which shows it and doesn't
      // pass it further. It stays empty when the write succeeds or never runs.
      let theirs: Record<string, unknown> = {};
      await afterScores(() =>
        write().catch((failure) => {
          theirs = conflictsOf(failure);
          throw failure;
        }),
      );
      return theirs;
    };

    return {
      saveWeights: (weights: ComponentWeights, shown: string) =>
        saveForm(async () => {
          // Answered before anything is sent, and before the dialog is closed, so the user can
          // correct the numbers in place.
          if (!totalsHundred(weights)) return 'Component weights must total exactly 100%.';
          const { queued } = await sendWeights(target(), weights, shown);
          latest.current.closeDialog();
          // No reading anew here, because the server doesn't have the weights yet. `useRecord`
          // reloads when the outbox reports a change of this class as done.
          if (queued) return 'Component weights encrypted and queued for synchronization.';
          await latest.current.reload();
          return 'Component weights saved and grades recalculated.';
        }),

      toggleFinalization: () => {
        // Taken once, at the click: the question and the request concern the same class and term,
        // even if the page shows another by the time the user answers.
        const { actorId, load, period, className } = target();
        const reopen = async () => {
          const confirmed = await latest.current.confirmAction({
            title: `Reopen the grades of Term ${period}?`,
            text: [
              latest.current.record?.is_closed &&
                'This class was closed: no score can be typed here any more. Reopen only to save scores that were typed before, and still wait on a device.',
              'Until you finalize again, the grades are not final, and report cards may lack them.',
            ]
              .filter(Boolean)
              .join(' '),
            confirmLabel: 'Reopen',
            danger: true,
          });
          if (!confirmed) return undefined;
          const { message } = await setFinalized(load, period, false);
          // Possible only now that the term is open; the reload comes after it, so that it can
          // bring these scores too.
          await latest.current.settle();
          await latest.current.reload();
          return message;
        };
        // Scores typed too late for a finalized term can be saved once it is open again.
        if (latest.current.record?.is_finalized) return once(reopen);
        return afterScores(async () => {
          await requireDelivered(actorId, load);
          // The checks and the question's counts rest on a fresh answer, since the record on the
          // page may lack what another device has saved.
          const record = await getClassRecord(load, period);
          // Only an explicit false stops the finalization; a record without this field goes on.
          // With two requirements A and B in term 2, the text is “Add A, B to Term 2 before
          // finalizing.”
          if (record.component_complete === false) {
            const missing = record.completion_requirements?.join(', ');
            throw new ShownError(`Add ${missing} to Term ${period} before finalizing.`);
          }
          const ungraded = ungradedLearners(record);
          const confirmed = await latest.current.confirmAction({
            title: `Finalize the grades of Term ${period}?`,
            text: [
              className && `${className}.`,
              'They are released to learners and families, and the record is locked.',
              withoutGrade(ungraded),
              blankScores(record),
              blankCriteria(record),
            ]
              .filter(Boolean)
              .join(' '),
            confirmLabel: 'Finalize',
            danger: ungraded.length > 0,
          });
          if (!confirmed) return undefined;
          const { message, data } = await setFinalized(load, period, true);
          await latest.current.reload();
          // A server that answers who is without a grade names them in its message.
          return data?.ungraded_learners ? message : [message, withoutGrade(ungraded)].join(' ').trim();
        });
      },

      togglePartialGrades: async () => {
        // The state that is wanted, not the present one: without a record or a setting it is true,
        // and so leads to the question. Hiding the grades again needs no consent.
        const shown = !latest.current.record?.show_partial_grades;
        const confirmed =
          !shown ||
          (await latest.current.confirmAction({
            title: 'Show partial grades?',
            text: 'All learners of this class, their families and the adviser will see the grades as they stand now, in every term that you teach here, marked as not final.',
            confirmLabel: 'Show to families',
          }));
        // The question is asked outside `once`, so declining it leaves the page's current message
        // alone, and the lock is free while the dialog is open.
        if (!confirmed) return;
        await afterScores(async () => {
          const message = await setPartialGradesShown(target().load, shown);
          await latest.current.reload();
          return message;
        });
      },

      saveItem: async (draft: GradeItemDraft, item?: GradeItem | null, handOver = asIs) => {
        const { record, confirmAction } = latest.current;
        // A new item is never scored, so neither question below comes up for it. An existing one
        // counts as scored as soon as one learner has a value that isn't empty.
        const isScored =
          item &&
          (isScoredElsewhere(item) ||
            record?.students.some(({ scores }) => scoreValueOf(scores?.[item.id]) !== ''));
        const confirmed =
          !isScored ||
          !isRearranged(item, draft) ||
          (await confirmAction({
            title: 'Change this activity’s groups?',
            text: 'This activity already has grades. Changing its groups keeps each learner’s existing score but changes future group grading.',
            confirmLabel: 'Change groups',
          }));
        if (!confirmed) return {};
        const dropped = item ? scoredCriteriaDropped(item, draft, record?.students ?? []) : [];
        const isSure =
          !item ||
          dropped.length === 0 ||
          (await confirmAction({
            title: 'Remove scored criteria?',
            text: `Learners already have points for ${dropped.map((name) => `“${name}”`).join(', ')}. They will be deleted and can’t be brought back. ${alsoChanged(item)}`.trim(),
            confirmLabel: 'Remove points',
            danger: true,
          }));
        // Declining answers the same empty object as a save without conflicts.
        if (!isSure) return {};
        return saveForm(async () => {
          const { queued, response } = await handOver(sendItem(target(), draft, item));
          // An answer with id 7 and no unmarked days makes the new item 7; one without an id makes
          // it “waiting”; unmarked days make it null.
          const { id, unmarked_days } = unwrapResponseData<SavedItem>(response);
          // On a slow device, too, the focus is back on the page before a text asks where it is.
          flushSync(() => {
            latest.current.closeDialog();
            // Whoever is in a cell would read of missing marks in its small corner.
            const entered = unmarked_days?.length ? null : (id ?? 'waiting');
            if (!item) latest.current.onItemAdded(entered, draft.component);
          });
          if (queued) return 'Assessment item encrypted on this device and queued for synchronization.';
          await latest.current.reload();
          // This message takes the place of the one about missing marks.
          if (item && draft.assignment_mode !== 'individual') {
            return `Groups and members updated for “${draft.title}” only. Other performance activities were not changed.`;
          }
          const said = item ? 'Assessment item updated.' : 'Assessment item added.';
          return `${said} ${withoutMarks(unmarked_days)}`.trim();
        });
      },

      deleteItem: (item: GradeItem) =>
        afterScores(async () => {
          const { load, period } = target();
          const { record: open } = latest.current;
          // What the question counts may have been scored since this page was opened.
          const isCounted = item.scores_elsewhere || (open && hasNamesake(open, item));
          // The extra request is made only when the question has something to count; otherwise
          // null leaves that sentence out.
          const record = isCounted ? await getClassRecord(load, period) : null;
          // If the fresh record no longer has the item, the question is worded from the one on the
          // page.
          const shown = record?.items.find(({ id }) => id === item.id) ?? item;
          const confirmed = await latest.current.confirmAction({
            title: 'Delete assessment item?',
            text: [
              `Delete “${item.title}” and all of its encoded scores?`,
              record && tellApart(record, shown),
              alsoChanged(shown),
            ]
              .filter(Boolean)
              .join(' '),
            confirmLabel: 'Delete item',
            danger: true,
          });
          if (!confirmed) return undefined;
          await deleteItem(load, item.id).catch((failure) => {
            // It may have gone with a first try whose answer was lost.
            void latest.current.reload();
            throw failure;
          });
          await latest.current.reload();
          return undefined;
        }),

      importQuilletScores: (choice: ScoreImport) =>
        afterScores(async () => {
          const { load, period } = target();
          const message = await importExamScores(load, period, choice).catch((failure) => {
            if (firstOutcome(failure)) void latest.current.reload();
            throw failure;
          });
          // Not reached on failure, so the dialog then stays open with the user's choice.
          latest.current.closeDialog();
          await latest.current.reload();
          return message ?? 'Quillet exam scores imported into the class record.';
        }),
    };
  }, [once]);

  // `once` is handed out as well, so that other writes can share this lock and this way of
  // reporting.
  return { ...operations, once, busy };
}

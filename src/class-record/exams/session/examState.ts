import type { ExamSession, LaunchedExam } from '../records';
import type { PendingExamSubmission } from './submissionStore';

export type Catalogue = {
  phase: 'catalogue';
  /** The examination that the learner wants to open. */
  launching: number | null;
  error: string;
};

/** The server lets the learner in; the rules are to be read first. */
export type Warning = {
  phase: 'warning';
  launch: LaunchedExam;
  /** With its subject: the examinations of a term often share one title. */
  title: string;
  starting: boolean;
  error: string;
};

export type Answering = {
  phase: 'answering';
  session: ExamSession;
  /** The current one of the shown questions. */
  position: number;
  /** The next page is on its way. */
  loading: boolean;
  /** The answers are being stored, to be sent. */
  submitting: boolean;
  error: string;
};

export type Synchronizing = {
  phase: 'synchronizing';
  submission: PendingExamSubmission;
  sending: boolean;
  /** The first round of tries is over. */
  tried: boolean;
  message: string;
  error: string;
};

/** Over for this page, with a receipt or without. */
export type Ended = { phase: 'ended'; exam: { title: string }; recorded: boolean; message: string };

/** What the page may show, from the list of examinations to the receipt. */
export type ExamState = Catalogue | Warning | Answering | Synchronizing | Ended;

export const catalogue: Catalogue = { phase: 'catalogue', launching: null, error: '' };

/** The questions are open, or have just been handed in: nothing may come between. */
export const isExamOpen = (state: ExamState): boolean =>
  state.phase === 'answering' || (state.phase === 'synchronizing' && !state.tried);

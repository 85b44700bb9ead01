/*
 * Draws the shown page of an attempt and passes what is written there to the run. React does not
 * hold the field values: they are filled in from `run.answers()` when questions arrive and read
 * back from the page on each input. That is why hidden questions stay mounted, so that one reading
 * covers the whole page. Turning, opening the next page and handing in go through the run, and its
 * new state comes back as `state`.
 */
import { ArrowLeft, ArrowRight, Send, ShieldAlert } from 'lucide-react';
import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { keepScreenOn } from '@/app/keepScreenOn';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { Notice } from '@/app/ui/Notice';
import { PageHeader } from '@/app/ui/PageHeader';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { useRest } from '@/app/ui/useRest';
import type { ExamSession } from '../records';
import { answeredQuestions, answersInWords, collectExamResponses, fillExamFields } from './examFields';
import type { ExamRun } from './examRun';
import type { Answering } from './examState';
import { questionNumber, viewOf } from './examView';
import { submitQuestion } from './handInQuestions';
import { watchExamIntegrity } from './integrityMonitor';
import { QuestionNavigation } from './QuestionNavigation';
import { sanitizeQuestionHtml } from './sanitizeQuestionHtml';

/** The questions of an open attempt. All shown ones stay in the page, the current one is seen. */
export function ExamQuestions({ run, state }: { run: ExamRun; state: Answering }) {
  const { session, position, loading, submitting, error } = state;
  const view = useMemo(() => viewOf(session), [session]);
  // Kept until the session changes, because a new array sets off the layout effect below. That
  // effect refills the fields and sets state, so an array built on each render could keep it
  // running.
  const questions = useMemo(
    () => view.questions.map(({ slot, html }) => ({ slot, html: sanitizeQuestionHtml(html) })),
    [view],
  );
  const sheet = useRef<HTMLDivElement>(null);
  const [answered, setAnswered] = useState<ReadonlySet<number>>(new Set());

  const takeAnswers = () => {
    const shown = sheet.current;
    if (!shown) return;
    // The answers in words are passed as a function, since this runs on each input and the wording
    // is needed only when a page or the exam is handed in.
    run.answer(collectExamResponses(shown), () => answersInWords(shown));
    setAnswered(answeredQuestions(shown));
  };
  // Lets the layout effect call the latest `takeAnswers` without depending on it; as a dependency
  // it would refill the fields on each render.
  const take = useRef(takeAnswers);
  take.current = takeAnswers;

  // biome-ignore lint/correctness/useExhaustiveDependencies: new questions come with empty fields
  useLayoutEffect(() => {
    // Filling comes before taking. The other way round, the empty new fields would be read first
    // and passed to the run as the learner's answers.
    if (sheet.current) fillExamFields(sheet.current, run.answers());
    take.current();
  }, [run, questions]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: it grants time to settle whenever a page is asked for or arrives
  useEffect(() => watchExamIntegrity((reason) => void run.submit(reason)), [run, session, loading]);
  useEffect(keepScreenOn, []);

  useHeadingFocus(sheet, session, position);

  const isBusy = loading || submitting;
  // With two questions, position 1 is the last, as 1 >= 2 - 1. A page without questions counts as
  // last too, as 0 >= -1, so the learner can still go on or submit.
  const isLast = position >= questions.length - 1;
  const number = questionNumber(view, position);
  useRest(number);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: session.exam.title });

  async function submit() {
    // Progress is read at the click, so the dialog counts the blanks of that moment. “Save &
    // continue” and the integrity monitor call `run.submit` without asking, the monitor with its
    // reason.
    if (await confirmAction(submitQuestion(run.progress()))) await run.submit();
  }

  return (
    <div className="exam">
      <PageHeader
        eyebrow="Tavrel · secure Quillet exam"
        title={session.exam.title}
        description={`Question ${number} of ${view.total}. Your answers stay on this page until submission.`}
      />
      <p className="exam__rule">
        <ShieldAlert size={16} aria-hidden />
        Do not switch apps or tabs, minimize, or take a screenshot. A detected event submits the exam
        automatically.
      </p>
      <QuestionNavigation
        slots={questions.map(({ slot }) => slot)}
        offset={view.offset}
        position={position}
        answered={answered}
        onTurn={run.turnTo}
      />
      {/* At rest while its answers travel: what was changed then would miss the page. */}
      <div className="exam__sheet" ref={sheet} onInput={takeAnswers} inert={isBusy}>
        {questions.map(({ slot, html }, at) => (
          <section key={slot} hidden={at !== position} aria-hidden={at !== position} data-slot={slot}>
            <h2 tabIndex={-1}>Question {view.offset + at + 1}</h2>
            {/* biome-ignore lint/security/noDangerouslySetInnerHtml: it has been cleaned */}
            <div className="exam__question" dangerouslySetInnerHTML={{ __html: html }} />
          </section>
        ))}
      </div>
      {error && (
        <div ref={bringIntoView}>
          <Notice tone="danger">{error}</Notice>
        </div>
      )}
      <footer className="exam__footer">
        <Button icon={ArrowLeft} disabled={position === 0 || isBusy} onClick={() => run.turnTo(position - 1)}>
          Previous
        </Button>
        {!isLast ? (
          <Button
            variant="primary"
            icon={ArrowRight}
            disabled={isBusy}
            onClick={() => run.turnTo(position + 1)}
          >
            Next question
          </Button>
        ) : view.hasNextPage ? (
          <Button variant="primary" icon={ArrowRight} busy={isBusy} onClick={() => run.submit()}>
            {loading ? 'Saving answer…' : 'Save & continue'}
          </Button>
        ) : (
          <Button variant="primary" icon={Send} busy={isBusy} onClick={submit}>
            {submitting ? 'Submitting…' : 'Submit exam'}
          </Button>
        )}
      </footer>
      {confirmationModal}
    </div>
  );
}

/** A question that is turned to is read out, and seen from its start. */
function useHeadingFocus(sheet: RefObject<HTMLElement | null>, session: ExamSession, position: number): void {
  // False only for the first run of the effect, so that opening the exam does not move the focus
  // to a heading.
  const isOpen = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question has another heading
  useEffect(() => {
    // The selector finds the one section that is not hidden, and its heading takes focus because
    // of `tabIndex={-1}`. The session is a dependency as well, since a new page may start at the
    // position where the old one ended: from 0 to 0 the position alone would not run this.
    if (isOpen.current) sheet.current?.querySelector<HTMLElement>('section:not([hidden]) > h2')?.focus();
    isOpen.current = true;
  }, [sheet, session, position]);
}

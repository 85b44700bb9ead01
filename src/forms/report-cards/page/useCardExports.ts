/*
 * Runs the PDF downloads of the report cards and tells how far they are. Each download method
 * passes its work to start, which gives it an abort signal and a progress callback and gets back
 * the sentence that tells how it ended. Section downloads first read the cards of the whole list
 * through readCards and then write one file, so step counts learners first and pages afterwards.
 * The running ref holds the controller that both cancel and the unmount use.
 */
import { useEffect, useRef, useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { exportFailure } from '../../kit/exportFailure';
import { getReport, type SchoolFormReport } from '../api';
import type { ExportProgress } from '../exportCards';

/**
 * What is being worked on isn't counted in done: page 3 of 8 gives done 2.
 */
type Step = { text: string; done: number; total: number };
type Listed = { id: number; name: string };
type CardForm = 'sf9' | 'sf9b';

/** As many as a weak network carries at the same time. */
const requestsAtOnce = 4;

/**
 * Reads the cards in batches, the next one only after the whole batch has arrived. With 10
 * learners the batches are 4, 4 and 2, and progress is told as 1, 5 and 9 of 10. An empty list
 * gives an empty result without a request.
 */
async function readCards(
  form: CardForm,
  section: Listed,
  learners: readonly Listed[],
  { signal, onProgress }: ExportProgress,
) {
  const reports: SchoolFormReport[] = [];
  while (reports.length < learners.length) {
    // Stops between batches, when no request is open to notice the signal.
    signal?.throwIfAborted();
    const next = learners.slice(reports.length, reports.length + requestsAtOnce);
    onProgress?.(reports.length + 1, learners.length);
    // Promise.all keeps the order of the learners, so the cards follow the list; one failed
    // request fails the whole read.
    reports.push(...(await Promise.all(next.map(({ id }) => getReport(form, section.id, id, signal)))));
  }
  return reports;
}

export type CardExports = ReturnType<typeof useCardExports>;

/**
 * The report cards as PDF files, one export at a time. How one has ended is forgotten once another learner is `shown`; one
 * under way goes on.
 */
export function useCardExports(shown?: number) {
  const { busy, outcome, run, clear } = useOperation(undefined, { inTurn: true });
  useEffect(() => {
    // Closing a learner leaves shown undefined, and the outcome stays to be read.
    if (shown) clear();
  }, [shown, clear]);
  const [step, setStep] = useState<Step | null>(null);
  const running = useRef<AbortController | null>(null);
  // The ref is read at unmount, not at mount, so the abort reaches the export that runs by then.
  useEffect(() => () => running.current?.abort(), []);

  function start(fallback: string, make: (progress: ExportProgress) => Promise<string>) {
    return run('export', async () => {
      const controller = new AbortController();
      running.current = controller;
      const { signal } = controller;
      const onProgress = (page: number, pages: number) =>
        setStep({ text: `Preparing page ${page} of ${pages}`, done: page - 1, total: pages });
      try {
        return await make({ signal, onProgress });
      } catch (failure) {
        // Whatever fails after an abort counts as the cancellation, and ends as a plain message
        // instead of an error.
        if (signal.aborted) return 'The download was cancelled.';
        throw exportFailure(failure, fallback);
      } finally {
        // Runs on success, failure and cancellation alike, so no stale progress is left.
        setStep(null);
      }
    });
  }

  // Takes over the signal alone and reports learners in place of pages.
  const readSection = (
    form: CardForm,
    section: Listed,
    learners: readonly Listed[],
    { signal }: ExportProgress,
  ) =>
    readCards(form, section, learners, {
      signal,
      onProgress: (done, total) =>
        setStep({ text: `Reading learner ${done} of ${total}`, done: done - 1, total }),
    });

  return {
    saving: busy !== null,
    outcome,
    step,
    cancel: () => running.current?.abort(),

    downloadFilledSf9Pdf: (data: SchoolFormReport) =>
      start('The SF9 PDF could not be downloaded.', async (progress) => {
        // Loads the PDF code when an export needs it rather than with the page; the import at the
        // top is of a type and brings in no code.
        const { exportSf9Pdf } = await import('../exportCards');
        const name = `SF9-${data.student.name || 'learner'}`;
        const { filename } = await exportSf9Pdf([data], { name, ...progress });
        return `${filename} downloaded as two portrait A4 pages.`;
      }),

    downloadBlankSf9Pdf: (data: SchoolFormReport) =>
      start('The blank-grade SF9 PDF could not be downloaded.', async (progress) => {
        const { exportSf9Pdf } = await import('../exportCards');
        const name = `SF9-${data.student.name || 'learner'}-blank-grades`;
        const { filename } = await exportSf9Pdf([data], { name, blankGrades: true, ...progress });
        return `${filename} downloaded with learner details and blank grade fields.`;
      }),

    downloadBlankSf9bPdf: (data: SchoolFormReport) =>
      start('The blank SF9B PDF could not be downloaded.', async (progress) => {
        const { exportSf9bPdf } = await import('../exportCards');
        const name = `SF9-${data.student.name || 'learner'}-blank-grades`;
        const { filename } = await exportSf9bPdf([data], { name, blankGrades: true, ...progress });
        return `${filename} downloaded with two imposed pages and blank grade fields.`;
      }),

    downloadSectionBlankSf9bPdf: (section: Listed, learners: readonly Listed[]) =>
      start('The all-learner blank SF9 PDF could not be downloaded.', async (progress) => {
        const { exportSf9bPdf } = await import('../exportCards');
        const reports = await readSection('sf9b', section, learners, progress);
        const name = `SF9-${section.name || 'section'}-all-blank`;
        const { filename, pages } = await exportSf9bPdf(reports, { name, blankGrades: true, ...progress });
        return `${filename} downloaded for ${reports.length} learners (${pages} imposed pages).`;
      }),

    downloadSectionPdf: (form: CardForm, section: Listed, learners: readonly Listed[]) =>
      start('The all-learner SF9 PDF could not be downloaded.', async (progress) => {
        const { exportSf9Pdf, exportSf9bPdf } = await import('../exportCards');
        const reports = await readSection(form, section, learners, progress);
        const name = `SF9-${section.name || 'section'}-all`;
        const save = form === 'sf9b' ? exportSf9bPdf : exportSf9Pdf;
        const { filename, pages } = await save(reports, { name, ...progress });
        return `${filename} downloaded for ${reports.length} learners (${pages} pages).`;
      }),
  };
}

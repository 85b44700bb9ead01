/*
 * Keeps the state of the honors page: filters in the address, the register loaded for them, the
 * rows left after filtering, the opened row and the outcome of the last write. A change of period
 * or subsection loads a new register, while grade, section and search narrow the rows already
 * loaded. Issuing and revoking both go through write, which reloads the register afterwards
 * whether they succeed or fail.
 */
import { useMemo, useState } from 'react';
import { decidedAtOnce } from '@/app/http/lostAnswers';
import type { SaveOptions } from '@/app/http/recordsAt';
import { describeRequestError } from '@/app/http/reply';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import type { Outcome } from '@/app/http/useOperation';
import type { SectionFilter } from '@/directory/sectionFilter';
import { sortLearnersMaleFirst } from '@/papers/learnerOrder';
import { getHonorsRegister, issueCertificate, revokeCertificate } from '../api';
import type { HonorsCandidateRegister, HonorsCandidateRow } from '../records';
import { certificateRowKey } from '../registerRows';
import { useStateOf } from '../useStateOf';
import { type CandidateSection, filterCandidates } from './candidates';

export const periods = ['1', '2', '3'];

/**
 * One shared array, so that sections keeps its identity from render to render before the first
 * register arrives.
 */
const noSections: readonly CandidateSection[] = [];

export type HonorsCandidates = ReturnType<typeof useHonorsCandidates>;

export function useHonorsCandidates() {
  // While other candidates are computed, the frame around them stays as it is.
  const [frame, setFrame] = useState<HonorsCandidateRegister | null>(null);
  const sections = frame?.sections ?? noSections;
  // Without a frame the possible values are not known yet, hence undefined and not an empty list.
  // With sections of grades 7 and 8 the list is "", "7", "8", where "" stands for no choice.
  const known = (of: (section: CandidateSection) => string | number) =>
    frame ? ['', ...sections.map((section) => String(of(section)))] : undefined;
  // The section falls back from base_name to name just as filterSections does; if the two
  // differed, a section without subsections could be chosen but not matched.
  const address = useAddressFilters(
    { period: '1', grade: '', section: '', subsection: '', search: '' },
    {
      period: periods,
      grade: known(({ grade_level }) => grade_level),
      section: known(({ base_name, name }) => base_name || name),
      subsection: known(({ id }) => id),
    },
  );
  const { period, grade, section, subsection, search } = address.filters;
  // Search, grade and section are left out of the list, so typing does not ask the server again.
  const register = useLoad((signal) => getHonorsRegister(period, subsection, signal), [period, subsection]);
  // Set while rendering, which React allows for a component's own state under a condition. The
  // comparison with the frame is what ends the repetition; without it the render would loop.
  if (register.data && register.data !== frame) setFrame(register.data);

  // Number('') is 0, which filterCandidates reads as no choice.
  const filter = { grade: Number(grade), base: section, subsection: Number(subsection), search };
  // A whole school is put in order once, not at every letter of the search.
  const items = useMemo(() => sortLearnersMaleFirst(register.data?.items), [register.data]);
  const rows = filterCandidates(items, sections, filter);
  // Only the key is kept. The row itself is looked up at each render among all items of the
  // register, so a reload brings its fresh values into the dialog, and a search that hides the row
  // does not close it.
  const [openedKey, setOpened] = useStateOf<string | null>(`${period} ${subsection}`, null);
  const [outcome, setOutcome] = useState<Outcome | null>(null);

  /** Says on the page how a row's write ended. It may have reached the server even if it failed: the register tells. */
  async function write(change: () => Promise<void>, done: string) {
    // Clears the last message first, so that an old success is not read as the answer to this
    // write.
    setOutcome(null);
    try {
      await change();
    } catch (failure) {
      setOutcome({ text: describeRequestError(failure), failed: true });
      // Not awaited, so the caller hears of the failure without waiting for the register.
      void register.reload();
      // Thrown again because the caller would otherwise take the write for done.
      throw failure;
    }
    setOutcome({ text: done, failed: false });
    // The message is set before the reload, but the promise settles after it, so a caller that
    // awaits the write goes on when the reload has ended.
    await register.reload();
  }

  return {
    frame,
    register,
    sections,
    period,
    filter,
    rows,
    page: address.page,
    setPage: address.setPage,
    choosePeriod: (chosen: string) => address.set({ period: chosen }),
    // Choosing a base also chooses its first subsection: base "A" with a first id of 12 sets the
    // subsection to "12". Without a base the subsection is emptied, so none is left over from an
    // earlier choice.
    chooseSections(next: SectionFilter, first: { id: number } | undefined) {
      address.set({
        grade: next.grade ? String(next.grade) : '',
        section: next.base,
        subsection: next.base && first ? String(first.id) : '',
      });
    },
    // An id of 0 means all subsections and is stored as an empty string.
    chooseSubsection: (id: number) => address.set({ subsection: id ? String(id) : '' }),
    find: (text: string) => address.set({ search: text }),
    outcome,
    opened: register.data?.items.find((row) => certificateRowKey(row) === openedKey),
    // Opening a row wipes the last outcome; closing leaves it, so the message of a write made in
    // the dialog can still be read on the page.
    open(row: HonorsCandidateRow | null) {
      if (row) setOutcome(null);
      setOpened(row && certificateRowKey(row));
    },
    // Passes along the certificate the row already has, if any, and turns the period into a
    // number, since the address holds text.
    issue: ({ id, section_id, certificate }: HonorsCandidateRow) =>
      write(
        () =>
          decidedAtOnce(
            issueCertificate('honors', { student_id: id, section_id, period: Number(period) }, certificate),
          ),
        'Certificate issued with a verifiable serial number.',
      ),
    revoke: (certificate: number, reason: string, options: SaveOptions) =>
      write(
        () => revokeCertificate('honors', certificate, reason, options),
        'Certificate revoked; the audit history was preserved.',
      ),
  };
}

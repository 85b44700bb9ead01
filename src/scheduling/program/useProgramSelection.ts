import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { type ClassProgramOptions, getProgramOptions, type ProgramSection } from '../programApi';
import { changeFilter, isOffered, openingFilter, type ProgramFilter, shownSections } from './programFilter';

type ProgramSelection = {
  options: Loaded<ClassProgramOptions>;
  /** Those that have classes now. */
  sections: ProgramSection[];
  /** Those that had a program in the term. */
  listed: ProgramSection[];
  filter: ProgramFilter;
  choose: (key: keyof ProgramFilter, value: string) => void;
  /** Whichever grade and section are chosen. */
  showSection: (id: number) => void;
  term: number;
  setTerm: (term: number) => void;
  /** The subsections whose programs are to be loaded. */
  shown: ProgramSection[];
};

const noSections: ProgramSection[] = [];

/** The subsection that the address names; links of the Data Quality Center have its id by the name of other pages. */
export const linkedSection = (query: URLSearchParams): string =>
  query.get('section') ?? query.get('section_id') ?? '';

const readTerm = (text: string | null) => ([1, 2, 3].includes(Number(text)) ? Number(text) : null);

/** Which programs the page shows: those that the address names, until the user chooses others. */
export function useProgramSelection(
  advisorySections: readonly number[],
  selectable: boolean,
): ProgramSelection {
  const [query] = useSearchParams();
  const link = { section: linkedSection(query), subject: query.get('subject') ?? '' };
  const linkedTerm = readTerm(query.get('term'));
  const address = JSON.stringify([link, linkedTerm]);

  const options = useLoad(getProgramOptions, [address], { keepAs: 'program options' });
  const all = options.data?.sections ?? noSections;

  const [chosenFilter, setFilter] = useState<{ address: string; filter: ProgramFilter }>();
  const [chosenTerm, setTerm] = useState<{ address: string; term: number }>();

  const term =
    (chosenTerm?.address === address ? chosenTerm.term : (linkedTerm ?? chosenTerm?.term)) ??
    readTerm(String(options.data?.current_term)) ??
    1;
  const listed = all.filter(({ last_term = term }) => last_term >= term);

  const before = chosenFilter?.filter;
  const opening = { link, before, advisorySections, selectable };
  const filter =
    before && chosenFilter.address === address && isOffered(listed, before)
      ? before
      : openingFilter(listed, opening);

  return {
    options,
    sections: all.filter(({ last_term }) => !last_term),
    listed,
    filter,
    choose: (key, value) => setFilter({ address, filter: changeFilter(filter, key, value) }),
    showSection: (id) => {
      const asked = { section: String(id), subject: filter.subject };
      setFilter({ address, filter: openingFilter(listed, { ...opening, link: asked }) });
    },
    term,
    setTerm: (next) => setTerm({ address, term: next }),
    shown: shownSections(listed, filter),
  };
}

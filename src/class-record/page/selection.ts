/** What the page's address names; 0 stands for nothing named. */
export type Selection = {
  load: number;
  /** 0 until the load is known that runs now. */
  term: number;
  /** The section to prefer when no load is named. */
  section: number;
  /** An assessment whose scoring dialog opens with the record, and the learner to score there. */
  item: number;
  learner: number;
};

export type RecordView = 'term' | 'final';

const numberOf = (text: string | null) => Number(text) || 0;

export function readSelection(query: URLSearchParams): Selection {
  return {
    load: numberOf(query.get('load')),
    term: numberOf(query.get('period') ?? query.get('term')),
    section: numberOf(query.get('section_id')),
    item: numberOf(query.get('item')),
    learner: numberOf(query.get('student')),
  };
}

export function readView(query: URLSearchParams): RecordView {
  return [query.get('view'), query.get('tab')].includes('final') ? 'final' : 'term';
}

export function recordAddress(
  load: number,
  term: number,
  score?: Pick<Selection, 'item' | 'learner'>,
): string {
  const record = `/class-record?load=${load}&period=${term}`;
  return score?.item ? `${record}&item=${score.item}&student=${score.learner}` : record;
}

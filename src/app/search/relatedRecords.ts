/** What a page is about; what it leaves out is taken from the present address. */
export type RelatedScope = {
  sectionId?: number | string | null;
  /** YYYY-MM-DD */
  date?: string | null;
  /** YYYY-MM */
  month?: string | null;
  term?: number | string | null;
};

export type RelatedRecord = 'attendance' | 'sf2' | 'sections' | 'students' | 'teachers' | 'class-record';

function address(path: string, parameters: Record<string, string>): string {
  const filled = Object.entries(parameters).filter(([, value]) => value);
  return filled.length > 0 ? `${path}?${new URLSearchParams(filled)}` : path;
}

/** The pages that show the same section, day and term from another side. */
export function relatedRecords(scope: RelatedScope, query: URLSearchParams) {
  const value = (given: number | string | null | undefined, name: string) =>
    String(given || query.get(name) || '');
  const section_id = value(scope.sectionId, 'section_id');
  const date = value(scope.date, 'date');
  const month = value(scope.month, 'month') || date.slice(0, 7);
  const term = value(scope.term, 'term');
  const day = date || (month && `${month}-01`);
  const links: [RelatedRecord, string, string][] = [
    ['attendance', 'Daily attendance', address('/attendance', { section_id, date: day, term })],
    // A day's term would leave out the rest of its month.
    ['sf2', 'SF2 report', address('/attendance/sf2', { section_id, ...(month ? { month } : { term }) })],
    ['sections', 'Sections', address('/sections', { section: section_id })],
    ['students', 'Learners', address('/students', { section_id })],
    ['teachers', 'Teachers', address('/teachers', { section_id })],
    ['class-record', 'Class record', address('/class-record', { section_id, term })],
  ];
  return links.map(([key, label, to]) => ({ key, label, to }));
}

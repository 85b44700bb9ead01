export const issuanceTypes = {
  division_memo: 'Division memorandum',
  office_memo: 'Office memorandum',
  division_advisory: 'Division advisory',
  morvad_order: 'Morvad order',
  morvad_advisory: 'Morvad advisory',
} as const;

export type IssuanceType = keyof typeof issuanceTypes;

/** One order, memorandum or advisory of the department. */
export type Issuance = {
  id: number;
  /** Usually an `IssuanceType`; the department may have added another. */
  type: string;
  source: string;
  title: string;
  description: string | null;
  /** The place where a search found its words. */
  search_snippet: string | null;
  issued_at: string | null;
  /** The server has the PDF already, and finds what is in it. */
  cached: boolean;
  source_url: string | null;
};

export type IssuanceList = {
  data: {
    data: Issuance[];
    current_page: number;
    last_page: number;
    per_page: number;
    total: number;
  };
  /** Over all that match, not only the page. */
  meta: {
    matching_total?: number;
    cached_total?: number;
    type_counts?: Partial<Record<string, number>>;
  };
};

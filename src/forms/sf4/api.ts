import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { Signatory } from '@/papers/signatoryName';
import type { MovementFigures, SexTriple } from '../api';

type Text = string | null;

/** What School Form 4 says of a section, a grade, a level or the school. */
export type Sf4Figures = {
  registered?: SexTriple;
  attendance?: { daily_average?: SexTriple; percentage?: SexTriple };
  /** Learners no longer participating. */
  nlpa?: MovementFigures;
  transferred_out?: MovementFigures;
  transferred_in?: MovementFigures;
};

export type Sf4Section = Sf4Figures & {
  grade_level: number;
  grade_name?: Text;
  section?: Text;
  /** The section whose SF2 the figures come from, for a subsection. */
  source_section?: Text;
  adviser?: Text;
  /** How many class days its averages leave out, as most of the class has no attendance on them. */
  days_left_out?: number;
};

type Sf4Grade = Sf4Figures & { grade_level: number; grade_name?: Text };

type Total = { total?: number };

/** The school's month with every figure as the server computed it. */
export type Sf4Report = {
  month: string;
  generated_at?: Text;
  school?: {
    /** The official one. */
    school_id?: string | number | null;
    school_name?: Text;
    region_name?: Text;
    province_name?: Text;
    principal_name?: Text;
    /** The same with the name in parts. */
    principal?: Signatory;
  } | null;
  school_year?: { year_label?: Text; start_date?: Text; end_date?: Text } | null;
  rows: Sf4Section[];
  grade_summaries?: Sf4Grade[];
  level_summaries?: { JHS?: Sf4Figures; SHS?: Sf4Figures } | null;
  total?: Sf4Figures;
  mortality?: { previous?: Total; month?: Total; end?: Total } | null;
};

type Options = {
  /** The user asks for a fresh consolidation. */
  refresh?: boolean;
  signal?: AbortSignal;
};

export async function getSf4Report(
  month: string,
  { refresh = false, signal }: Options = {},
): Promise<Sf4Report> {
  const params = { month, ...(refresh && { refresh: 1 }) };
  return unwrapResponseData(await apiClient.get('/tavrel/reports/sf4', { params, signal, timeout: 120_000 }));
}

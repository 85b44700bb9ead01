import type { Choice } from '@/app/ui/ChoiceField';
import type { DirectoryOptions } from './records';

/** Where a section of Grade 11 or 12 stands in its curriculum. Ids are texts, as the form's controls have them. */
export type Placement = {
  track_id: string;
  strand_id: string;
  specialization_id: string;
  specialization_subject_id: string;
  /** What is typed into the specialization field. */
  specialization: string;
};

export const noPlacement: Placement = {
  track_id: '',
  strand_id: '',
  specialization_id: '',
  specialization_subject_id: '',
  specialization: '',
};

export type CurriculumFamily = 'sshs' | 'k12';
export type Specialization = { id: number; code: string; name: string; nc_level?: string | null };
type Track = DirectoryOptions['tracks'][number];
export type PlacementOptions = Pick<
  DirectoryOptions,
  'tracks' | 'strands' | 'specializations' | 'sshs_specializations'
>;

export const familyOf = (code: string): CurriculumFamily => (code.startsWith('sshs') ? 'sshs' : 'k12');

/** Strands are chosen in the former curriculum alone, which only Grade 12 still has. */
export const hasStrands = (grade: number, family: CurriculumFamily) => grade === 12 && family === 'k12';

export function isTechnical(track: Pick<Track, 'code' | 'name'> | undefined): boolean {
  return /tvl|tech/i.test(`${track?.code ?? ''} ${track?.name ?? ''}`);
}

/** Only the technical track goes down to a specialization. */
export const hasSpecializations = ({ tracks }: PlacementOptions, { track_id }: Placement) =>
  isTechnical(tracks.find(({ id }) => String(id) === track_id));

export function trackChoices(tracks: readonly Track[], grade: number): Choice[] {
  return tracks.map((track) => ({
    value: String(track.id),
    label: grade === 11 && isTechnical(track) ? 'Technical-Professional (TechPro)' : track.name,
  }));
}

export function strandChoices(strands: DirectoryOptions['strands'], trackId: string): Choice[] {
  return strands
    .filter((strand) => String(strand.track_id) === trackId)
    .map(({ id, code, name }) => ({ value: String(id), label: codeAndName({ code, name }) }));
}

export const codeAndName = ({ code, name }: { code?: string; name: string }) =>
  code ? `${code} — ${name}` : name;

/** What the specialization field suggests. */
export function specializationsFor(
  options: Pick<PlacementOptions, 'specializations' | 'sshs_specializations'>,
  family: CurriculumFamily,
  strandId: string,
): Specialization[] {
  if (family === 'sshs') return options.sshs_specializations;
  return options.specializations.filter((entry) => String(entry.strand_id) === strandId);
}

/** The placement with the typed text, and with the id that it names, if it names one. */
export function withSpecialization(
  placement: Placement,
  text: string,
  offered: readonly Specialization[],
  family: CurriculumFamily,
): { placement: Placement; match?: Specialization } {
  const normal = (value: string) => value.trim().toLowerCase();
  const match = offered.find((entry) =>
    [codeAndName(entry), entry.name, entry.code].some((name) => normal(name ?? '') === normal(text)),
  );
  const id = match ? String(match.id) : '';
  return {
    match,
    placement: {
      ...placement,
      specialization: text,
      specialization_id: family === 'k12' ? id : '',
      specialization_subject_id: family === 'sshs' ? id : '',
    },
  };
}

/** COOKERY of SSHS_G11_TP_COOKERY */
export function specializationShortName({ code, name }: Specialization): string {
  return (code || name)
    .replace(/^(K12|SSHS)(_G1[12])?_(TP|TVL)_?/i, '')
    .replace(/[()]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

export const placementIds = ({ specialization, ...ids }: Placement) =>
  Object.fromEntries(Object.entries(ids).map(([name, id]) => [name, id ? Number(id) : null])) as Record<
    Exclude<keyof Placement, 'specialization'>,
    number | null
  >;

/** Whether a section of the grade may still follow the former curriculum, and does unless it says otherwise. */
export const hasFormerCurriculum = (
  grade: number,
  year?: { label?: string; is_current?: boolean | number } | null,
): boolean => grade === 12 && Boolean(year?.is_current) && curriculumOf(null, grade, year?.label) === 'k12';

/** The curriculum of a new subsection, when its section doesn't name one. */
export function curriculumOf(code: string | null | undefined, grade: number, yearLabel = '2026'): string {
  if (code) return code;
  return grade === 11 || (grade === 12 && !yearLabel.startsWith('2026')) ? 'sshs' : 'k12';
}

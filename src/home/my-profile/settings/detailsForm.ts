import { normalizeDegreeLevel, parseCredentials } from '@/directory/credentials';
import type { OwnProfile, PersonalDetails, TeacherDetails } from '../records';

/** What the first tab edits. */
export type EditedDetails = PersonalDetails & TeacherDetails & { subject_area_keys: string[] };

const personal = [
  'firstname',
  'middlename',
  'lastname',
  'suffix',
  'email',
  'personal_email',
  'contact_number',
  'birthdate',
] as const;

const service = [
  'employee_id',
  'position',
  'designation',
  'highest_education',
  'education_credentials',
  'appointment_status',
  'vocational_training',
  'national_certificates',
  'license_number',
  'auxiliary_designations',
  'subject_area_keys',
] as const;

/** What the record says, as the form begins: a detail of the service record outweighs that of the account. */
export function editedDetails({ role_profile, ...profile }: OwnProfile): EditedDetails {
  const all = {
    ...profile,
    ...role_profile,
    highest_education: normalizeDegreeLevel(role_profile?.highest_education),
    education_credentials: parseCredentials(profile.education_credentials),
    auxiliary_designations: profile.auxiliary_designations ?? [],
    subject_area_keys: ownSubjectAreas(profile),
  };
  const names = [
    ...personal,
    ...(profile.profile_type === 'teacher' ? service : []),
    ...(profile.profile_type === 'parent' ? (['occupation'] as const) : []),
  ];
  return Object.fromEntries(names.map((name) => [name, all[name] ?? null])) as EditedDetails;
}

/** Those that the teacher has named, beside what follows from the timetable. */
const ownSubjectAreas = ({ subject_areas = [] }: Pick<OwnProfile, 'subject_areas'>) =>
  subject_areas.filter(({ sources }) => sources.includes('self')).map(({ key }) => key);

/** What is another in the profile once these details are saved. */
export function changedBy(saved: EditedDetails, profile: OwnProfile): Partial<OwnProfile> {
  const { subject_area_keys, ...details } = saved;
  if (profile.profile_type !== 'teacher') return details;
  const sourcesOf = new Map(profile.subject_areas?.map(({ key, sources }) => [key, sources]));
  const subject_areas = [...new Set([...sourcesOf.keys(), ...subject_area_keys])].map((key) => ({
    key,
    sources: [
      ...(sourcesOf.get(key) ?? []).filter((source) => source !== 'self'),
      ...(subject_area_keys.includes(key) ? ['self'] : []),
    ],
  }));
  const { position, highest_education } = saved;
  return {
    ...details,
    role_profile: { ...profile.role_profile, position, highest_education },
    subject_areas: subject_areas.filter(({ sources }) => sources.length > 0),
  };
}

/** The list with the entry, or without it when it was there. */
export const toggled = (list: readonly string[], entry: string) =>
  list.includes(entry) ? list.filter((other) => other !== entry) : [...list, entry];

/** Where an area is known from, for whoever wonders why it is there. */
export function sourcesText({ subject_areas = [] }: Pick<OwnProfile, 'subject_areas'>, key: string): string {
  const sources = subject_areas.find((area) => area.key === key)?.sources ?? [];
  return sources.length
    ? sources.map((source) => source.replaceAll('_', ' ')).join(' · ')
    : 'Self-managed profile tag';
}

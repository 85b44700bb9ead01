/*
 * Checks the rules of the profile that need no screen: what is missing and where it is added,
 * which tabs are marked, which details can be edited, and which counts and badges are shown. The
 * people below are shared by the tests, which copy them with changes and do not alter them.
 */
import { expect, it, test } from 'vitest';
import { completionSummary } from '@/app/ui/completion';
import { milestone } from './gameLevel';
import { leadershipBadges } from './learnerOffices';
import { metricCards } from './overview/metricCards';
import { completionPath, lacksCoreDetails, type ProfileHealth, profileCompletion } from './profileCompletion';
import type { OwnProfile } from './records';
import { changedBy, editedDetails } from './settings/detailsForm';
import { tabInAddress, tabsOf } from './settings/profileTabs';

/**
 * The least a profile needs for these tests. The cast hides the absent fields, so a rule that
 * begins to read another one gets undefined here.
 */
const person = {
  profile_type: 'staff',
  firstname: 'Ana',
  lastname: 'Cruz',
  username: 'ana',
  metrics: {},
  student_badges: {},
} as OwnProfile;
/**
 * Has every core detail, the position and the subject through role_profile, so that only health is
 * left open.
 */
const teacher: OwnProfile = {
  ...person,
  profile_type: 'teacher',
  email: 'ana@school.example',
  contact_number: '0917',
  profile_photo_ready: true,
  role_profile: {
    position: 'Teacher I',
    major_specialization: 'English',
    highest_education: 'MA (Master of Arts)',
  },
};
/**
 * Leaves out the section and the enrollment, and has unpaid obligations, which the first row below
 * expects to see listed.
 */
const learner: OwnProfile = {
  ...person,
  profile_type: 'student',
  student_completion: { lrn: '108221200001', sex: 'Female', birthdate: '2013-01-01', grade_level: 7 },
  payment_profile: { complete: false } as OwnProfile['payment_profile'],
};
/**
 * The bmi fits the other values: 55 / 1.6² is 21.484, rounded to 21.48.
 */
const latest = { id: 1, measurement_date: '2026-10-06', height_cm: 160, weight_kg: 55, bmi: 21.48 };

// Each row gives a name for the case, the profile, the health read beside it, the labels expected
// to be missing, and the path. In the first row term 2 is approved and only term 1 is asked for.
test.each<[string, OwnProfile, ProfileHealth, string[], string]>([
  [
    'a learner, whose pending measurement does not count',
    learner,
    {
      learner: {
        history: [
          { term: 1, review_status: 'pending' },
          { term: 2, review_status: 'approved' },
        ],
        terms: [1, 2],
      },
    },
    // biome-ignore format: the list as the card shows it
    ['section', 'enrollment status', 'enrollment date', 'profile photo', 'other learner information',
      'Term 1 approved health record', 'payments current'],
    '/settings/profile?tab=health',
  ],
  [
    'a teacher whose health could not be read',
    teacher,
    {},
    ['height', 'weight'],
    '/settings/profile?tab=health',
  ],
  ['a teacher who has done it all', teacher, { teacher: { latest } }, [], '/settings/profile'],
  ['anyone else', person, {}, ['contact number', 'birthdate', 'profile photo'], '/settings/profile'],
])('tells %s what is missing, and where it is added', (_who, profile, health, missing, path) => {
  // The order is compared too, so moving a field in profileCompletion breaks these rows.
  expect(completionSummary(profileCompletion(profile, health)).missing.map(({ label }) => label)).toEqual(
    missing,
  );
  expect(completionPath(profile, health)).toBe(path);
});

// The marks depend on the profile and on health, while review stays null throughout.
it('marks the tabs where a teacher has something to do', () => {
  // Gives the keys of the marked tabs only, in the order of the tabs.
  const marked = (profile: OwnProfile, health: { latest: typeof latest | null } | null) =>
    tabsOf(profile, { health, review: null }).flatMap(({ key, needs }) => (needs ? [key] : []));
  // A contact number of one space counts as missing, and so does health that is null.
  expect(marked({ ...teacher, contact_number: ' ', profile_photo_ready: false }, null)).toEqual([
    'profile',
    'program',
    'health',
    'photo',
  ]);
  // With core details, photo and measurement in place, the program tab is still marked.
  expect(marked(teacher, { latest })).toEqual(['program']);
  // Learners get no marks, though this one lacks several things.
  expect(marked(learner, null)).toEqual([]);
});

// The word constructor is found on every plain object through its prototype, so a simple lookup by
// key would take it for a tab.
test.each([
  ['health', 'health'],
  ['security', null],
  ['constructor', null],
  [null, null],
])('the address %s opens the tab %s', (asked, tab) => expect(tabInAddress(asked)).toBe(tab));

// The degree is also brought to a form of its own: MA (Master of Arts) is edited as Masters.
it('edits only what this kind of person has', () => {
  expect(editedDetails(teacher)).toMatchObject({ position: 'Teacher I', highest_education: 'Masters' });
  expect(editedDetails({ ...person, profile_type: 'parent' })).toHaveProperty('occupation');
  expect(Object.keys(editedDetails(learner))).not.toContain('position');
});

// Follows one teacher through two saves, and merges each result of changedBy into the profile as a
// page would do without reading it again.
it('no longer asks for what a teacher has just saved, nor keeps what was taken away', () => {
  // Without role_profile there is no position, which is the one core detail lacking; the subject
  // is met by english.
  const begun = { ...teacher, role_profile: null, subject_areas: [{ key: 'english', sources: ['self'] }] };
  // The form holds subjects as plain keys, the profile as objects with their sources.
  const saved = { ...editedDetails(begun), position: 'Teacher II', subject_area_keys: ['science'] };
  const after = { ...begun, ...changedBy(saved, begun) };
  expect(lacksCoreDetails(begun)).toBe(true);
  expect(lacksCoreDetails(after)).toBe(false);
  // The new choice replaces english instead of being added to it.
  expect(after.subject_areas).toEqual([{ key: 'science', sources: ['self'] }]);
  // An emptied position must not live on in role_profile either, as that is where the completion
  // rule looks next.
  const emptied = changedBy({ ...saved, position: '' }, after);
  expect(lacksCoreDetails({ ...after, ...emptied })).toBe(true);
});

// The three cases are a held count above 0, an always count at 0, and the audit card of staff who
// may read the log.
it('counts for learners only what they hold, for parents always their children', () => {
  const labels = (profile: OwnProfile) => metricCards(profile).map(({ label, count }) => `${label} ${count}`);
  // The other learner metrics are absent and count as 0, so they bring no cards.
  expect(labels({ ...learner, metrics: { certificates: 2 } })).toEqual(['Certificates 2']);
  expect(labels({ ...person, profile_type: 'parent' })).toEqual(['Linked learners 0']);
  expect(labels({ ...person, can_view_audit_logs: true, metrics: { audit_entries: 7 } })).toContain(
    'Audit entries 7',
  );
});

// The badges are passed with beadles first, so the expected order can only come from the function.
it('names what learners do for the others, the whole school first', () => {
  const room = { grade_level: 7, section_id: 1, section_name: 'Sampaguita', scope_type: 'section' };
  const badges = leadershipBadges({
    beadles: [room],
    class_officers: [{ ...room, position: 'vice_president' }],
    sslg_officers: [{ position: 'grade_representative', grade_level: 7 }],
  });
  expect(badges.map(({ title, note }) => `${title}: ${note}`)).toEqual([
    'Grade 7 Representative: School-wide learner government officer',
    'Vice President: Section-wide student officer',
    'Beadle: Whole-section beadle',
  ]);
});

// Levels are taken down to the last full ten: 9 gives 0, 10 gives 10 and 29 gives 20.
it('marks every tenth level', () => expect([9, 10, 29].map(milestone)).toEqual([0, 10, 20]));

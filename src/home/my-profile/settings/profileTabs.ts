/*
 * Decides which tabs a person gets, what they are called and which of them carry a mark for
 * something still to be done. One table holds the tabs; `tabsOf` filters it by the kind of person
 * and adds the marks, which only teachers get. `tabInAddress` turns the text of an address into a
 * tab, or into null.
 */
import {
  Award,
  BookOpen,
  CalendarDays,
  Camera,
  CircleUserRound,
  HeartPulse,
  Library,
  ListChecks,
  type LucideIcon,
  PenLine,
  ShieldCheck,
  Users,
  WalletCards,
} from 'lucide-react';
import type { MyProgramReview } from '@/scheduling/TeacherProgramReview';
import type { TeacherHealth } from '../health/api';
import { lacksCoreDetails } from '../profileCompletion';
import type { OwnProfile, ProfileType } from '../records';

/**
 * The order here is the order in which the tabs are listed. Without `only`, a tab is for everyone.
 * `satisfies` checks the entries and still keeps their exact keys, from which `ProfileTab` is
 * made.
 */
const tabs = {
  profile: { label: 'Profile', icon: CircleUserRound },
  family: { label: 'Family tree', icon: Users, only: ['student'] },
  program: { label: 'Teacher program', icon: CalendarDays, only: ['teacher'] },
  payments: { label: 'Payments', icon: WalletCards },
  pta: { label: 'PTA', icon: Award },
  enrollment: { label: 'Section & subsection', icon: BookOpen, only: ['student'] },
  'other-information': { label: 'Other information', icon: ListChecks, only: ['student'] },
  health: { label: 'Health records', icon: HeartPulse, only: ['student', 'teacher'] },
  photo: { label: 'Profile picture', icon: Camera },
  library: { label: 'Library', icon: Library },
  signature: { label: 'E-signature', icon: PenLine },
  security: { label: 'Password & security', icon: ShieldCheck },
} satisfies Record<string, { label: string; icon: LucideIcon; only?: ProfileType[] }>;

export type ProfileTab = keyof typeof tabs;

/**
 * Either part may be null, and then counts as not done, so its tab is marked.
 */
type TeacherState = {
  health: Pick<TeacherHealth, 'latest'> | null;
  review: Pick<MyProgramReview, 'reviewed_at' | 'entries' | 'preview_entries'> | null;
};

/**
 * A date alone is not enough: a review without entries of either sort still counts as open.
 */
const isReviewed = (review: TeacherState['review']) =>
  Boolean(review?.reviewed_at && (review.entries.length || review.preview_entries.length));

/** What a teacher still has to do, by the tab where it is done. */
function needsOf(profile: OwnProfile, { health, review }: TeacherState): Partial<Record<ProfileTab, string>> {
  if (profile.profile_type !== 'teacher') return {};
  // Spreading `false` adds nothing, so a tab with nothing left to do has no key here and its
  // `needs` is undefined.
  return {
    ...(lacksCoreDetails(profile) && { profile: 'Needs details' }),
    ...(!isReviewed(review) && { program: 'Needs review' }),
    ...(!health?.latest && { health: 'Needs details' }),
    ...(!profile.profile_photo_ready && { photo: 'Needed' }),
  };
}

/** The tabs for this kind of person. */
export function tabsOf(profile: OwnProfile, teacher: TeacherState) {
  const needs = needsOf(profile, teacher);
  const isLearner = profile.profile_type === 'student';
  return (Object.keys(tabs) as ProfileTab[]).flatMap((key) => {
    // The wider type is needed to read `only`, which some entries of the table don't have.
    const { label, icon, only }: { label: string; icon: LucideIcon; only?: ProfileType[] } = tabs[key];
    if (only && !only.includes(profile.profile_type)) return [];
    const shown = key === 'photo' && isLearner ? 'Attendance photo' : label;
    return [{ key, label: shown, icon, needs: needs[key] }];
  });
}

/** The tab that an address names; the others are reached by their buttons only. */
export function tabInAddress(asked: string | null): ProfileTab | null {
  // 'library', for example, is not among these, so an address that asks for it gives null and
  // `useProfileTab` keeps the tab it has.
  const named: ProfileTab[] = ['profile', 'photo', 'health', 'family', 'payments', 'pta', 'program'];
  return named.find((key) => key === asked) ?? null;
}

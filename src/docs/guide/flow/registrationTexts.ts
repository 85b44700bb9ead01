/*
 * Holds the words, icons and shapes that RegistrationBranch draws, apart from its markup. The
 * three lists are the choices for its three decisions: type, validation and review. Their values
 * go into the walk as they are, so they must match its types, and the student and teacher keys of
 * checksOf must match the registration values, by which it is read.
 */
import { Briefcase, CircleCheck, CircleX, User, UserCheck } from 'lucide-react';
import { registrationTitles } from './walk';

/**
 * Titles come from registrationTitles, so a choice here and its entry in the path carry the same
 * name.
 */
export const registrations = [
  {
    value: 'student',
    shape: 'input',
    icon: User,
    eyebrow: 'Learner account',
    title: registrationTitles.student,
    detail: 'LRN, identity, school, class, registration type, contact details, password, and privacy consent',
  },
  {
    value: 'teacher',
    shape: 'input',
    icon: Briefcase,
    eyebrow: 'Personnel account',
    title: registrationTitles.teacher,
    detail:
      'Identity, Morvad email, employee ID, position, school, contact details, password, and privacy consent',
  },
] as const;

/** What is checked on the way, and who decides in the end. */
export const checksOf = {
  student: {
    icon: User,
    form: 'The LRN and selected class are checked before a learner account is linked.',
    review: 'An adviser, principal, or authorized administrator verifies learner and class tagging.',
  },
  teacher: {
    icon: Briefcase,
    form: 'The Morvad email, employee ID, position, district, and school are checked before review.',
    review: 'A principal or authorized administrator verifies personnel identity and assignment.',
  },
};

/**
 * One outcome leads on and one leads back: valid opens the review, invalid shows the refusal.
 */
export const validations = [
  {
    value: 'valid',
    icon: CircleCheck,
    eyebrow: 'Yes branch',
    title: 'Submission valid',
    detail: 'Create a pending registration request within the selected school scope',
  },
  {
    value: 'invalid',
    shape: 'document',
    icon: CircleX,
    eyebrow: 'No branch',
    title: 'Submission invalid',
    detail: 'Do not create an account; identify the fields that need correction',
  },
] as const;

/**
 * Offered only after a valid submission; approved leads on to signing in, rejected back to the
 * form.
 */
export const reviews = [
  {
    value: 'approved',
    icon: UserCheck,
    eyebrow: 'Approved branch',
    title: 'Approve and activate account',
    detail: 'Assign the verified role, school, and learner or personnel scope',
  },
  {
    value: 'rejected',
    shape: 'document',
    icon: CircleX,
    eyebrow: 'Rejected branch',
    title: 'Reject registration',
    detail: 'Keep access closed and record a review reason for correction',
  },
] as const;

import type { SchoolFormReport } from '../api';

/** The twelfth grade has a card of its own, on two upright pages. */
export const isSeniorCard = ({ section }: SchoolFormReport) => Number(section.grade_level) === 12;

/** Learners don't see the paper, but a list of their grades that fits their phone. */
export const isOwnProgress = ({ viewer_mode }: SchoolFormReport) => viewer_mode === 'student';

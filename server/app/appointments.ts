import { coordinatedGrades } from '../scheduling/coordinators.ts';

/** Posts that come with rights, or whose holder signs for the school. */
export const appointedByOffice = (post: string) =>
  coordinatedGrades(post).length > 0 || /principal|\bhead\b|registrar/i.test(post);

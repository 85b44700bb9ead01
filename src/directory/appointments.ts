/** The grades that a teacher coordinates, from the designations ("Class Adviser | Grade 7 Coordinator"). */
export function coordinatedGrades(designations: string | null): number[] {
  return (designations ?? '').split('|').flatMap((part) => {
    if (!/coordinator/i.test(part)) return [];
    if (/senior high/i.test(part)) return [11, 12];
    if (/junior high/i.test(part)) return [7, 8, 9, 10];
    const grade = /grade (\d+)/i.exec(part)?.[1];
    return grade ? [Number(grade)] : [];
  });
}

/** Posts that come with rights, or whose holder signs for the school. */
export const appointedByOffice = (post: string) =>
  coordinatedGrades(post).length > 0 || /principal|\bhead\b|registrar|guidance/i.test(post);

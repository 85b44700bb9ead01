type Subject = { grade_level?: number | null; curriculum?: string | null };
type Section = { grade_level: number; curriculum_code?: string | null };

/** Whether a subject is taught in the section's grade and curriculum; what is empty fits all. */
export function isTaughtIn({ grade_level, curriculum }: Subject, section: Section): boolean {
  const code = section.curriculum_code?.toLowerCase();
  return (
    (!grade_level || Number(grade_level) === section.grade_level) &&
    (!code || !curriculum || curriculum.toLowerCase() === code)
  );
}

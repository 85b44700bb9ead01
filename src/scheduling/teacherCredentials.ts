/**
 * Turns a teacher's education records into one line of text for a chosen level, joining several
 * records with semicolons.
 */
export type EducationCredential = {
  level: string;
  degree?: string | null;
  major?: string | null;
  progress?: string | null;
  units_earned?: number | null;
};

type Credentialed = { education_credentials?: readonly EducationCredential[] | null };

/** What a teacher earned, or is earning, on one level of education; null without any. */
export function teacherCredentialText(teacher: Credentialed, level: string): string | null {
  const texts = (teacher.education_credentials ?? [])
    .filter((credential) => credential.level === level)
    .map((credential) => {
      const { degree, major } = credential;
      const title = `${degree ?? ''}${major ? `, major in ${major}` : ''}`;
      // Undergraduate records show the title alone; other levels add the progress in brackets.
      return level === 'undergraduate' ? title : `${title} (${progressText(credential)})`;
    });
  // Without a record on the level the joined text is empty, which becomes null.
  return texts.join('; ') || null;
}

function progressText({ progress, units_earned }: EducationCredential): string {
  if (progress === 'cars') return 'C.A.R.';
  // Missing units read as `0 units`. Any progress other than `cars` and `units`, null included,
  // reads as Completed.
  return progress === 'units' ? `${units_earned || 0} units` : 'Completed';
}

/** The school's subjects by curriculum, still to come. */
export function CurriculumSubjectBrowser() {
  return null;
}

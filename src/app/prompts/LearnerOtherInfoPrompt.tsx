/** Reminds a learner of missing information. Shows nothing until the form exists. */
export function LearnerOtherInfoPrompt(_props: { enabled: boolean }) {
  return null;
}

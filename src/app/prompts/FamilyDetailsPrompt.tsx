/** Reminds a learner of missing family details. Shows nothing until the form exists. */
export function FamilyDetailsPrompt(_props: { enabled: boolean }) {
  return null;
}

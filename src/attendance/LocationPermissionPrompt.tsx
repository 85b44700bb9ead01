/** Asks for the device location that checking in needs. Shows nothing until learners can check in. */
export function LocationPermissionPrompt(_props: { userId: number; required: boolean }) {
  return null;
}

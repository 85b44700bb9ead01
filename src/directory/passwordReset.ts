/**
 * Turns the reply to a password reset into one message: the server's text or a default, followed
 * by a sentence for each synchronization reported as failed. Missing or null parts add nothing.
 */
export type PasswordResetReply = {
  message?: string;
  data?: {
    synchronization?: { complete?: boolean; message?: string } | null;
    quillet?: { status?: string } | null;
  } | null;
};

/** A reset that succeeded, with what did not follow it. */
export function resetOutcome({ message, data }: PasswordResetReply): string {
  const { synchronization, quillet } = data ?? {};
  return [
    message || 'Password reset successfully.',
    synchronization?.complete === false && synchronization.message,
    quillet?.status === 'failed' && 'Quillet password synchronization failed; ask an administrator to retry.',
  ]
    .filter(Boolean)
    .join(' ');
}

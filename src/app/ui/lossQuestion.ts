/** What a question says of the input that its user is about to leave. */
export const lossText = (maybeSaved: boolean) =>
  maybeSaved
    ? 'Your last try may have been saved all the same, at least in part. What you have changed since would be lost.'
    : 'What you have entered here has not been saved and would be lost.';

/** Before a way off the page. */
export const leaveQuestion = (maybeSaved: boolean) => ({
  title: maybeSaved ? 'Leave this page?' : 'Leave without saving?',
  text: lossText(maybeSaved),
  confirmLabel: maybeSaved ? 'Leave' : 'Discard',
  danger: true,
});

/**
 * Shows the fixed stages of a student registration in the order of this list; each text is also
 * its React key, so no two may be equal.
 */
const steps = [
  'Complete your learner details',
  'Select your intended section',
  'Your adviser or school head reviews the request',
  'Approval activates your account and class enrollment',
];

export const ApprovalSteps = () => (
  <aside className="approval-steps" aria-label="Student registration approval process">
    <h2>How approval works</h2>
    <ol>
      {steps.map((step) => (
        <li key={step}>{step}</li>
      ))}
    </ol>
    <p>You cannot sign in and you are not officially tagged to the section while the request is pending.</p>
  </aside>
);

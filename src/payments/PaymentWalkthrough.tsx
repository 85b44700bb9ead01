/*
 * Draws a payment tutorial for parents from two constant tables, one of steps and one of
 * assurances. The component holds no state and sends no request: its single prop, `compact`,
 * decides how much of the tables is shown. The tables, with the picture elements in them, are
 * built once when the module loads, so they can't depend on props or on the user.
 */
import {
  Bell,
  CheckCircle2,
  Clock3,
  CloudUpload,
  LockKeyhole,
  LogIn,
  type LucideIcon,
  PhilippinePeso,
  ShieldCheck,
  UsersRound,
} from 'lucide-react';
import type { ReactNode } from 'react';
import {
  ApprovedPicture,
  LedgerPicture,
  NoticesPicture,
  ReceiptPicture,
  ReviewPicture,
  SignInPicture,
} from './PaymentWalkthroughPictures';
import './PaymentWalkthrough.css';

/**
 * The order here is the order on the page. The number of a step is its place in the array plus
 * one, so "Sign in securely" gets 1 and "Balance updated" gets 6, and a step put in between
 * renumbers those after it. The title doubles as the React key and must stay unique.
 */
const paymentWalkthroughSteps: { icon: LucideIcon; title: string; text: string; visual: ReactNode }[] = [
  {
    icon: LogIn,
    title: 'Sign in securely',
    text: 'Use F, M, or G plus the learner’s LRN and your password.',
    visual: <SignInPicture />,
  },
  {
    icon: PhilippinePeso,
    title: 'Review Payments',
    text: 'See each child, one-time family charges, due dates, and balances.',
    visual: <LedgerPicture />,
  },
  {
    icon: CloudUpload,
    title: 'Submit the receipt',
    text: 'Choose the children and items, enter the printed details, then add a clear photo.',
    visual: <ReceiptPicture />,
  },
  {
    icon: Clock3,
    title: 'Authorized review',
    text: 'Nimbra flags duplicates and totals; an authorized reviewer checks the evidence.',
    visual: <ReviewPicture />,
  },
  {
    icon: Bell,
    title: 'Follow notifications',
    text: 'The bell links directly to a receipt that needs action or has been reviewed.',
    visual: <NoticesPicture />,
  },
  {
    icon: CheckCircle2,
    title: 'Balance updated',
    text: 'Approval updates the correct family or learner balance with a traceable record.',
    visual: <ApprovedPicture />,
  },
];

/**
 * Drawn in the full form alone, below the steps. These titles are React keys as well, so two alike
 * would clash.
 */
const assurances: { icon: LucideIcon; title: string; text: string }[] = [
  { icon: LockKeyhole, title: 'Secure', text: 'Private evidence and role-based access' },
  { icon: UsersRound, title: 'Accountable', text: 'Teacher collector and GPTA treasurer stay distinct' },
  { icon: CheckCircle2, title: 'Traceable', text: 'Every review and custody change is recorded' },
];

/** Shows parents how a payment goes from signing in to an approved receipt. */
export function PaymentWalkthrough({ compact = false }: { compact?: boolean }) {
  // In compact form the pictures, the step texts and the footer aren't rendered at all, rather
  // than hidden by styles; the header and the numbered titles remain. The pictures are kept from
  // screen readers because their mock fields and buttons would be read out as if they were real.
  // Without `compact` the class ends in a space, which `trim` takes off.
  return (
    <section
      className={`payment-walkthrough ${compact ? 'payment-walkthrough--compact' : ''}`.trim()}
      aria-label="Parent and guardian payment tutorial"
    >
      <header className="payment-walkthrough__header">
        <div>
          <p className="eyebrow">Parent / guardian walkthrough</p>
          <h2>How to submit and track a payment</h2>
          <p>From secure sign-in to an approved, traceable receipt.</p>
        </div>
        <span className="payment-walkthrough__badge">
          <ShieldCheck size={16} aria-hidden />
          Per-family and per-learner protected
        </span>
      </header>
      <ol className="payment-walkthrough__steps">
        {paymentWalkthroughSteps.map(({ icon: Icon, title, text, visual }, index) => (
          <li key={title}>
            <div className="payment-walkthrough__title">
              <span className="payment-walkthrough__number">{index + 1}</span>
              <Icon size={18} aria-hidden />
              <h3>{title}</h3>
            </div>
            {!compact && (
              <>
                <div className="payment-walkthrough__visual" aria-hidden>
                  {visual}
                </div>
                <p>{text}</p>
              </>
            )}
          </li>
        ))}
      </ol>
      {!compact && (
        <footer className="payment-walkthrough__assurances">
          {assurances.map(({ icon: Icon, title, text }) => (
            <div key={title}>
              <Icon size={20} aria-hidden />
              <p>
                <strong>{title}</strong>
                {text}
              </p>
            </div>
          ))}
        </footer>
      )}
    </section>
  );
}

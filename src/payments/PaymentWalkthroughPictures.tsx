/*
 * Holds the static pictures that the walkthrough places beside its steps. The components take no
 * props and read no data, so what they show changes only by editing the markup here. Their look
 * rests on a few shared `mock-` classes, which means a style changed for one picture reaches the
 * others that use it.
 */
import {
  Bell,
  Check,
  CheckCircle2,
  CircleUserRound,
  FileText,
  ShieldCheck,
  Smartphone,
  Upload,
} from 'lucide-react';

/** Small mock-ups of what each step of the walkthrough looks like. They stand for no real record. */

export function SignInPicture() {
  // Spans stand in for the fields and the button, so nothing here takes focus or a click.
  return (
    <div className="mock-phone">
      <Smartphone size={20} />
      <span className="mock-box">F, M or G + LRN</span>
      <span className="mock-box">••••••••</span>
      <span className="mock-button">Log in</span>
    </div>
  );
}

export function LedgerPicture() {
  // `paid` does no more than add the `mock-paid` class; it isn't worked out from the amount, so
  // change the two together. The names serve as keys and must differ.
  const rows = [
    { name: 'Learner 1', amount: '₱0.00', paid: false },
    { name: 'Learner 2', amount: '₱1,250', paid: true },
    { name: 'Learner 3', amount: '₱0.00', paid: false },
  ];
  return (
    <div className="mock-rows">
      {rows.map(({ name, amount, paid }) => (
        <div key={name} className="mock-row">
          <CircleUserRound size={20} />
          <span>{name}</span>
          <b className={paid ? 'mock-paid' : undefined}>{amount}</b>
        </div>
      ))}
    </div>
  );
}

export function ReceiptPicture() {
  return (
    <div className="mock-phone">
      <FileText size={20} />
      <span className="mock-box">Receipt number</span>
      <span className="mock-box">Date paid</span>
      <span className="mock-button">
        <Upload size={13} /> Upload photo
      </span>
    </div>
  );
}

export function ReviewPicture() {
  return (
    <div className="mock-result">
      <ShieldCheck size={40} />
      <b>Under review</b>
      <span>
        <Check size={14} /> Adviser / designated collector
      </span>
      <span>
        <Check size={14} /> GPTA treasurer / school manager
      </span>
    </div>
  );
}

export function NoticesPicture() {
  return (
    <div className="mock-rows">
      <div className="mock-row">
        <Bell size={18} />
        <span>Receipt awaiting action</span>
        <small>Now</small>
      </div>
      <div className="mock-row">
        <Check size={18} />
        <span>Payment reviewed</span>
        <small>Yesterday</small>
      </div>
    </div>
  );
}

export function ApprovedPicture() {
  // The 100% is fixed text, and the bar is an empty span that gets its look from its class.
  return (
    <div className="mock-result mock-result--approved">
      <CheckCircle2 size={40} />
      <b>Payment approved</b>
      <span className="mock-progress" />
      <span>100%</span>
    </div>
  );
}

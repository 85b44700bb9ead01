/*
 * Presents the PTA with a link to its pages and a fixed, numbered list of things to do there; it
 * loads nothing and keeps no state.
 */
import { ProfilePanel } from '../ProfilePanel';
import './ServicePanels.css';

/**
 * Shown in this order. The title is also the React key, so no two steps may share one.
 */
const steps = [
  ['Review the organization', 'Know your HRPTA and GPTA representatives.'],
  ['Check meetings and activities', 'Follow current notices and participation records.'],
  ['Verify contributions', 'Payment receipts remain itemized and auditable.'],
];

export const PtaSummaryCard = () => (
  <ProfilePanel
    eyebrow="Family and school partnership"
    title="PTA"
    text="View PTA officers, meetings, participation, and contribution accountability for your school and section."
    link={['Open PTA', '/pta']}
  >
    <ol className="pta-steps">
      {steps.map(([title, text]) => (
        <li key={title}>
          <strong>{title}</strong>
          <span>{text}</span>
        </li>
      ))}
    </ol>
  </ProfilePanel>
);

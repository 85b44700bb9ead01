/*
 * Draws the logo with an unread count, followed by the name; `compact` leaves out the line after
 * the name.
 */
import { assetUrl } from '@/app/config/addresses';
import { UnreadCount } from './UnreadCount';
import './BrandMark.css';

type Props = {
  compact?: boolean;
  /** Light text, for the navy frame. */
  inverse?: boolean;
  /**
   * Goes through `Number` before it is shown: "3" counts as 3, null as 0.
   */
  badgeCount?: number | string | null;
};

export function BrandMark({ compact = false, inverse = false, badgeCount = 0 }: Props) {
  // A flag that is off leaves `false` here; the filter drops it, or it would be joined in as a
  // class name.
  const variants = [compact && 'brand-mark--compact', inverse && 'brand-mark--inverse'].filter(Boolean);
  return (
    <div className={['brand-mark', ...variants].join(' ')}>
      <span className="brand-mark__logo">
        <img src={assetUrl('tavrel-logo.png')} alt="Nimbra School Records logo" />
        <UnreadCount className="brand-mark__badge" count={Number(badgeCount)} />
      </span>
      <span className="brand-mark__text">
        <strong>Nimbra School Records</strong>
        {!compact && <small>Secure classroom assessment and learner records</small>}
      </span>
    </div>
  );
}

import { assetUrl } from '@/app/config/addresses';
import './BrandMark.css';

type Props = {
  compact?: boolean;
  /** Light text, for the navy frame. */
  inverse?: boolean;
  badgeCount?: number | string | null;
};

export function BrandMark({ compact = false, inverse = false, badgeCount = 0 }: Props) {
  const unread = Number(badgeCount);
  const variants = [compact && 'brand-mark--compact', inverse && 'brand-mark--inverse'].filter(Boolean);
  return (
    <div className={['brand-mark', ...variants].join(' ')}>
      <span className="brand-mark__logo">
        <img src={assetUrl('tavrel-logo.png')} alt="Nimbra School Records logo" />
        {unread > 0 && (
          <span className="brand-mark__badge" role="img" aria-label={`${unread} unread notifications`}>
            {unread > 99 ? '99+' : unread}
          </span>
        )}
      </span>
      <span className="brand-mark__text">
        <strong>Nimbra School Records</strong>
        {!compact && <small>Secure classroom assessment and learner records</small>}
      </span>
    </div>
  );
}

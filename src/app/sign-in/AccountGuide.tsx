/*
 * Shows a collapsible help panel whose content is fetched on demand. Opening the details element
 * sets a flag, the flag enables the load, and until both guide components have arrived the open
 * panel shows a loading or error state with a retry.
 */
import { BookOpen, ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { fetchPaymentWalkthrough } from '@/app/routes/signInGuides';
import { StatePanel } from '@/app/ui/StatePanel';
import './AccountGuide.css';

async function fetchGuide() {
  // The two pieces are requested side by side. A failure of either rejects the whole load, so the
  // panel shows one error instead of half a guide.
  const [{ FirstLoginGuide }, PaymentWalkthrough] = await Promise.all([
    import('./FirstLoginGuide'),
    fetchPaymentWalkthrough(),
  ]);
  return { FirstLoginGuide, PaymentWalkthrough };
}

/** Help for the first sign-in. It is fetched when it is opened, since most people never need it. */
export function AccountGuide() {
  // Follows the details element through its toggle event; the browser does the opening and closing
  // itself.
  const [open, setOpen] = useState(false);
  const { data, error, reload } = useLoad(fetchGuide, [], { enabled: open });
  return (
    <details className="account-guide" onToggle={(event) => setOpen(event.currentTarget.open)}>
      <summary className="sign-in-row">
        <BookOpen size={20} aria-hidden />
        <strong>First time signing in? View account guide</strong>
        <ChevronDown size={18} aria-hidden />
      </summary>
      {data && (
        <div className="account-guide__content">
          <data.FirstLoginGuide />
          <data.PaymentWalkthrough compact />
        </div>
      )}
      {open && !data && (
        <StatePanel compact type={error ? 'error' : 'loading'} message={error} onRetry={reload} />
      )}
    </details>
  );
}

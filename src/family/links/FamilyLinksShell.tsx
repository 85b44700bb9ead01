import { RefreshCw, ShieldCheck } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Notice } from '@/app/ui/Notice';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { WorkPage } from '@/app/ui/WorkPage';

type Props = Omit<ComponentProps<typeof WorkPage>, 'actions'> & { loading: boolean; onRefresh: () => void };

export function FamilyLinksShell({ loading, onRefresh, children, ...page }: Props) {
  return (
    <WorkPage
      {...page}
      actions={<PhoneActionButton icon={RefreshCw} label="Refresh" aria-busy={loading} onClick={onRefresh} />}
    >
      {children}
      <Notice icon={ShieldCheck} title="Authorized family scope">
        The family tree shows only relationships permitted for this account. Contact editing is available only
        to assigned advisers and records managers; sensitive household information remains protected.
      </Notice>
    </WorkPage>
  );
}

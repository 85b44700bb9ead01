/*
 * Gives both family links views the same frame: a work page with a Refresh button, and a fixed
 * notice below the content.
 */
import { RefreshCw, ShieldCheck } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { WorkPage } from '@/app/ui/WorkPage';

/**
 * The shell fills actions itself, so callers can't pass it; the other props of WorkPage go through
 * unchanged.
 */
type Props = Omit<ComponentProps<typeof WorkPage>, 'actions'> & { loading: boolean; onRefresh: () => void };

export function FamilyLinksShell({ loading, onRefresh, children, ...page }: Props) {
  return (
    <WorkPage
      {...page}
      actions={
        <Button icon={RefreshCw} busy={loading} onClick={onRefresh}>
          Refresh
        </Button>
      }
    >
      {children}
      <Notice icon={ShieldCheck} title="Authorized family scope">
        The family tree shows only relationships permitted for this account. Contact editing is available only
        to assigned advisers and records managers; sensitive household information remains protected.
      </Notice>
    </WorkPage>
  );
}

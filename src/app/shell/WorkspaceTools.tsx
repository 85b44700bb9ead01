import { Printer } from 'lucide-react';
import type { SchoolContext } from '@/app/access/types';
import { IconButton } from '@/app/ui/IconButton';
import { ScopeSelectors } from './ScopeSelectors';
import type { ScopeSwitch } from './useScopeSwitch';
import './WorkspaceTools.css';

type Props = { context: SchoolContext; scopeSwitch: ScopeSwitch };

/** What stands in the top bar on a wide window, and on top of the menu on a narrow one. */
export function WorkspaceTools({ context, scopeSwitch }: Props) {
  return (
    <div className="workspace-tools">
      <ScopeSelectors context={context} scopeSwitch={scopeSwitch} />
      <IconButton
        icon={Printer}
        label="Print or save as PDF"
        title="Print or save this page as PDF"
        onClick={() => window.print()}
      />
    </div>
  );
}

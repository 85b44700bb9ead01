import { Fragment, type ReactNode } from 'react';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';

/** Another school or year has other records: nothing that is open or chosen belongs to it. */
export const OfOneYear = ({ children }: { children: ReactNode }) => (
  <Fragment key={scopeIdentity(useWorkspace().nimbraContext)}>{children}</Fragment>
);

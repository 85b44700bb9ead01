import type { ComponentProps } from 'react';
import { type RecorderInfo, recorderRoleIcon } from './recorderRoleIcon';
import './RecorderIcon.css';

/** Tells who recorded or approved a mark. */
export function RecorderIcon({
  approval,
  ...attributes
}: ComponentProps<'span'> & { approval: RecorderInfo | null | undefined }) {
  if (!approval) return <>—</>;
  const role = approval.role?.replaceAll('_', ' ') || 'authorized recorder';
  const label = approval.details || [approval.name, role].filter(Boolean).join(' · ');
  const Icon = recorderRoleIcon(approval.role);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard reaches what the pointer reads in the tooltip
    <span className="recorder-icon" role="img" tabIndex={0} title={label} aria-label={label} {...attributes}>
      <Icon size={16} aria-hidden />
    </span>
  );
}

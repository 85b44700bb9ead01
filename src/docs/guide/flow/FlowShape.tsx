import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { FlowBlock } from './FlowBlock';

export type FlowText = {
  icon?: LucideIcon;
  eyebrow: string;
  title: string;
  detail?: string;
};

type Props = FlowText & Omit<ComponentProps<typeof FlowBlock>, 'className' | 'children'>;

/** A symbol of the way into the system. */
export function FlowShape({ icon: Icon, eyebrow, title, detail, ...block }: Props) {
  return (
    <FlowBlock className="flow-shape" {...block}>
      {Icon && (
        <span className="flow-block__icon">
          <Icon size={18} aria-hidden />
        </span>
      )}
      <span className="flow-block__text">
        <small>{eyebrow}</small>
        <strong>{title}</strong>
        {detail && <span>{detail}</span>}
      </span>
    </FlowBlock>
  );
}
